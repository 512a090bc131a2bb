import type { Point } from '#model/geometry';
import { sanitizeHtml, type SafeHtml } from '#page/ui/text/sanitize';
import { cleanPastedHtml } from './paste/clean-html';
import { serializeContent } from './serialize';

/** They are invisible. Older guides have them around lists, which used to be stored inside a paragraph. */
const EMPTY_PARAGRAPHS = 'p:empty:not(:only-child)';

/**
 * The editable element with its selection. Content is changed through the browser's editing
 * commands, because a direct DOM change cannot be undone and corrupts the undo history before it.
 * After `close`, nothing changes and nothing is reported, so late async results are harmless.
 */
export class EditingArea {
  readonly element: HTMLElement;
  readonly #onChange: (html: string) => void;
  #isOpen = true;
  #remembered: Range | undefined;
  /** The HTML last loaded or reported, unsanitized: parsing it again may change it. */
  #knownHtml: string | undefined;

  constructor(element: HTMLElement, onChange: (html: string) => void) {
    this.element = element;
    this.#onChange = onChange;
  }

  get isOpen(): boolean {
    return this.#isOpen;
  }

  close(): void {
    this.#isOpen = false;
  }

  /** Replaces the content, unless `html` is the echo of the last change. */
  load(html: string): void {
    if (html === this.#knownHtml) return;
    this.#knownHtml = html;
    this.#remembered = undefined;
    this.element.innerHTML = sanitizeHtml(html);
    for (const paragraph of this.element.querySelectorAll(EMPTY_PARAGRAPHS)) paragraph.remove();
  }

  /** Hands the HTML to the owner. Editing commands do so by themselves, through the input event. */
  report(): void {
    if (!this.#isOpen) return;
    this.#knownHtml = serializeContent(this.element);
    this.#onChange(this.#knownHtml);
  }

  contains(range: Range): boolean {
    return this.element.contains(range.commonAncestorContainer);
  }

  /** Returns a copy of the page's selection if it is inside the area. */
  selection(): Range | undefined {
    const selection = getSelection();
    const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
    return range && this.contains(range) ? range.cloneRange() : undefined;
  }

  /** Returns the caret position under a viewport point if it is inside the area. */
  caretAt({ x, y }: Point): Range | undefined {
    const position = document.caretPositionFromPoint(x, y);
    if (!position || !this.element.contains(position.offsetNode)) return undefined;
    const range = new Range();
    range.setStart(position.offsetNode, position.offset);
    return range;
  }

  rememberSelection(): void {
    this.#remembered = this.selection() ?? this.#remembered;
  }

  /** Focuses the area with the remembered selection, or else with the caret at the end. */
  restoreSelection(): void {
    const end = new Range();
    end.selectNodeContents(this.element);
    end.collapse();
    this.select(this.#remembered ?? end);
  }

  /** Focuses the area, keeping the selection if it is inside already. */
  focus(): void {
    if (!this.selection()) this.restoreSelection();
    else if (this.#isOpen) this.element.focus({ preventScroll: true });
  }

  /** Focuses the area and selects `range`. Returns false if that is no longer possible. */
  select(range: Range): boolean {
    if (!this.#isOpen || !this.contains(range)) return false;
    const { startContainer, startOffset, endContainer, endOffset } = range;
    this.element.focus({ preventScroll: true });
    getSelection()?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
    return true;
  }

  selectNode(node: Node): boolean {
    return this.element.contains(node) && this.select(rangeAround(node));
  }

  /** Runs an editing command on the selection. */
  run(command: string, value?: string): void {
    if (!this.#isOpen) return;
    this.focus();
    document.execCommand(command, false, value);
    this.rememberSelection();
  }

  insertText(text: string): void {
    if (text) this.run('insertText', text);
  }

  insertHtml(html: SafeHtml): void {
    if (html) this.run('insertHTML', html);
  }

  /**
   * Replaces text that was selected some time ago, unless it has gone. If the user has moved on
   * meanwhile, the focus and the selection stay where they are.
   */
  replaceRange(range: Range, html: SafeHtml): void {
    const focused = document.activeElement;
    const selection = this.selection();
    const remembered = this.#remembered;
    const isElsewhere = (other: Range | undefined) =>
      other !== undefined && range.comparePoint(other.endContainer, other.endOffset) !== 0;
    if (range.collapsed || !this.contains(range)) return;
    const hasMovedOn = isElsewhere(selection);
    const keepsRemembered = isElsewhere(remembered);
    if (!this.select(range)) return;
    this.insertHtml(html);
    if (selection && hasMovedOn) this.select(selection);
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
    if (keepsRemembered) this.#remembered = remembered;
  }

  /** Inserts pasted or dropped HTML. */
  insertCleanHtml(html: string): void {
    this.insertHtml(cleanPastedHtml(html));
  }
}

export function rangeAround(node: Node): Range {
  const range = new Range();
  range.selectNode(node);
  return range;
}
