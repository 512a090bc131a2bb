/*
 * Renders the inputs for a YouTube upload. The form keeps no values of its own: each control shows
 * what the parent passes in, and reports a change as an object with just the property concerned.
 * The parent must merge that into its fields and render again, or the control keeps showing the
 * old value.
 */
import { useId } from 'react';
import { ToggleSwitch } from '#page/ui/controls/choices';
import { Field, Select, TextArea, TextInput } from '#page/ui/controls/Field';
import { useTranslation } from '#page/ui/text/translation';
import type { YoutubeFields } from './upload';

/**
 * A change to the title arrives as { title: "Setup" }, and the properties it lacks are to stay as
 * they were.
 */
interface YoutubeFormProps {
  readonly fields: YoutubeFields;
  onChange(change: Partial<YoutubeFields>): void;
}

export function YoutubeForm({ fields, onChange }: YoutubeFormProps) {
  const { t } = useTranslation();
  // Links the label to the switch, with an id that stays unique if the form is rendered twice.
  const switchId = useId();
  // The cast in the privacy select holds because its three options are exactly the members of
  // privacyStatus. An option added here needs its counterpart in YoutubeFields.
  return (
    <div className="grid grid-cols-2 items-start gap-6">
      <div className="grid grid-cols-1 gap-4">
        <Field label={t('youtube.publish.videoTitle')}>
          <TextInput value={fields.title} onChange={(title) => onChange({ title })} />
        </Field>
        <Field label={t('youtube.publish.videoDescription')}>
          <TextArea
            rows={3}
            value={fields.description}
            onChange={(description) => onChange({ description })}
          />
        </Field>
      </div>
      <div className="grid grid-cols-1 gap-4">
        <Field label={t('youtube.publish.videoTags')}>
          <TextInput
            placeholder={t('youtube.publish.videoTagsPlaceholder')}
            value={fields.tags}
            onChange={(tags) => onChange({ tags })}
          />
        </Field>
        <Field label={t('youtube.publish.privacy')}>
          <Select
            value={fields.privacyStatus}
            onChange={(value) =>
              onChange({ privacyStatus: value as YoutubeFields['privacyStatus'] })
            }
          >
            <option value="private">{t('youtube.publish.privacyPrivate')}</option>
            <option value="unlisted">{t('youtube.publish.privacyUnlisted')}</option>
            <option value="public">{t('youtube.publish.privacyPublic')}</option>
          </Select>
        </Field>
        <div className="flex items-center gap-3 text-sm">
          <ToggleSwitch
            id={switchId}
            checked={fields.attachToGuide}
            onChange={(attachToGuide) => onChange({ attachToGuide })}
          />
          <label htmlFor={switchId}>{t('youtube.publish.attachToGuide')}</label>
        </div>
      </div>
    </div>
  );
}
