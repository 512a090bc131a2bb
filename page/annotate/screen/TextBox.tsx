/*
 * Lays a textarea over the canvas at the place and in the style of the open text annotation. Each
 * keystroke goes to the store and comes back as the box's value, and losing the focus commits the
 * text.
 */
import { useLayoutEffect, useRef } from 'react';
import type { TextAnnotation } from '#model/annotation/annotation';
import { toScreen } from '#model/annotation/view';
import { cssLineOffset, fontOf, outlineWidthOf } from '#page/drawing/annotations/text';
import { useTranslation } from '#page/ui/text/translation';
import { commitText, openText, typeText } from '../state/typing';
import { useEditor, useEditorStore } from './context';

/** Stands in for the text annotation that is being typed, which the canvas leaves out. */
export function TextBox() {
  const text = useEditor(openText);
  // The key mounts a new box when another annotation is opened, so that its focusing and selecting
  // run again.
  return text && <OpenTextBox key={text.id} text={text} />;
}

function OpenTextBox({ text }: { readonly text: TextAnnotation }) {
  const { t } = useTranslation();
  const store = useEditorStore();
  const view = useEditor((state) => state.viewTransform);
  const box = useRef<HTMLTextAreaElement>(null);
  // Runs once per box. Repeating it on each render would select the text again while it is being
  // typed.
  useLayoutEffect(() => {
    box.current?.focus({ preventScroll: true });
    box.current?.select();
  }, []);

  const { scale } = view;
  // The line offset is in picture units, so it is subtracted before the conversion to the screen.
  // Lengths are multiplied by the scale instead: at 0.5, a width of 200 becomes 100 pixels.
  const corner = toScreen(view, { x: text.x, y: text.y - cssLineOffset(text) });
  return (
    <textarea
      ref={box}
      dir="auto"
      aria-label={t('imageEditor.tools.text')}
      spellCheck={false}
      value={text.text}
      className="absolute field-sizing-content resize-none overflow-hidden text-left wrap-break-word outline-none [paint-order:stroke]"
      style={{
        left: corner.x,
        top: corner.y,
        width: text.width * scale,
        minHeight: text.height * scale,
        font: fontOf({ ...text, fontSize: text.fontSize * scale }),
        color: text.color,
        WebkitTextStroke: `${outlineWidthOf(text.fontSize) * scale}px white`,
      }}
      onChange={(event) => store.update((state) => typeText(state, event.target.value))}
      onBlur={() => store.update(commitText)}
    />
  );
}
