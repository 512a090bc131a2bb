import { shallow } from 'zustand/shallow';
import { piecesOf, type Places, placesOf, rangeAt, textOf } from './caret-places';
import { endOfRetyped, isUnfinished } from './retyped';
import { isTyping } from './typing';

/** Where something late goes. */
export interface LateTarget {
  readonly range: Range;
  /** If the caret is there, it stays in front, in the sentence that is being typed. */
  readonly isBehindCaret?: boolean;
}

/** Returns where something late goes by now. */
export type LatePlace = () => LateTarget;

/** Longer than most people stop in the middle of a word. */
const WORD_PAUSE_MS = 2000;

/** Tells that an editing command follows. The browser fires `beforeinput` only for what the user does. */
export const BEFORE_COMMAND = 'before-command';
/** Tells that the whole content has been replaced from outside. */
export const CONTENT_LOADED = 'content-loaded';

interface FollowedPlace extends Places {
  /** The text right in front of it if that is typed anew, as to correct the end of a sentence. */
  readonly anew?: { readonly start: number; readonly old: string };
}

/**
 * Follows a place through every edit until `signal` aborts. The range alone can take in what was typed over it or right
 * before it, and gets lost where the browser writes white space anew or takes a paragraph apart.
 */
export function followPlace(element: Element, range: Range, signal: AbortSignal): LatePlace {
  const selected = range.toString();
  let place: FollowedPlace | undefined = placesOf(element, range);
  // Kept until the next edit, since each key waits for this.
  let pieces = piecesOf(element);
  let text = textOf(element, pieces);
  /** By texts that undo and redo may bring back. */
  const known = new Map<string, FollowedPlace>();
  /** What the next edit replaces. */
  let next: { readonly target: Places | undefined; readonly isTyped: boolean } | undefined;

  function prepare(event: Event) {
    const isInput = event instanceof InputEvent;
    const target = isInput ? event.getTargetRanges()[0] : selectedRange();
    next = {
      target: target && placesOf(element, target, pieces),
      isTyped: isInput && event.inputType !== 'insertReplacementText',
    };
  }
  function follow(event?: Event) {
    const before = text;
    pieces = piecesOf(element);
    text = textOf(element, pieces);
    const isEdit = event instanceof InputEvent;
    const isTyped = isEdit && next?.isTyped === true;
    // Undo works elsewhere than at the selection.
    const target = isEdit && !event.inputType.startsWith('history') ? next?.target : undefined;
    next = undefined;
    if (text === before) return;
    const old = known.get(text);
    if (!place) {
      place = old;
      return;
    }
    // An edit whose target is unknown ends at the caret or before it.
    const caret = isEdit && !target ? caretIn(element) : 0;
    const behind = target ? before.length - target.end : text.length - caret;
    const edit = editBetween(before, text, behind, target?.start);
    const isNear = edit.start <= place.end && edit.end >= place.start;
    if (isNear) known.set(before, place);
    // Whoever joins two lines and parts them again is back at the place.
    const isBack = edit.inserted === '\n' && old?.start === old?.end;
    if (old && (!isTyped || isBack)) place = old;
    else if (isTyped) place = typedAt(place, edit, text);
    else if (isEdit || !isGone(place, edit)) place = followedBy(place, edit, text);
    else place = undefined;
    if (isNear && place) known.set(text, place);
  }
  // Ahead of who runs a command instead.
  for (const type of ['beforeinput', BEFORE_COMMAND])
    element.addEventListener(type, prepare, { signal, capture: true });
  for (const type of ['input', CONTENT_LOADED]) element.addEventListener(type, follow, { signal });

  return () => {
    follow();
    if (place) {
      const { isOpen, ...places } = behindSentence(place, text);
      const isBehindCaret = isOpen && caretIn(element) === places.end;
      return { range: moved(element, range, places), isBehindCaret };
    }
    if (range.toString() !== selected) range.collapse(true);
    return { range };
  };
}

function selectedRange(): Range | undefined {
  const selection = getSelection();
  return selection?.rangeCount ? selection.getRangeAt(0) : undefined;
}

function caretIn(element: Element): number {
  const range = selectedRange();
  return (range && placesOf(element, range)?.end) ?? 0;
}

interface Edit extends Places {
  readonly replaced: string;
  readonly inserted: string;
}

/**
 * Finds out what an edit replaced. Among equal letters, only the limits tell which are new.
 * @param mostBehind how many letters behind the edit can have stayed
 * @param mostAhead how many letters in front of it can have stayed
 */
