/*
 * Shows the controls for one category of annotation options and writes each change straight to the
 * editor store. OptionsPanel picks the panel for the category and the kind of colour input, and
 * the panels read and change their values through useOptions. Two values live outside those
 * options and have their own updates: the next number of the current entry and the blur mode.
 * Apart from a number field that is briefly empty, the panels keep no copy of what they show.
 */
import { useState, type ReactNode } from 'react';
import { blurTypes, type BlurType } from '#model/annotation/annotation';
import { strengthOf } from '#model/annotation/create';
import { parseCount } from '#model/annotation/resize-form';
import {
  defaultToolOptions,
  standardFonts,
  type ToolOptions,
} from '#model/annotation/tool-options';
import { Segment } from '#page/ui/controls/choices';
import { TextInput } from '#page/ui/controls/Field';
import { Slider } from '#page/ui/controls/Slider';
import { ColorPickerInput, NativeColorInput } from '#page/ui/pickers/ColorPickerInput';
import { FontSelect } from '#page/ui/pickers/FontSelect';
import { useTranslation } from '#page/ui/text/translation';
import { changeOptions, setBlurMode, setNextNumber, shownOptions } from '../state/options';
import { currentEntry } from '../state/state';
import type { OptionsCategory } from '../tools';
import { useEditor, useEditorStore } from './context';
import { ColorRow, PixelSlider, Row, SwitchRow } from './option-rows';

interface PanelProps {
  /**
   * Chosen once in OptionsPanel and handed down, so that the panels needn't know which window they
   * are in.
   */
  readonly ColorInput: typeof ColorPickerInput;
}

/**
 * The Record type demands a panel for each category, so a new category without one fails to
 * compile.
 */
const panels: Readonly<Record<OptionsCategory, (props: PanelProps) => ReactNode>> = {
  shape: ShapeOptions,
  lineal: LineOptions,
  numbering: NumberingOptions,
  text: TextOptions,
  blur: BlurOptions,
  areaZoom: ZoomOptions,
};

/** The options of a category: those of the selected annotation, or else the defaults. */
export function OptionsPanel(props: {
  readonly category: OptionsCategory;
  readonly isRecorderMode: boolean;
}) {
  // Each category has its own component, so a change of category mounts a new panel and drops the
  // local state of the old one.
  const Panel = panels[props.category];
  // The recording window is always on top, and would cover the platform's colour chooser.
  return <Panel ColorInput={props.isRecorderMode ? ColorPickerInput : NativeColorInput} />;
}

/**
 * Gives a panel its current values and a function to change some of them. The category ties both
 * to the same entry of ToolOptions, so a field of another category is a type error.
 */
function useOptions<Category extends OptionsCategory>(category: Category) {
  const store = useEditorStore();
  const options = useEditor((state) => shownOptions(state, category));
  // Only the changed fields are passed on. They are applied to the state at the time of the
  // update, so a panel need not merge them with the values it last rendered.
  const change = (fields: Partial<ToolOptions[Category]>) =>
    store.update((state) => changeOptions(state, category, fields));
  return [options, change] as const;
}

/**
 * One value, fill, is both switch and colour: null means no fill. Switching it on starts with the
 * border colour, and switching it off drops the fill colour, so a red border with a blue fill
 * comes back with a red fill. Overlay only disables the switch and hides the fill's rows; fill
 * itself keeps its value and shows again afterwards.
 */
function ShapeOptions({ ColorInput }: PanelProps) {
  const { t } = useTranslation();
  const [{ color, fill, opacity, overlay }, change] = useOptions('shape');
  // The opacity is kept from 0 to 1 and rounded only for display. Without the rounding, 0.55 times
  // 100 would show as 55.00000000000001%.
  return (
    <>
      <StrokeOptions category="shape" ColorInput={ColorInput} />
      <hr />
      <SwitchRow
        label="imageEditor.overlay"
        checked={overlay}
        onChange={(on) => change({ overlay: on })}
      />
      <SwitchRow
        label="imageEditor.fill"
        checked={Boolean(fill)}
        disabled={overlay}
        onChange={(on) => change({ fill: on ? color : null })}
      />
      {fill && !overlay && (
        <>
          <ColorRow
            label="imageEditor.fillColor"
            ColorInput={ColorInput}
            value={fill}
            onChange={(value) => change({ fill: value })}
          />
          <Slider
            label={t('imageEditor.opacity')}
            min={0}
            max={1}
            step={0.05}
            value={opacity}
            shown={`${Math.round(opacity * 100)}%`}
            onChange={(value) => change({ opacity: value })}
          />
        </>
      )}
    </>
  );
}

function LineOptions({ ColorInput }: PanelProps) {
  return <StrokeOptions category="lineal" ColorInput={ColorInput} />;
}

/**
 * The rows that three categories share. The category decides which options are read and written,
 * so a shape and a zoom area keep their own colour, shadow and width. Only a shape calls its
 * colour a border colour, as it can have a fill colour beside it.
 */
function StrokeOptions({
  category,
  ColorInput,
}: PanelProps & { readonly category: 'shape' | 'lineal' | 'areaZoom' }) {
  const [options, change] = useOptions(category);
  return (
    <>
      <ColorRow
        label={category === 'shape' ? 'imageEditor.borderColor' : 'imageEditor.color'}
        ColorInput={ColorInput}
        value={options.color}
        onChange={(color) => change({ color })}
      />
      <SwitchRow
        label="imageEditor.shadow"
        checked={options.hasShadow}
        onChange={(hasShadow) => change({ hasShadow })}
      />
      <PixelSlider
        label="imageEditor.width"
        min={1}
        max={50}
        value={options.lineWidth}
        onChange={(lineWidth) => change({ lineWidth })}
      />
    </>
  );
}

