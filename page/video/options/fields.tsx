/** Small parts of the video and GIF dialogs. */
import { useId } from 'react';
import { ToggleSwitch } from '#page/ui/controls/choices';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';

/**
 * The caller owns the value: a field shows what it is given and reports a change without keeping
 * it.
 */
interface Controlled<Value> {
  readonly value: Value;
  onChange(value: Value): void;
}

export function LabelledSwitch(props: Controlled<boolean> & { readonly label: string }) {
  // Links the label to the switch, so that a click on the text toggles it too.
  const id = useId();
  return (
    <div className="flex items-center justify-between gap-3 text-sm font-semibold">
      <label htmlFor={id}>{props.label}</label>
      <ToggleSwitch id={id} checked={props.value} onChange={props.onChange} />
    </div>
  );
}

/**
 * The placeholder is only shown, never reported: an untouched field stays an empty string, which
 * for a GIF means no closing frame.
 */
export function EndingTextField({ value, onChange }: Controlled<string>) {
  const { t } = useTranslation();
  return (
    <Field
      label={t('videoOriginalExport.endingText')}
      hint={t('videoOriginalExport.endingTextHint')}
    >
      <TextInput
        value={value}
        placeholder={t('videoOriginalExport.endingTextDefault')}
        onChange={onChange}
      />
    </Field>
  );
}

/**
 * The two flags have the names of the slide switches' values.
 */
interface SlideImitationProps {
  readonly primaryColor: string;
  readonly includeSubtitles: boolean;
  readonly includeStepNumbers: boolean;
}

/** A sketch of a step's slide, for the preview of `BackgroundSection`. Its colours do not follow the theme. */
export function SlideImitation(props: SlideImitationProps) {
  // Shared by the number's disc and the subtitle bars, so all of them follow the chosen primary
  // colour.
  const style = { backgroundColor: props.primaryColor };
  // Each part is placed absolutely, mostly in percentages, so the parent must be a positioned box,
  // as the preview is. The grey area stands for the picture, a fixed 1 for the step number and two
  // bars for the lines of a subtitle.
  return (
    <>
      <div className="absolute inset-x-[18%] top-[15%] bottom-[23%] grid place-items-center rounded-md bg-[#d1d5db] text-[#6b7280]">
        <Icon name="image" className="text-[40px]" />
      </div>
      {props.includeStepNumbers && (
        <span
          className="absolute top-3 left-3 grid size-7 place-items-center rounded-full text-sm font-semibold text-white"
          style={style}
        >
          1
        </span>
      )}
      {props.includeSubtitles && (
        <div className="absolute inset-x-0 bottom-[6%] grid justify-items-center gap-1 opacity-70">
          <span className="h-2 w-1/2 rounded-full" style={style} />
          <span className="h-2 w-1/3 rounded-full" style={style} />
        </div>
      )}
    </>
  );
}
