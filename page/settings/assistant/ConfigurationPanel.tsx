/*
 * Edits how the assistant looks and what it says: button, theme, texts and contact address. The
 * panel keeps no state of its own. Each control reads its value from `form` and reports a new one
 * through `change`, naming just the field it edits, and the button at the end calls `save`.
 * Because the form is held further up, the integration panel sees the same values before they are
 * saved.
 */
import type { ComponentProps } from 'react';
import { MAX_BUTTON_TEXT_LENGTH } from '#model/assistant/configuration';
import { Button } from '#page/ui/controls/Button';
import { Segment } from '#page/ui/controls/choices';
import { Field, TextArea, TextInput } from '#page/ui/controls/Field';
import { useTranslation } from '#page/ui/text/translation';
import type { AssistantFormControls } from './use-assistant-form';

/**
 * One row for each plain text field, drawn in this order. `name` must be a text field of the form,
 * as it serves both to read the value and to report the change. `as const` keeps names and
 * translation keys as literal types, so a misspelt one fails to compile. `Input` has a capital
 * because JSX takes lower-case names for HTML elements.
 */
const textFields = [
  {
    name: 'chatWindowTitle',
    Input: TextInput,
    label: 'settings.aiAssistant.config.chatWindowTitle',
    placeholder: 'settings.aiAssistant.config.chatWindowTitlePlaceholder',
  },
  {
    name: 'welcomeMessage',
    Input: TextArea,
    label: 'settings.aiAssistant.config.welcomeMessage',
    placeholder: 'settings.aiAssistant.config.welcomeMessagePlaceholder',
  },
  {
    name: 'noAnswerText',
    Input: TextArea,
    label: 'settings.kb.config.noAnswerText',
    placeholder: 'ai.noAnswer',
  },
  {
    name: 'noAnswerButtonText',
    Input: TextInput,
    label: 'settings.kb.config.noAnswerButtonText',
    placeholder: 'ai.contactButton',
  },
] as const;

/**
 * A theme that was never chosen is displayed as light, but the form is not touched:
 * `assistantTheme` stays unset until the user picks one. The contact address is drawn apart from
 * the rows above because it needs a keyboard for addresses and a fixed example as its placeholder.
 */
export function ConfigurationPanel({ form, change, isSaving, save }: AssistantFormControls) {
  const { t } = useTranslation();
  return (
    <div className="grid max-w-3xl grid-cols-1 gap-6">
      <ButtonStyle form={form} change={change} />
      <section className="card grid justify-items-start gap-4 p-6">
        <h3 className="text-lg font-semibold">{t('aiAssistant.settings.themeTitle')}</h3>
        <Segment
          label={t('aiAssistant.settings.themeTitle')}
          choices={[
            { value: 'light', label: t('aiAssistant.settings.themeLight') },
            { value: 'dark', label: t('aiAssistant.settings.themeDark') },
          ]}
          value={form.assistantTheme ?? 'light'}
          onChange={(assistantTheme) => change({ assistantTheme })}
        />
      </section>
      <section className="card grid grid-cols-1 gap-4 p-6">
        <h3 className="text-lg font-semibold">{t('settings.aiAssistant.config.title')}</h3>
        {textFields.map(({ name, Input, label, placeholder }) => (
          <Field key={name} label={t(label)}>
            <Input
              value={form[name]}
              placeholder={t(placeholder)}
              onChange={(text) => change({ [name]: text })}
            />
          </Field>
        ))}
        <Field label={t('settings.kb.config.noResultUrl')}>
          <TextInput
            inputMode="url"
            value={form.noResultContactUrl}
            placeholder="https://example.com/contact"
            onChange={(noResultContactUrl) => change({ noResultContactUrl })}
          />
        </Field>
      </section>
      <Button
        kind="primary"
        className="justify-self-end"
        busy={isSaving}
        onClick={() => void save()}
      >
        {t('common.save')}
      </Button>
    </div>
  );
}

/**
 * The text field is there only for the rectangular button. Switching to the circle reports
 * `buttonShape` alone and does not clear `buttonText` from here: type "Help", choose the circle,
 * and the call carries only the new shape. The length limit comes from the model, so the input and
 * the model share one number.
 */
function ButtonStyle({ form, change }: Pick<AssistantFormControls, 'form' | 'change'>) {
  const { t } = useTranslation();
  return (
    <section className="card grid gap-4 p-6">
      <h3 className="text-lg font-semibold">{t('settings.aiAssistant.config.buttonStyleTitle')}</h3>
      <div className="flex flex-wrap gap-x-6 gap-y-4">
        <SegmentField
          label={t('settings.aiAssistant.config.buttonIcon')}
          showsLabels
          choices={[
            {
              value: 'robot',
              icon: 'smart_toy',
              label: t('settings.aiAssistant.config.buttonIconRobot'),
            },
            {
              value: 'chat',
              icon: 'chat_bubble_outline',
              label: t('settings.aiAssistant.config.buttonIconChat'),
            },
          ]}
          value={form.buttonIcon}
          onChange={(buttonIcon) => change({ buttonIcon })}
        />
        <SegmentField
          label={t('settings.aiAssistant.config.buttonShape')}
          choices={[
            { value: 'circle', label: t('settings.aiAssistant.config.buttonShapeCircle') },
            { value: 'rectangle', label: t('settings.aiAssistant.config.buttonShapeRectangle') },
          ]}
          value={form.buttonShape}
          onChange={(buttonShape) => change({ buttonShape })}
        />
        {form.buttonShape === 'rectangle' && (
          <Field label={t('settings.aiAssistant.config.buttonText')} className="min-w-48 flex-1">
            <TextInput
              value={form.buttonText}
              maxLength={MAX_BUTTON_TEXT_LENGTH}
              placeholder={t('settings.aiAssistant.config.buttonTextPlaceholder')}
              onChange={(buttonText) => change({ buttonText })}
            />
          </Field>
        )}
      </div>
    </section>
  );
}

/**
 * Puts a visible label above a Segment, which gets the same label among its props. The props are
 * taken from Segment itself, so the value type carries through: with the choices 'circle' and
 * 'rectangle', `onChange` receives one of those two and not any string. The wrapper is a div
 * because a label element belongs to a single control.
 */
function SegmentField<Value extends string>(props: ComponentProps<typeof Segment<Value>>) {
  return (
    <div className="field">
      {props.label}
      <Segment {...props} />
    </div>
  );
}
