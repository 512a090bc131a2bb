import type { Point } from '#model/geometry';
import { flattenCode } from '#page/ui/text/code-lines';
import { sanitizeHtml, type SafeHtml } from '#page/ui/text/sanitize';
import { BEFORE_COMMAND, CONTENT_LOADED, keepSelectionBeside, type LateTarget } from './late-place';
import { asCode, cleanPastedHtml } from './paste/clean-html';
import { htmlOf, serializeContent } from './serialize';
import { UndoHistory } from './undo-history';

export const EMPTY_LINE = '<p><br></p>';
/** They are invisible. Older guides have them around lists, which used to be stored inside a paragraph. */
const EMPTY_PARAGRAPHS = 'p:empty:not(:only-child)';
const ENDS_WITH_TABLE = /<\/table>(\s|<\/\w+>)*$/;

/**
 * Takes the theme's styles off the blocks. Where text moves from one kind of block into another, the browser would
 * write them into it, such as the colours of the dark theme.
 */
const UNSTYLED = 'data-unstyled';
/** They have to know how the text looks. */
const STYLE_COMMANDS = new Set([
  'bold',
  'italic',
  'underline',
  'strikeThrough',
  'foreColor',
  'hiliteColor',
  'removeFormat',
  'copy',
]);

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
  readonly #listeners = new AbortController();
  readonly #history = new UndoHistory(() => htmlOf(this.element));
  /** The HTML last loaded or reported, unsanitized: parsing it again may change it. */
  #knownHtml: string | undefined;

  constructor(element: HTMLElement, onChange: (html: string) => void) {
    this.element = element;
    this.#onChange = onChange;
    const { signal } = this.#listeners;
    element.addEventListener('beforeinput', (event) => this.#prepareEdit(event), { signal });
    element.addEventListener('beforeinput', (event) => this.#takeOverUndo(event), { signal });
  }

  get isOpen(): boolean {
    return this.#isOpen;
  }

  close(): void {
    this.#isOpen = false;
    this.#listeners.abort();
  }

  /** Replaces the content, unless `html` is the echo of the last change. */
  load(html: string): void {
    if (html === this.#knownHtml) return;
    this.#knownHtml = html;
    this.#remembered = undefined;
    // Without a paragraph, the browser would leave the first line outside of any.
    this.element.innerHTML = sanitizeHtml(html || EMPTY_LINE);
    for (const paragraph of this.element.querySelectorAll(EMPTY_PARAGRAPHS)) paragraph.remove();
    flattenCode(this.element);
    this.element.dispatchEvent(new Event(CONTENT_LOADED));
    // The caret has lost its place, and what is typed next would come before the text.
    if (document.activeElement === this.element) this.restoreSelection();
  }

  /** Replaces the content with what the user has waited for. Unlike after `load`, undo brings back what was there. */
  rewrite(html: SafeHtml): void {
    const replace = () => {
      let left: string;
      // Until nothing is left, or the last block would enclose the new ones.
      do {
        left = htmlOf(this.element);
        this.select(this.#content());
        this.run('delete');
      } while (left !== htmlOf(this.element));
      this.insertHtml(html);
    };
    const { top, bottom } = this.element.getBoundingClientRect();
    const isOutOfView = bottom < 0 || top > innerHeight;
    const isFocusFree = document.activeElement === document.body;
    this.changeLate({ range: this.#content() }, () =>
      // In between, the text is empty for a moment.
      withoutEvents(['input'], () =>
        this.#atFullHeight(() => this.runTogether(replace, () => this.goToEnd())),
      ),
    );
    // Not an InputEvent: as after `load`, no place in the text is left.
    this.element.dispatchEvent(new Event('input', { bubbles: true }));
    // Whoever reads on elsewhere scrolls with the space bar, which would write into the text.
    if (isFocusFree && isOutOfView) this.element.blur();
  }

  /** If the text were lower for a moment, the browser would scroll to keep what is below it in place. */
  #atFullHeight(change: () => void): void {
    const { style, offsetHeight } = this.element;
    style.minHeight = `${offsetHeight}px`;
    change();
    style.minHeight = '';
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

  rememberSelection(): Range | undefined {
    this.#remembered = this.selection() ?? this.#remembered;
    return this.#remembered;
  }

  /** Focuses the area with the remembered selection, or else with the caret at the end. */
  restoreSelection(): void {
    if (this.#remembered) this.select(this.#remembered);
    // Into the last line itself, so that what is typed there comes behind this place.
    else if (this.select(this.#end())) getSelection()?.modify('move', 'forward', 'lineboundary');
  }

  goToEnd(): void {
    this.#remembered = undefined;
    this.restoreSelection();
  }

  goToEndOfLine(): void {
    this.focus();
    getSelection()?.modify('move', 'forward', 'paragraphboundary');
  }

  #content(): Range {
    const content = new Range();
    content.selectNodeContents(this.element);
    return content;
  }

  #end(): Range {
    const end = this.#content();
    end.collapse();
    return end;
  }

  /** Takes the focus from a bar that is about to close, or if nothing has it. */
  takeFocusFrom(bar: string): void {
    const { activeElement } = document;
    if (activeElement === document.body || activeElement?.closest(bar)) this.restoreSelection();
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
    this.element.dispatchEvent(new Event(BEFORE_COMMAND));
    this.element.toggleAttribute(UNSTYLED, !STYLE_COMMANDS.has(command));
    this.#history.run(command, value);
    this.element.removeAttribute(UNSTYLED);
    this.rememberSelection();
  }

  /**
   * Makes one change of several commands, for undo and redo.
   * @param reselect selects the same text before and after the change
   */
  runTogether(runCommands: () => void, reselect: () => void): void {
    this.#history.join(runCommands, reselect);
  }

  /** An edit ends before the next frame, so the missing styles are never seen. */
  #prepareEdit({ inputType }: InputEvent): void {
    // A typed character moves nothing, and has to be fast.
    const isTyped = /^insert(Composition)?Text$/.test(inputType) && getSelection()?.isCollapsed;
    if (isTyped || !/^(insert|delete)/.test(inputType)) return;
    this.element.toggleAttribute(UNSTYLED, true);
    const end = () => this.element.removeAttribute(UNSTYLED);
    this.element.addEventListener('input', end, { once: true });
    requestAnimationFrame(end);
  }

  /** Keys and the program's menu have no other way to `run`. */
  #takeOverUndo(event: InputEvent): void {
    if (!event.inputType.startsWith('history')) return;
    event.preventDefault();
    this.run(event.inputType === 'historyUndo' ? 'undo' : 'redo');
  }

  insertText(text: string): void {
    if (text) this.run('insertText', text);
  }

  insertHtml(html: SafeHtml): void {
    if (!html) return;
    this.focus();
    if (this.closest('pre')) return this.run('insertHTML', asCode(html));
    // Outside of paragraphs, the browser drops the style of a span at the start.
    const before = html.startsWith('<span') ? '<span></span>' : '';
    // The caret would stay in the last cell.
    const below = ENDS_WITH_TABLE.test(html) && !this.closest('td, th') ? EMPTY_LINE : '';
    this.run('insertHTML', before + html + below);
  }

  /** Returns the nearest element around a node that matches, within the area. Default: the selection's start. */
  closest(selector: string, node: Node | null = this.#start()): Element | undefined {
    const match = (node instanceof Element ? node : node?.parentElement)?.closest(selector);
    return match && this.element.contains(match) ? match : undefined;
  }

  #start(): Node | null {
    return this.selection()?.startContainer ?? null;
  }

  /** Replaces text that was selected some time ago, unless it has gone. */
  replaceRange(range: Range, html: SafeHtml): void {
    if (!range.collapsed && this.contains(range))
      this.changeLate({ range }, () => this.insertHtml(html));
  }

  /**
   * Makes a change that the user has waited for, at a place that was selected some time ago. If they have moved on
   * meanwhile, the focus and the selection stay where they are.
   * @param place default: the caret if its paragraph has gone, as into a list, or the end if the whole text has
   */
  changeLate(place: LateTarget | undefined, change: () => void): void {
    const focused = document.activeElement;
    const scroll = { left: focused?.scrollLeft, top: focused?.scrollTop };
    const isSelected = this.selection() !== undefined;
    const remembered = this.rememberSelection();
    const caret = remembered?.cloneRange();
    caret?.collapse();
    const isThere = (range: Range | undefined) =>
      range && !(range.collapsed && range.startContainer === this.element);
    const range = [place?.range, caret].find(isThere) ?? this.#end();
    const keep = remembered && keepSelectionBeside(this.element, remembered, { ...place, range });
    // The box of a guide's title would close if it noticed that it loses the focus for a moment.
    withoutEvents(['focusin', 'focusout'], () => {
      if (this.select(range)) change();
      const kept = keep?.();
      if (kept && isSelected) this.select(kept);
      if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
      if (kept) this.#remembered = kept;
    });
    focused?.scrollTo(scroll);
  }

  /**
   * Makes the new size of an image, which was set on the element itself, a step of the undo history.
   * @param before a copy of the image at its old size
   * @returns the image that takes its place
   */
  commitSize(image: HTMLImageElement, before: Element): HTMLImageElement | undefined {
    const html = image.outerHTML;
    for (const name of ['style', 'width', 'height']) {
      const value = before.getAttribute(name);
      if (value === null) image.removeAttribute(name);
      else image.setAttribute(name, value);
    }
    const images = this.element.getElementsByTagName('img');
    const index = Array.from(images).indexOf(image);
    if (html !== image.outerHTML && this.selectNode(image)) this.insertHtml(sanitizeHtml(html));
    else this.report();
    return images[index];
  }

  /** Inserts pasted or dropped HTML. */
  insertCleanHtml(html: string): void {
    this.insertHtml(cleanPastedHtml(html));
  }
}

function withoutEvents(types: readonly string[], run: () => void): void {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  for (const type of types)
    window.addEventListener(type, (event) => event.stopImmediatePropagation(), options);
  try {
    run();
  } finally {
    listeners.abort();
  }
}

export function rangeAround(node: Node): Range {
  const range = new Range();
  range.selectNode(node);
  return range;
}
