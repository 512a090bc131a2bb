/*
 * Shows the form for one template: its name, sharing, colour, logo and font, then the sections of
 * either the cover or the content page. Name and font edits go to `editTemplate` under the id of
 * the template, while the sharing switches write through their own actions. The chosen tab and the
 * save state live in the `useDesigner` store, so a click on the preview that changes the tab also
 * changes the sections shown here. A read-only template keeps the same form in disabled fieldsets,
 * with a notice above that offers a copy.
 */
import type { ExportTemplate } from '#model/account/template';
import { standardFonts } from '#model/annotation/tool-options';
import { useSession } from '#page/session/session';
import { Button, IconButton } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Notice } from '#page/ui/notices';
import { FontSelect } from '#page/ui/pickers/FontSelect';
import { useTranslation } from '#page/ui/text/translation';
import { editTemplate } from '../designer';
import { LayoutTabSwitch } from '../LayoutTabSwitch';
import { isReadOnly, setLayoutTab, useDesigner } from '../state';
import {
  cloneTemplate,
  confirmAndDeleteTemplate,
  setGlobalDefault,
  setShared,
} from '../template-actions';
import { ColorAndLogo } from './ColorAndLogo';
import { SwitchRow, WIDE_SEGMENT } from './controls';
import { ContentSections, CoverSections } from './page-sections';

interface Props {
  readonly template: ExportTemplate;
}

/**
 * A disabled fieldset disables the native controls inside it. The `disabled:` classes also dim the
 * content and stop the mouse from reaching elements that are not form controls. `min-w-0` lifts
 * the browser's minimum width for fieldsets, so that the form can shrink.
 */
const FIELDSET = 'grid min-w-0 grid-cols-1 disabled:pointer-events-none disabled:opacity-60';

export function TemplateForm({ template }: Props) {
  const { t } = useTranslation();
  const { id } = template;
  const layoutTab = useDesigner((state) => state.layoutTab);
  // Evaluated inside the session subscription, so the form locks or unlocks when the list of
  // shared templates changes while it is open.
  const readOnly = useSession((session) => isReadOnly(template, session));
  // The variable needs its capital letter, because JSX reads a lower-case tag as an HTML element.
  // The tab switch stands outside both fieldsets, so that both sets of sections can still be
  // viewed when the template is read-only.
  const Sections = layoutTab === 'cover' ? CoverSections : ContentSections;
  return (
    <>
      {readOnly && <ReadOnlyNotice template={template} />}
      <fieldset disabled={readOnly} className={`${FIELDSET} gap-6`}>
        <div className="flex items-end gap-2">
          <div className="relative flex-1">
            <Field label={t('settings.templates.namePlaceholder')}>
              <TextInput
                value={template.name}
                className="pr-10"
                onChange={(name) => editTemplate(id, { name })}
              />
            </Field>
            <SaveIndicator />
          </div>
          {!readOnly && (
            <IconButton
              icon="delete"
              title={t('common.delete')}
              onClick={() => void confirmAndDeleteTemplate(id)}
            />
          )}
        </div>
        <SharingSwitches template={template} />
        <ColorAndLogo template={template} />
        <FontSelect
          label={t('settings.layout.fontFamily')}
          fonts={standardFonts}
          value={template.fontFamily || 'Arial'}
          onChange={(fontFamily) => editTemplate(id, { fontFamily })}
        />
      </fieldset>
      <div>
        <div className={`sticky top-0 z-10 -mx-6 border-y bg-surface px-6 py-2 ${WIDE_SEGMENT}`}>
          <LayoutTabSwitch value={layoutTab} onChange={setLayoutTab} />
        </div>
        <fieldset disabled={readOnly} className={`${FIELDSET} mt-3`}>
          <Sections template={template} />
        </fieldset>
      </div>
    </>
  );
}

/**
 * Rendered outside the disabled fieldsets, otherwise its button could not be pressed in the one
 * case where it is shown. The copy is private and becomes the active template.
 */
function ReadOnlyNotice({ template }: Props) {
  const { t } = useTranslation();
  return (
    <Notice tone="info">
      <p className="font-semibold">{t('settings.templates.readOnlyTitle')}</p>
      <p>{t('settings.templates.readOnlyDesc')}</p>
      <Button
        small
        icon="content_copy"
        className="mt-2"
        onClick={() => void cloneTemplate(template)}
      >
        {t('settings.templates.clone')}
      </Button>
    </Notice>
  );
}

/**
 * The outer span stays mounted in the idle state too, since screen readers announce changes within
 * a status region that already exists. It lies over the end of the name field:
 * `pointer-events-none` lets clicks through to the field, whose `pr-10` keeps the text clear of
 * the icon.
 */
function SaveIndicator() {
  const { t } = useTranslation();
  const saveState = useDesigner((state) => state.saveState);
  return (
    <span
      role="status"
      className="pointer-events-none absolute right-2 bottom-0 grid h-10 w-6 place-items-center"
    >
      {saveState === 'saving' && <span className="spinner text-muted" title={t('common.saving')} />}
      {saveState === 'saved' && (
        <Icon name="check" title={t('common.saved')} className="text-[20px] text-success" />
      )}
    </span>
  );
}

/** The switches show the live list, which follows a write at once and goes back if it is refused. */
function SharingSwitches({ template }: Props) {
  const { t } = useTranslation();
  // An account without `createdBy` counts as an administrator; the others do not see the switches.
  const isAdmin = useSession((session) => !session.userSettings.createdBy);
  // Found by id in the session, because the `template` passed in may be the working copy, which
  // does not follow the cloud.
  const stored = useSession((session) => session.templates.find(({ id }) => id === template.id));
  // A template that the session does not list yet has no stored flags to show, so the card stays
  // away. Below, sharing is locked while the template is the default, as a default has to remain
  // shared.
  if (!isAdmin || !stored) return null;
  return (
    <div className="card grid gap-3 p-4">
      <SwitchRow
        checked={Boolean(stored.isShared)}
        disabled={stored.isGlobalDefault}
        onChange={(isOn) => void setShared(template, isOn)}
      >
        {t('settings.templates.shareWithAll')}
      </SwitchRow>
      <SwitchRow
        checked={Boolean(stored.isGlobalDefault)}
        onChange={(isOn) => void setGlobalDefault(template, isOn)}
      >
        {t('settings.templates.setAsDefaultNewUsers')}
      </SwitchRow>
    </div>
  );
}
