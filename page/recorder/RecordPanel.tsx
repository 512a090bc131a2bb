/*
 * Selects the signed-in user's list from the shared recordings store, renders it, and scrolls it
 * into view when that store changes.
 */
import { useEffect, useRef } from 'react';
import { useSession } from '#page/session/session';
import { Recording } from './Recording';
import { useRecordings } from './recordings';

/** Shows the user's finished recordings, until guides are made of recordings. */
export function RecordPanel() {
  const userId = useSession(({ user }) => user?.uid ?? '');
  const recordings = useRecordings(({ [userId]: own }) => own) ?? [];
  const list = useRef<HTMLDivElement>(null);
  // Waiting for an animation frame lets React render the new recording first; with no list on
  // screen, the ref is null and nothing scrolls.
  useEffect(
    () =>
      useRecordings.subscribe(() => requestAnimationFrame(() => list.current?.scrollIntoView())),
    [],
  );
  if (!recordings.length) return null;
  return (
    <div ref={list} className="grid max-w-[1000px] scroll-mt-6 gap-8">
      {recordings.map(({ result }, index) => (
        <Recording key={recordings.length - index} result={result} />
      ))}
    </div>
  );
}