function NumberingOptions({ ColorInput }: PanelProps) {
  const store = useEditorStore();
  const [options, change] = useOptions('numbering');
  // The counter belongs to the current entry, not to the numbering options, so it goes through
  // setNextNumber and not through change. Without an entry it is undefined and the row is left
  // out.
  const next = useEditor((state) => currentEntry(state)?.actionNumberCounter);
  // The field may be empty on the way to another number.
  const [isEmpty, setEmpty] = useState(false);
  // An empty text changes only what the field shows, and the counter keeps its value. With the
  // counter at 7, clearing the field shows nothing; typing 12 sets the counter to 1 and then to
  // 12, while leaving the field empty brings the 7 back on blur.
  function editNumber(text: string) {
    setEmpty(text === '');
    if (text) store.update((state) => setNextNumber(state, parseCount(text)));
  }
  return (
    <>
      <ColorRow
        label="imageEditor.color"
        ColorInput={ColorInput}
        value={options.color}
        onChange={(color) => change({ color })}
      />
      <SwitchRow
        label="imageEditor.shadow"
        checked={options.hasShadow}
        onChange={(hasShadow) => change({ hasShadow })}
      />
      {next !== undefined && (
        <Row label="imageEditor.startNumber">
          {(id) => (
            <TextInput
              id={id}
              type="number"
              min={1}
              className="min-h-8 w-20 py-1"
              value={isEmpty ? '' : String(next)}
              onChange={editNumber}
              onBlur={() => setEmpty(false)}
            />
          )}
        </Row>
      )}
    </>
  );
}

/**
 * The font size is in picture pixels. TextBox multiplies it by the view's scale, so a size of 24
 * is typed at 12 CSS pixels when the scale is 0.5.
 */
function TextOptions({ ColorInput }: PanelProps) {
  const { t } = useTranslation();
  const [options, change] = useOptions('text');
  return (
    <>
      <FontSelect
        label={t('common.font')}
        variant="solid-dark"
        maxHeight="max-h-60"
        fonts={standardFonts}
        value={options.fontFamily}
        onChange={(fontFamily) => change({ fontFamily })}
      />
      <ColorRow
        label="imageEditor.color"
        ColorInput={ColorInput}
        value={options.color}
        onChange={(color) => change({ color })}
      />
      <PixelSlider
        label="imageEditor.fontSize"
        min={12}
        max={128}
        value={options.fontSize}
        onChange={(fontSize) => change({ fontSize })}
      />
      <SwitchRow
        label="imageEditor.shadow"
        checked={options.hasShadow}
        onChange={(hasShadow) => change({ hasShadow })}
      />
    </>
  );
}

/**
 * The satisfies clause demands an entry for each BlurType, while as const keeps the labels as
 * literal keys for t.
 */
const blurChoices = {
  gaussian: { icon: 'blur_on', label: 'imageEditor.blurTypeGaussian' },
  pixelate: { icon: 'grid_on', label: 'imageEditor.blurTypePixelate' },
} as const satisfies Record<BlurType, unknown>;

function BlurOptions() {
  const { t } = useTranslation();
  const store = useEditorStore();
  const [options, change] = useOptions('blur');
  const blurMode = useEditor((state) => state.blurMode);
  // The name of the option that holds the strength for this mode. It selects the slider's label,
  // its value and the field it writes, so all three change together when the mode does.
  const strength = strengthOf(blurMode);
  // The hint about a weak blur appears only below the default strength. If that were 8, then 7
  // would show it and 8 would not. It is a notice only and doesn't hold the slider back.
  return (
    <>
      <div className="grid [&_button]:flex-1">
        <Segment
          label={t('imageEditor.tools.blur')}
          choices={blurTypes.map((value) => {
            const { icon, label } = blurChoices[value];
            return { value, icon, label: t(label) };
          })}
          value={blurMode}
          onChange={(mode) => store.update((state) => setBlurMode(state, mode))}
        />
      </div>
      <PixelSlider
        label={`imageEditor.${strength}`}
        min={2}
        max={20}
        value={options[strength]}
        onChange={(value) => change({ [strength]: value })}
      />
      {options[strength] < defaultToolOptions.blur[strength] && (
        <p role="status" className="text-xs text-muted">
          {t('imageEditor.weakBlur')}
        </p>
      )}
    </>
  );
}

/**
 * Adds magnification and outline shape to the shared stroke rows. The level is a factor, shown as
 * it is stored: 2.5 reads "2.5x".
 */
function ZoomOptions({ ColorInput }: PanelProps) {
  const { t } = useTranslation();
  const [options, change] = useOptions('areaZoom');
  // The render function ignores the id that Row offers, because Segment is a group of choices and
  // is given its own label.
  return (
    <>
      <StrokeOptions category="areaZoom" ColorInput={ColorInput} />
      <Slider
        label={t('imageEditor.zoomLevel')}
        min={1.5}
        max={5}
        step={0.1}
        value={options.zoomLevel}
        shown={`${options.zoomLevel}x`}
        onChange={(zoomLevel) => change({ zoomLevel })}
      />
      <Row label="imageEditor.shape">
        {() => (
          <Segment
            label={t('imageEditor.shape')}
            choices={[
              { value: 'rectangle', icon: 'rectangle', label: t('imageEditor.zoomRectangular') },
              { value: 'circle', icon: 'circle', label: t('imageEditor.zoomCircular') },
            ]}
            value={options.shape}
            onChange={(shape) => change({ shape })}
          />
        )}
      </Row>
    </>
  );
}
