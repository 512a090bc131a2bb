/** Takes the place of the assistant: finds the guides that contain the words of a question, and says so. */
import { setImmediate as yieldToEvents } from 'node:timers/promises';
import { entriesOf, membersOf, stringOr } from '#model/json';
import { textsFor } from './texts';

const MAX_RESULTS = 5;
/** Shorter words are ignored, unless the question has no others. */
const MIN_WORD_LENGTH = 3;
const HEADING_WEIGHT = 3;
/** Guides that score below this share of the best one match only by chance. */
const MIN_SHARE_OF_BEST = 0.4;

interface Match {
  readonly id: string;
  /** For each word of the question: how prominently the guide has it, or 0. */
  readonly weights: readonly number[];
}

export async function searchGuides(payload: Readonly<Record<string, unknown>>): Promise<string> {
  const words = searchWords(stringOr(payload.query, ''));
  const current = membersOf(payload.currentGuide);
  // The open guide may have unsaved changes, so it replaces its stored version.
  const stored = entriesOf(payload.guides).filter((guide) => membersOf(guide).id !== current.id);
  const matches: Match[] = [];
  for (const guide of current.id ? [current, ...stored] : stored) {
    matches.push(matchGuide(guide, words));
    // A large library would otherwise stall the windows, which this thread serves too.
    await yieldToEvents();
  }
  const markers = rank(matches, words).map((id) => `[GUIDE:${id}]`);
  const t = textsFor(payload.language);
  const result = t(markers.length ? 'aiService.wordSearchMatches' : 'aiService.wordSearchNoMatch');
  return [`${t('aiService.wordSearch')} ${result}`, ...markers].join('\n');
}

function searchWords(query: string): string[] {
  const words = [...new Set(normalize(query).split(' '))].filter(Boolean);
  const longWords = words.filter((word) => word.length >= MIN_WORD_LENGTH);
  return longWords.length ? longWords : words;
}

function matchGuide(guide: unknown, words: readonly string[]): Match {
  const { id, title, description, tags, steps } = membersOf(guide);
  const heading = normalize([title, ...entriesOf(tags)].join(' '));
  const stepTexts = entriesOf(steps)
    .map(membersOf)
    .flatMap((step) => [step.title, withoutMarkup(step.description)]);
  const body = normalize([withoutMarkup(description), ...stepTexts].join(' '));
  const weights = words.map((word) => {
    // A word matches at the start of another, so that "print" finds "printer".
    if (heading.includes(` ${word}`)) return HEADING_WEIGHT;
    return body.includes(` ${word}`) ? 1 : 0;
  });
  return { id: stringOr(id, ''), weights };
}

/** Returns the ids of the best guides. A word counts for less the more guides have it. */
function rank(matches: readonly Match[], words: readonly string[]): string[] {
  const guideCounts = words.map((_, word) => matches.filter(({ weights }) => weights[word]).length);
  const scored = matches
    .map(({ id, weights }) => ({
      id,
      score: weights.reduce((sum, weight, word) => sum + weight / (guideCounts[word] || 1), 0),
    }))
    .toSorted((a, b) => b.score - a.score);
  const threshold = (scored[0]?.score ?? 0) * MIN_SHARE_OF_BEST;
  return scored
    .filter(({ score }) => score > threshold)
    .slice(0, MAX_RESULTS)
    .map(({ id }) => id);
}

function withoutMarkup(html: unknown): string {
  return stringOr(html, '').replace(/<[^<>]*>|&#?\w+;/g, ' ');
}

/** Lower case without accents, each word after one space. Scripts without spaces are split into characters. */
function normalize(text: string): string {
  const bare = text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();
  const spaced = bare.replace(/[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}]/gu, ' $& ');
  return ` ${spaced}`.replace(/[^\p{L}\p{N}]+/gu, ' ');
}
