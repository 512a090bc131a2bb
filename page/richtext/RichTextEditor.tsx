import {
  startTransition,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
  type ClipboardEvent,
  type KeyboardEvent,
  type MouseEvent,
  type Ref,
} from 'react';
import { copyAsStored } from '#page/ui/text/range-html';
import { useTranslation } from '#page/ui/text/translation';
import { SelectionMenu } from './ai/SelectionMenu';
import { isBlankLine, type Places, rangeAt, textOf } from './caret-places';
import { EditorContextMenu, type MenuTarget } from './context-menu/EditorContextMenu';
import { useSpellcheck } from './context-menu/spelling';
import type { Dictation } from './dictation/use-dictation';
import type { EditingArea } from './editing-area';
import { ImageResizer } from './ImageResizer';
import { LinkDialog } from './links/LinkDialog';
import { useLinkEditing } from './links/use-link-editing';
import { insertTransfer } from './paste/clipboard';
import { DropIndicator } from './paste/DropIndicator';
import { useDragAndDrop } from './paste/use-drag-and-drop';
import { Toast } from './Toast';
import { leaveCodeBlock } from './toolbar/code-block';
import { Toolbar } from './toolbar/Toolbar';
import { useEditingArea } from './use-editing-area';
import { useWritingBars, type WritingBar, WritingBars } from './WritingBars';

const MODIFIER_KEYS = new Set(['Shift', 'Control', 'Alt', 'Meta']);

/**
 * The theme's base size, rounded. Chromium fails to match a size like 15.5556px with itself, and
 * would write it into the HTML whenever paragraphs are joined.
 */
const AREA_STYLE = { fontSize: '15.5px' };

interface RichTextEditorProps {
  /** HTML. A value other than the last reported one replaces the content. */
  readonly value: string;
  /** Receives the whole HTML after every change, and never after unmounting. */
  onChange(html: string): void;
  /** Called on Escape, unless that closes a menu, a bar or the link dialog. */
  onCancel?(): void;
  /** Receives a dictation as it begins, and undefined once its words are there or will not come. */
  onDictation?(dictation: Dictation | undefined): void;
  /** The language of the content, e.g. `es-ES`. Turns spell checking on. */
  readonly lang?: string;
  /** Opens with the caret at this place. */
  readonly focusOnOpen?: Places | 'end';
  /** For changes from outside that undo takes back. */
  readonly areaRef?: Ref<EditingArea | undefined>;
}

/**
 * Edits HTML; saving and cancelling are up to the caller. The toolbar sticks to the top of the
 * scrolling view, or `--rte-toolbar-top` below it.
 */
