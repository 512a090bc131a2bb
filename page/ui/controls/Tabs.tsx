/*
 * Renders a row of tab buttons for a key that the caller owns. Tab reaches the current button
 * alone, and the arrow keys go on from there. They click the neighbour, so keyboard and mouse
 * share one path to `onChange`.
 */
import type { KeyboardEvent } from 'react';

interface TabsProps<Key extends string> {
  readonly tabs: readonly { readonly key: Key; readonly label: string }[];
  readonly current: Key;
  onChange(key: Key): void;
  /** Focuses the current tab when the bar appears. */
  readonly takesFocus?: boolean;
}

const arrowSteps: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 };

/** An underlined bar of sub-tabs. The caller renders the current one's content. */
export function Tabs<Key extends string>({ tabs, current, onChange, takesFocus }: TabsProps<Key>) {
  function handleKey(event: KeyboardEvent<HTMLElement>, index: number) {
    const step = arrowSteps[event.key];
    if (!step) return;
    // The bar must hold nothing but these buttons, or positions and indexes differ.
    const buttons = event.currentTarget.parentElement?.querySelectorAll('button');
    // Adding the length avoids a negative index: with three tabs, left from 0 gives (0 - 1 + 3) %
    // 3 = 2.
    const next = buttons?.[(index + step + tabs.length) % tabs.length];
    next?.focus();
    next?.click();
  }
  return (
    <div
      ref={takesFocus ? focusCurrent : undefined}
      role="tablist"
      className="flex flex-none flex-wrap gap-x-2 border-b"
    >
      {tabs.map(({ key, label }, index) => (
        <button
          key={key}
          type="button"
          role="tab"
          aria-selected={key === current}
          tabIndex={key === current ? 0 : -1}
          className="-mb-px cursor-pointer border-b-2 border-transparent px-2 py-3 -outline-offset-2 rounded-t-md text-sm font-semibold text-muted hover:text-ink aria-selected:border-current aria-selected:text-primary"
          onClick={() => onChange(key)}
          onKeyDown={(event) => handleKey(event, index)}
        >
          {label}
        </button>
      ))}
    </div>
  );
}

/**
 * Stands outside the component to stay the same function: React would call a new ref callback
 * after each render, and the bar would keep taking the focus.
 */
function focusCurrent(bar: HTMLElement | null): void {
  bar?.querySelector<HTMLElement>('[aria-selected="true"]')?.focus();
}