function editBetween(before: string, now: string, mostBehind: number, mostAhead = Infinity): Edit {
  const most = Math.min(before.length, now.length, mostBehind);
  let end = before.length;
  let endNow = now.length;
  while (before.length - end < most && before[end - 1] === now[endNow - 1]) {
    end--;
    endNow--;
  }
  const mostStart = Math.min(end, endNow, mostAhead);
  let start = 0;
  while (start < mostStart && before[start] === now[start]) start++;
  return { start, end, replaced: before.slice(start, end), inserted: now.slice(start, endNow) };
}

/** Whether a place is nowhere in another text that has been loaded. Without text ahead of it, nothing tells where it was. */
function isGone({ start, end }: Places, edit: Edit): boolean {
  return end > 0 ? edit.start < end && edit.end > start : edit.start === 0;
}

/** What is put in exactly at a place comes behind it, also if it replaces text around it. */
function movedBy({ start, end }: Places, edit: Edit, text: string): Places {
  const { replaced, inserted } = edit;
  const growth = inserted.length - replaced.length;
  // A new line above takes nothing from the start of a line.
  const isLineAbove =
    inserted.endsWith('\n') &&
    /^\n?$/.test(text.charAt(start - 1)) &&
    text.charAt(start + growth) !== '\n';
  const isAhead = replaced !== '' || start < end || isLineAbove;
  if (edit.end < start || (edit.end === start && isAhead))
    return { start: start + growth, end: end + growth };
  if (edit.start >= end) return { start, end };
  return caretAt(Math.min(start, edit.start));
}

function followedBy(place: FollowedPlace, edit: Edit, text: string): FollowedPlace {
  const { anew } = place;
  const places = movedBy(place, edit, text);
  if (!anew) return places;
  const { start } = movedBy(caretAt(anew.start), edit, text);
  return { ...places, anew: { ...anew, start } };
}

/** Text that is typed in place of what was right in front of a place is in front of it too, until its sentence ends. */
function typedAt(place: FollowedPlace, edit: Edit, text: string): FollowedPlace {
  const { replaced, inserted } = edit;
  const { anew = { start: edit.end, old: '' } } = place;
  const isAnew = replaced !== '' || place.anew !== undefined;
  if (place.start < place.end || edit.end !== place.end || !isAnew)
    return followedBy(place, edit, text);
  const start = Math.min(anew.start, edit.start);
  const old = replaced.slice(0, anew.start - start) + anew.old;
  return { ...caretAt(edit.start + inserted.length), anew: { start, old } };
}

/** Where something late goes: what is typed after the sentence comes behind it. */
function behindSentence(
  { start, end, anew }: FollowedPlace,
  text: string,
): Places & { readonly isOpen: boolean } {
  if (!anew) return { start, end, isOpen: false };
  const typed = text.slice(anew.start, end);
  const retyped = { typed, old: anew.old, before: text.slice(0, anew.start) };
  const length = endOfRetyped(retyped);
  if (length !== undefined) return { ...caretAt(anew.start + length), isOpen: false };
  return { ...caretAt(end), isOpen: isUnfinished(retyped) || isTyping(WORD_PAUSE_MS) };
}

function caretAt(place: number): Places {
  return { start: place, end: place };
}

/**
 * Keeps a selection while the text at a place changes, for which the browser may move what is beside it into another
 * paragraph or node. Returns undefined if the selection is at the place itself.
 */
export function keepSelectionBeside(
  element: Element,
  selection: Range,
  { range, isBehindCaret }: LateTarget,
): (() => Range) | undefined {
  const selected = placesOf(element, selection);
  const target = placesOf(element, range);
  // Where there is nothing, as in an empty cell, the range itself stays right.
  if (!selected || !target)
    return selection.startContainer === range.startContainer ? undefined : () => selection;
  const isInFront =
    selected.end === target.start && (target.start < target.end || isBehindCaret === true);
  if (selected.start >= target.start && selected.end <= target.end && !isInFront) return undefined;
  // What is put in between stays out of the selection, or the next letter would replace it.
  const isAhead = selected.start < target.start || isInFront;
  const isEndBehind = selected.end > target.end;
  const { length } = textOf(element);
  return () => {
    const growth = textOf(element).length - length;
    const start = isAhead ? selected.start : Math.max(selected.start, target.end) + growth;
    const end = isEndBehind ? selected.end + growth : Math.min(selected.end, target.start);
    return moved(element, selection, { start, end });
  };
}

/**
 * Returns the range itself if it is still right. At the edge of bold text, only that tells on which side it is. Outside of
 * all blocks it is what is left of a range whose paragraph has gone, as into a list.
 */
function moved(element: Element, range: Range, places: Places): Range {
  const isInBlock = range.startContainer !== element;
  if (isInBlock && shallow(placesOf(element, range), places)) return range;
  return rangeAt(element, places) ?? range;
}
