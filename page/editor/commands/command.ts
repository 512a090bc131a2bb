/** The editor's menus and rows of buttons are tables of commands. Each table has a file in this folder. */
import type { ComponentType, ReactElement } from 'react';
import type { TextKey } from '#locales/translate';
import type { Frame, Guide, GuideStep } from '#model/guide/guide';
import type { Glyph } from '#page/ui/glyphs';

/** A value that is fixed, or depends on what the command acts on. */
type Dynamic<Target, Value> = Value | ((target: Target) => Value);

export interface Command<Target> {
  /** The id of its element. */
  readonly id?: string;
  readonly label: Dynamic<Target, TextKey>;
  readonly icon?: Dynamic<Target, Glyph | ReactElement>;
  /** Without it the command is always shown. */
  isShown?(target: Target): boolean;
  isDisabled?(target: Target): boolean;
  tooltip?(target: Target): TextKey | undefined;
  /** The letter that does the same with Ctrl or Cmd. Only a hint: see `keyFor`. */
  readonly shortcut?: string;
  readonly danger?: boolean;
  /** The menu stays open until `run` calls `closeMenu`. */
  readonly keepOpen?: boolean;
  run(target: Target, closeMenu: () => void): unknown;
}

/** A row of a table. What needs hooks or a submenu is a component, which gets the target as its props. */
export type Row<Target> =
  Command<Target> | { readonly Component: ComponentType<Target> } | 'separator';

export interface GuideTarget {
  readonly guide: Guide;
}

/** A place for new steps. It names a step, since an index goes stale when steps are moved. */
export interface Insertion {
  readonly guideId: string;
  /** Undefined: before the first step. */
  readonly afterStepId: string | undefined;
}

export interface StepTarget {
  readonly guideId: string;
  readonly step: GuideStep;
  readonly isFirst: boolean;
  /** The rendered picture and its frame, if the step has one. */
  readonly picture: Blob | undefined;
  readonly frame: Frame | undefined;
}

export function resolve<Target, Value extends string | object | undefined>(
  value: Dynamic<Target, Value>,
  target: Target,
): Value {
  return typeof value === 'function' ? (value(target) as Value) : value;
}

export function isShown<Target>(command: Command<Target>, target: Target): boolean {
  return command.isShown?.(target) ?? true;
}

export function endOf(guide: Guide): Insertion {
  return { guideId: guide.id, afterStepId: guide.steps.at(-1)?.id };
}
