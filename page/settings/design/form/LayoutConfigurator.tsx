/*
 * Edits the left and right slot of a header or footer: content type, text where the type asks for
 * it, font size and colour. The slot arrives through props, and each change leaves through
 * `onChange` as a complete new slot, to which the outer component adds its side. Type and size are
 * reported at once, whereas text and colour wait in `pending` until their field loses the focus.
 */
import { useState } from 'react';
import {
  defaultLayoutContentStyle,
  type LayoutContentSlot,
  type LayoutSlots,
} from '#model/account/layout';
import { useSession } from '#page/session/session';
import { Field, Select, TextInput } from '#page/ui/controls/Field';
import { NativeColorInput } from '#page/ui/pickers/ColorPickerInput';
import { useTranslation } from '#page/ui/text/translation';

type Position = keyof LayoutSlots;

const SLOT_TYPES = ['empty', 'text', 'pageNumber', 'guideTitle', 'currentDate', 'logo'] as const;

interface LayoutConfiguratorProps {
  readonly slots: LayoutSlots;
  onChange(position: Position, slot: LayoutContentSlot): void;
}

/** The two slots of a header or footer. */
export function LayoutConfigurator({ slots, onChange }: LayoutConfiguratorProps) {
  return (
    <div className="grid grid-cols-2 items-start gap-4">
      {(['left', 'right'] as const).map((position) => (
        <LayoutContentConfig
          key={position}
          position={position}
          slot={slots[position]}
          onChange={(slot) => onChange(position, slot)}
        />
      ))}
    </div>
  );
}

interface LayoutContentConfigProps {
  readonly position: Position;
  readonly slot: LayoutContentSlot;
  onChange(slot: LayoutContentSlot): void;
}

function LayoutContentConfig({ position, slot, onChange }: LayoutContentConfigProps) {
  const { t } = useTranslation();
  // Looks at the logo of the user settings, not of a template. Without one the logo option stays
  // in the list but cannot be picked.
  const hasLogo = useSession((session) => Boolean(session.userSettings.logo));
  // What a field holds while it has the focus. Text and colour are reported when it loses it.
  const [pending, setPending] = useState<Pick<Partial<LayoutContentSlot>, 'value' | 'color'>>();
  // The raw text of the size field during typing. Without it, an emptied field would at once show
  // the default size again. On blur it becomes undefined, and the field shows the stored size.
  const [typedSize, setTypedSize] = useState<string>();

  // Lays the held value over the slot from the current props. A blur without a change finds
  // `pending` undefined and reports nothing; clearing it lets the field follow the slot again.
  function reportPending() {
    if (pending) onChange({ ...slot, ...pending });
    setPending(undefined);
  }
  // The search narrows the string to a known type, and any other value is ignored. The rest of the
  // slot is passed on, so its text is kept when the type changes to, say, `logo`.
  function changeType(value: string) {
    const type = SLOT_TYPES.find((other) => other === value);
    if (type) onChange({ ...slot, type });
  }
  function changeSize(text: string) {
    setTypedSize(text);
    // "12" gives 12 and "1.9" gives 1. An empty field gives NaN, which fails the comparison just
    // as 0 and -3 do, so all three report the default size.
    const size = Number.parseInt(text, 10);
    onChange({ ...slot, fontSize: size > 0 ? size : defaultLayoutContentStyle.fontSize });
  }
  return (
    <div className="grid grid-cols-1 gap-2">
      <Field label={t(`settings.layout.${position}`)}>
        <Select value={slot.type} onChange={changeType}>
          {SLOT_TYPES.map((type) => (
            <option key={type} value={type} disabled={type === 'logo' && !hasLogo}>
              {t(`settings.layout.options.${type}`)}
            </option>
          ))}
        </Select>
      </Field>
      {slot.type === 'text' && (
        <TextInput
          aria-label={t('settings.layout.options.text')}
          placeholder={t('settings.layout.textPlaceholder')}
          value={pending?.value ?? slot.value ?? ''}
          onChange={(value) => setPending({ value })}
          onBlur={reportPending}
        />
      )}
      <div className="flex items-center gap-2">
        <TextInput
          type="number"
          min={1}
          title="Font Size"
          aria-label="Font Size"
          value={typedSize ?? String(slot.fontSize || defaultLayoutContentStyle.fontSize)}
          onChange={changeSize}
          onBlur={() => setTypedSize(undefined)}
        />
        <NativeColorInput
          title="Font Color"
          className="w-10"
          value={pending?.color ?? (slot.color || defaultLayoutContentStyle.color)}
          onChange={(color) => setPending({ color })}
          onBlur={reportPending}
        />
      </div>
    </div>
  );
}
