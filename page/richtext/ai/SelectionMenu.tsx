import { useEffect, useEffectEvent, useState } from 'react';
import type { ModifyAction } from '#model/ai/protocol';
import type { Point } from '#model/geometry';
import { askAIToModifyText, requireText } from '#page/outside/ai';
import { Button } from '#page/ui/controls/Button';
import { wrapAsIn } from '#page/ui/text/range-html';
import { type SafeHtml, sanitizeHtml } from '#page/ui/text/sanitize';
import { useTranslation } from '#page/ui/text/translation';
import { typingPause } from '../typing';
import type { EditingArea } from '../editing-area';
import { useUnmountSignal } from '../use-unmount-signal';
import { alertAiFailure } from './failure';

const ACTIONS = ['improve', 'expand', 'summarize'] as const;
const GAP_PX = 8;
const PARAGRAPHS = ':is(p, li, h1, h2, h3, pre, td):not(:has(p, li))';

interface SelectionMenuProps {
  readonly area: EditingArea;
  /** Another menu is open. A rewrite goes on meanwhile. */
  readonly isHidden: boolean;
}

/** Floats under selected text, and has the AI rewrite it. */
export function SelectionMenu({ area, isHidden }: SelectionMenuProps) {
  const { t } = useTranslation();
  const [isBusy, setBusy] = useState(false);
  const [anchor, setAnchor] = useSelectionAnchor(area, isBusy);
  const unmountSignal = useUnmountSignal();

  async function handleAISelectionAction(action: ModifyAction) {
    const range = area.selection();
    if (!range || range.collapsed) return;
    const signal = unmountSignal();
    const sent = selectedHtml(range);
    setBusy(true);
    try {
      const answer = requireText(await askAIToModifyText(sent, action, signal));
      await typingPause(area.element, signal);
      // What was typed in the text meanwhile stays.
      if (selectedHtml(range) === sent)
        area.replaceRange(range, formattedLike(area, range, answer));
    } catch (error) {
      if (!signal.aborted) alertAiFailure('AI selection action failed:', error);
    }
    setBusy(false);
    setAnchor(undefined);
  }
  if (!anchor || isHidden) return null;
  return (
    <div
      ref={showInTopLayer}
      popover="manual"
      role="none"
      // It lets the pointer through while that is still selecting.
      className="menu inset-auto m-0 flex w-max min-w-0 -translate-x-1/2 items-center p-1 text-ink select-none [:active~&]:pointer-events-none"
      style={{ left: anchor.x, top: anchor.y }}
      onMouseDown={(event) => event.preventDefault()}
    >
      {isBusy ? (
        <span role="status" className="flex min-h-8 items-center gap-2 px-2 text-sm">
          <span className="spinner text-primary" />
          {t('aiMenu.processing')}
        </span>
      ) : (
        ACTIONS.map((action) => (
          <Button
            key={action}
            small
            kind="quiet"
            onClick={() => void handleAISelectionAction(action)}
          >
            {t(`aiMenu.${action}`)}
          </Button>
        ))
      )}
    </div>
  );
}

/** The point under the selected text. While busy it ignores new selections, but follows scrolling. */
function useSelectionAnchor(area: EditingArea, isBusy: boolean) {
  const [anchor, setAnchor] = useState<Point>();
  const handleSelectionChange = useEffectEvent(() => {
    if (!isBusy) setAnchor(anchorOf(area));
  });
  const handleMove = useEffectEvent(() => {
    if (anchor) setAnchor(anchorOf(area) ?? (isBusy ? anchor : undefined));
  });
  useEffect(() => {
    const listeners = new AbortController();
    const options = { signal: listeners.signal, capture: true, passive: true };
    document.addEventListener('selectionchange', () => handleSelectionChange(), options);
    window.addEventListener('scroll', () => handleMove(), options);
    window.addEventListener('resize', () => handleMove(), options);
    return () => listeners.abort();
  }, []);
  return [anchor, setAnchor] as const;
}

function anchorOf(area: EditingArea): Point | undefined {
  const range = area.selection();
  if (!range || range.collapsed) return undefined;
  const { left, bottom, width, height } = range.getBoundingClientRect();
  return width || height ? { x: left + width / 2, y: bottom + GAP_PX } : undefined;
}

function selectedHtml(range: Range): string {
  const container = document.createElement('div');
  container.append(range.cloneContents());
  return container.innerHTML;
}

/** Text from inside bold or coloured text was sent without that. It has to stay so. */
function formattedLike(area: EditingArea, range: Range, answer: SafeHtml): SafeHtml {
  const { body } = new DOMParser().parseFromString(answer, 'text/html');
  const paragraphs = [...body.querySelectorAll(PARAGRAPHS)];
  for (const parent of paragraphs.length ? paragraphs : [body]) {
    const content = new DocumentFragment();
    content.append(...parent.childNodes);
    parent.append(wrapAsIn(area.element, range, content));
  }
  return sanitizeHtml(body.innerHTML);
}

/** Not a layer of the kit, which would take the focus from the text. */
function showInTopLayer(element: HTMLElement | null): void {
  element?.togglePopover(true);
}
