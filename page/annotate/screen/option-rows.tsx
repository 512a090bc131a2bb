/** The controls that the option panels are made of. */
import { useId, type ComponentProps, type ReactNode } from 'react';
import type { TextKey } from '#locales/translate';
import { ToggleSwitch } from '#page/ui/controls/choices';
import { Slider } from '#page/ui/controls/Slider';
import type { ColorPickerInput } from '#page/ui/pickers/ColorPickerInput';
import { useTranslation } from '#page/ui/text/translation';

interface Labelled {
  readonly label: TextKey;
}

/** A label, and at the right the control that gets its id. */
export function Row({ label, children }: Labelled & { children(id: string): ReactNode }) {
  const { t } = useTranslation();
  const id = useId();
  return (
    <div className="flex items-center justify-between gap-2">
      <label htmlFor={id} className="text-sm font-semibold">
        {t(label)}
      </label>
      {children(id)}
    </div>
  );
}

export function SwitchRow({ label, ...rest }: Labelled & ComponentProps<typeof ToggleSwitch>) {
  return <Row label={label}>{(id) => <ToggleSwitch {...rest} id={id} />}</Row>;
}

interface ColorRowProps extends Labelled, ComponentProps<typeof ColorPickerInput> {
  readonly ColorInput: typeof ColorPickerInput;
}

export function ColorRow({ label, ColorInput, ...rest }: ColorRowProps) {
  return <Row label={label}>{(id) => <ColorInput {...rest} id={id} className="w-11" />}</Row>;
}

export function PixelSlider({
  label,
  ...rest
}: Labelled & Omit<ComponentProps<typeof Slider>, 'label'>) {
  const { t } = useTranslation();
  // Resizing the picture leaves fractions in widths and font sizes.
  return <Slider {...rest} label={t(label)} shown={`${Number(rest.value.toFixed(1))}px`} />;
}
