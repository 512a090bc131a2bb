/** The tools of the palette. */
import type { TextKey } from '#locales/translate';
import type { Annotation } from '#model/annotation/annotation';
import type { ToolOptions } from '#model/annotation/tool-options';
import type { Glyph } from '#page/ui/glyphs';

/**
 * Images are annotations that no tool draws; moving and cropping are tools that leave no
 * annotation. As `tools` is a record over this type, a new type of annotation does not compile
 * until it has an entry there.
 */
export type Tool = Exclude<Annotation['type'], 'image'> | 'move' | 'crop';

/** The categories of options that have a panel. */
export type OptionsCategory = Exclude<keyof ToolOptions, 'clickPoint'>;

/**
 * Without a category, as for moving or cropping, a tool has no options panel.
 */
interface ToolRecord {
  readonly label: TextKey;
  readonly icon: Glyph;
  readonly category?: OptionsCategory;
  /** Not offered in the recording window. */
  readonly guideOnly?: boolean;
}

/** In their default order. */
export const tools: Readonly<Record<Tool, ToolRecord>> = {
  move: { label: 'imageEditor.tools.move', icon: 'open_with' },
  clickPoint: { label: 'imageEditor.tools.moveClickPoint', icon: 'check_circle', guideOnly: true },
  rectangle: { label: 'imageEditor.tools.rectangle', icon: 'rectangle', category: 'shape' },
  circle: { label: 'imageEditor.tools.circle', icon: 'circle', category: 'shape' },
  arrow: { label: 'imageEditor.tools.arrow', icon: 'arrow_forward', category: 'lineal' },
  line: { label: 'imageEditor.tools.line', icon: 'horizontal_rule', category: 'lineal' },
  freehand: { label: 'imageEditor.tools.freehand', icon: 'edit', category: 'lineal' },
  numbering: {
    label: 'imageEditor.tools.numbering',
    icon: 'format_list_numbered',
    category: 'numbering',
  },
  text: { label: 'imageEditor.tools.text', icon: 'title', category: 'text' },
  areaZoom: { label: 'imageEditor.tools.areaZoom', icon: 'zoom_in', category: 'areaZoom' },
  blur: { label: 'imageEditor.tools.blur', icon: 'blur_on', category: 'blur' },
  crop: { label: 'imageEditor.tools.crop', icon: 'crop', guideOnly: true },
};

/**
 * Object keys of this kind keep the order in which they are written, so moving a line in the
 * record above changes the default order.
 */
export const defaultToolOrder = Object.keys(tools) as readonly Tool[];

/** One selected annotation shows its own options, whatever the tool; several show none. */
export function getOptionsCategory(
  tool: Tool,
  selected: readonly Annotation[],
): OptionsCategory | undefined {
  // A selected arrow gives `lineal` even while the move tool is active; with nothing selected the
  // tool itself decides. An image has to be ruled out before the lookup, since `tools` has no
  // entry for it.
  const type = selected[0]?.type ?? tool;
  return selected.length > 1 || type === 'image' ? undefined : tools[type].category;
}

/** Puts a tool at the position of another. */
export function reorderTools(order: readonly Tool[], dragged: Tool, target: Tool): Tool[] {
  // The index is taken from the order before the removal, so the dragged tool ends up exactly
  // where the target was. In a b c d, dragging a to c gives b c a d, and dragging d to b gives a d
  // b c. The given order is not changed.
  return order.filter((tool) => tool !== dragged).toSpliced(order.indexOf(target), 0, dragged);
}