export function RichTextEditor({
  value,
  onChange,
  onCancel,
  onDictation,
  lang,
  focusOnOpen,
  areaRef,
}: RichTextEditorProps) {
  const { t } = useTranslation();
  const [frame, setFrame] = useState<HTMLDivElement | null>(null);
  const editable = useRef<HTMLDivElement>(null);
  const area = useEditingArea(editable, value, onChange);
  useImperativeHandle(areaRef, () => area, [area]);
  const [selectedImage, setSelectedImage] = useState<HTMLImageElement>();
  const [menu, setMenu] = useState<MenuTarget>();
  const [toastId, setToastId] = useState<number>();
  const link = useLinkEditing(area, () => setToastId((id = 0) => id + 1));
  const spellcheck = useSpellcheck(lang);
  const drag = useDragAndDrop(area);
  const bars = useWritingBars(area);
  /** What a click on a line of text has opened, until a click or a key in it, or a writing bar, places the caret. */
  const clicked = useRef<{ readonly text: string; readonly html: string }>(undefined);

  useEffect(() => {
    if (!area || !focusOnOpen) return;
    const { element } = area;
    const range = focusOnOpen === 'end' ? undefined : rangeAt(element, focusOnOpen);
    if (focusOnOpen !== 'end' && !isBlankLine(element, focusOnOpen.start))
      clicked.current = { text: textOf(element), html: element.innerHTML };
    if (range) return void area.select(range);
    area.restoreSelection();
    element.scrollIntoView({ block: 'nearest' });
  }, [area, focusOnOpen]);

  /** Whoever opens a text to add to it clicks anywhere on it: what is dictated or written then must not split a word. */
  function openBar(bar: WritingBar) {
    if (area && clicked.current?.text === textOf(area.element)) {
      if (clicked.current.html === area.element.innerHTML) area.goToEnd();
      // The line that has been made a heading or a list item is the one to go on with.
      else area.goToEndOfLine();
    }
    clicked.current = undefined;
    bars.open(bar);
  }
  function handleEscape(event: KeyboardEvent) {
    if (event.key !== 'Escape' || event.defaultPrevented || event.nativeEvent.isComposing) return;
    event.preventDefault();
    if (menu) setMenu(undefined);
    else if (link.range) link.closeDialog();
    else onCancel?.();
  }
  function handleImageKey(event: KeyboardEvent) {
    if (!selectedImage || MODIFIER_KEYS.has(event.key) || isCopyOrCut(event)) return;
    // Any other key works on the text, where a later Backspace must not take the image.
    setSelectedImage(undefined);
    const isDeletion = event.key === 'Delete' || event.key === 'Backspace';
    if (!isDeletion || !area?.selectNode(selectedImage)) return;
    event.preventDefault();
    area.run('delete');
  }
  function handleEnter(event: KeyboardEvent) {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    if (area && leaveCodeBlock(area)) event.preventDefault();
  }
  function handleResizeEnd(before: Element) {
    if (selectedImage) setSelectedImage(area?.commitSize(selectedImage, before));
  }
  function handleInput() {
    if (!selectedImage?.isConnected) setSelectedImage(undefined);
    area?.report();
  }
  /** Selecting text with the mouse may end outside of the area, without a click in it. */
  function handleMouseDown({ button, target }: MouseEvent) {
    clicked.current = undefined;
    if (button === 0 && target !== selectedImage) setSelectedImage(undefined);
  }
  function handleClick({ target }: MouseEvent) {
    const image = target instanceof HTMLImageElement ? target : undefined;
    setSelectedImage(image);
    if (image) area?.focus();
  }
  function handleCopyOrCut(event: ClipboardEvent) {
    const before = area?.selection();
    const isImage = selectedImage && area?.selectNode(selectedImage);
    const range = area?.selection();
    if (!area || !range || range.collapsed) return;
    copyAsStored(event);
    if (event.type === 'cut') area.run('delete');
    // The next letter would replace the image.
    else if (isImage && before) area.select(before);
  }
  function handlePaste(event: ClipboardEvent) {
    event.preventDefault();
    if (area) insertTransfer(area, event.clipboardData);
  }
  /** Not cancelled: the desktop process answers the browser's menu request with spelling data. */
  function handleContextMenu(event: MouseEvent) {
    const point = { x: event.clientX, y: event.clientY };
    const caret = area?.caretAt(point);
    spellcheck.clear();
    // Rendered after this event, so that the browser still finds the word focused and uncovered.
    startTransition(() => setMenu({ point, caret }));
  }

  return (
    <div
      {...drag.handlers}
      ref={setFrame}
      role="none"
      className="relative isolate min-w-0 rounded-md border border-control bg-surface text-ink outline-primary focus-within:border-primary focus-within:outline-1"
      onKeyDown={handleEscape}
    >
      {area && (
        <div className="sticky top-[var(--rte-toolbar-top,0px)] z-1">
          <Toolbar area={area} onLink={link.toggle} onOpenBar={openBar} />
          {link.range && <LinkDialog area={area} range={link.range} onClose={link.closeDialog} />}
        </div>
      )}
      {/* React must never render children here: the browser's editing commands own them. */}
      <div
        ref={editable}
        contentEditable
        role="textbox"
        dir="auto"
        tabIndex={0}
        aria-multiline
        aria-label={t('richTextEditor.label')}
        lang={lang}
        spellCheck={Boolean(lang)}
        className="rte-content min-h-30 p-3 wrap-anywhere outline-none contain-paint"
        style={AREA_STYLE}
        onInput={handleInput}
        onBlur={() => area?.rememberSelection()}
        onKeyDown={(event) => {
          // Shift+Tab leads to the toolbar.
          if (event.key !== 'Tab' && !MODIFIER_KEYS.has(event.key)) clicked.current = undefined;
          handleImageKey(event);
          handleEnter(event);
        }}
        onMouseDown={handleMouseDown}
        onClick={handleClick}
        onCopy={handleCopyOrCut}
        onCut={handleCopyOrCut}
        onPaste={handlePaste}
        onContextMenu={handleContextMenu}
      />
      {area && <SelectionMenu area={area} isHidden={menu !== undefined} />}
      {area && <WritingBars area={area} bars={bars} onDictation={onDictation} />}
      {selectedImage && frame && (
        <ImageResizer image={selectedImage} frame={frame} onResizeEnd={handleResizeEnd} />
      )}
      {drag.hint && <DropIndicator hint={drag.hint} />}
      {toastId !== undefined && (
        <Toast
          key={toastId}
          message={t('richTextEditor.alert.selectTextForLink')}
          onDone={() => setToastId(undefined)}
        />
      )}
      {area && menu && (
        <EditorContextMenu
          area={area}
          target={menu}
          misspelling={spellcheck.misspelling}
          selectedImage={selectedImage}
          onClose={() => setMenu(undefined)}
        />
      )}
    </div>
  );
}

/** By the key's code, as the browser does it: with a Cyrillic keyboard layout, `key` is another letter. */
function isCopyOrCut({ ctrlKey, metaKey, keyCode }: KeyboardEvent): boolean {
  return (ctrlKey || metaKey) && /^[CX]$/.test(String.fromCharCode(keyCode));
}
