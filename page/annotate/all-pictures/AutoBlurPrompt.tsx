import { useEffect, useState } from 'react';
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import type { GuideMode } from '../mode';
import { useEditor, useEditorStore } from '../screen/context';
import { currentEntry, objectsOf } from '../state/state';

const TIMEOUT_MS = 5000;

/** Offers to blur the content of the blur that was drawn last in the guide's other pictures too. */
export function AutoBlurPrompt({ onAutoBlur }: Pick<GuideMode, 'onAutoBlur'>) {
  const store = useEditorStore();
  const id = useEditor((state) => state.offeredBlurId);
  // Both as they are now: the blur may have been moved, or its picture cropped, since it was drawn.
  const blur = useEditor((state) => objectsOf(state).find((one) => one.id === id));
  const picture = useEditor((state) => currentEntry(state)?.baseImage);
  const close = () => store.update({ offeredBlurId: undefined });

  if (blur?.type !== 'blur' || !picture) return null;
  return (
    <Question
      onNo={close}
      onYes={() => {
        close();
        onAutoBlur(blur, picture.data);
      }}
    />
  );
}

/** Closes after a while without a change in the editor, but never under the pointer or the focus. */
function Question({ onYes, onNo }: { onYes(): void; onNo(): void }) {
  const store = useEditorStore();
  const [isPointedAt, setPointedAt] = useState(false);
  const [hasFocus, setFocus] = useState(false);
  const isHeld = isPointedAt || hasFocus;

  useEffect(() => {
    if (isHeld) return undefined;
    const startTimer = () =>
      setTimeout(() => store.update({ offeredBlurId: undefined }), TIMEOUT_MS);
    let timer = startTimer();
    const unsubscribe = store.subscribe(() => {
      clearTimeout(timer);
      timer = startTimer();
    });
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }, [store, isHeld]);

  return (
    <div
      data-top-prompt
      role="none"
      className="animate-fade-in-down absolute inset-x-0 top-5 z-20 mx-auto w-fit"
      onPointerEnter={() => setPointedAt(true)}
      onPointerLeave={() => setPointedAt(false)}
      onFocus={() => setFocus(true)}
      // A button keeps the focus while another window has it.
      onBlur={({ target }) => setFocus(target === document.activeElement)}
    >
      <div role="status" lang="es" className="card flex items-center gap-3 p-3 shadow-md">
        <Icon name="smart_toy" className="text-[24px] text-primary" />
        <div className="mr-3">
          <p className="text-sm font-semibold">¿Desenfoque automático?</p>
          <p className="text-xs text-muted">Aplicar en todos los pasos.</p>
        </div>
        <Button small onClick={onNo}>
          No
        </Button>
        <Button small kind="primary" onClick={onYes}>
          Sí
        </Button>
      </div>
    </div>
  );
}
