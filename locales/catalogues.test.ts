/*
 * Holds each JSON catalogue in this folder to the English one. The glob loads the files as raw
 * text, which the layout check needs, and `textsOf` flattens the parsed form into a map from
 * dotted key to text, which the other checks compare key by key. The tests run once per file, so a
 * new JSON file in the folder is covered without being registered here.
 */
import { expect, test } from 'vitest';
import en from './en.json';
import { textsOf } from './testing/texts-of';
import type { TextKey } from './translate';

const files = import.meta.glob<string>('./*.json', {
  eager: true,
  query: '?raw',
  import: 'default',
});
const catalogues = Object.entries(files).map(([file, text]) => ({
  file,
  text,
  texts: new Map(textsOf(JSON.parse(text))),
}));
const english = new Map(textsOf(en));

/** Instructions that mention a button, mapped to the key of that button's label. */
const instructions: Partial<Record<TextKey, TextKey>> = {
  'tutorial.steps.settings': 'settings.title',
  'tutorial.steps.createTemplate': 'common.create',
  'tutorial.steps.customize': 'tutorial.next',
  'tutorial.steps.settingsClose': 'common.back',
  'tutorial.steps.newGuide': 'app.header.new',
  'tutorial.steps.recordScreen': 'creator.recordScreen',
  'tutorial.steps.recording': 'recorder.finish',
  'tutorial.steps.finishRecording': 'recorder.finish',
  'tutorial.steps.saveEdit': 'common.save',
  'tutorial.steps.blankStep': 'stepGuide.actions.addStep',
  'tutorial.steps.exportMenu': 'common.export',
  'tutorial.steps.exportPdf': 'export.pdf',
  'tutorial.steps.completed': 'manual.title',
  'recorder.tutorialInstruction': 'recorder.finish',
  'kb.emptyPortalMessage': 'common.publish',
};

/** What a translation must preserve: placeholders, tags, line breaks and outer whitespace. */
function structureOf(text = ''): string[] {
  // Placeholders are sorted because a translation may reorder them: "{1} de {0}" matches "{0} of
  // {1}". Tags and line breaks keep their order, so moving a closing tag before its opening tag
  // fails.
  return [
    ...(text.match(/\{+\w+\}+/g) ?? []).toSorted(),
    ...(text.match(/<\/?\w+>|\n/g) ?? []),
    text.startsWith(' ') ? 'blank first' : '',
    text.endsWith(' ') ? 'blank last' : '',
  ];
}

test.each(catalogues)(
  '$file has every key, with placeholders and tags intact',
  ({ text, texts }) => {
    // Filtering down to an empty list makes a failure print the offending keys.
    expect([...texts.keys()].filter((key) => !english.has(key))).toEqual([]);
    expect([...english.keys()].filter((key) => !texts.has(key))).toEqual([]);
    expect([...texts.keys()].filter((key) => !texts.get(key)?.trim())).toEqual([]);
    // Walks the English keys for both sides, so the order of keys within a file does not matter.
    const frames = (of: typeof texts) =>
      [...english.keys()].map((key) => [key, structureOf(of.get(key))]);
    expect(frames(texts)).toEqual(frames(english));
    // Four-space indentation. This also catches duplicate keys, since parsing keeps only the last.
    expect(text.split('\n')).toEqual(`${JSON.stringify(JSON.parse(text), null, 4)}\n`.split('\n'));
  },
);

// Skip catalogues that are still untranslated copies of the English one.
const translated = catalogues.filter(({ text }) => text !== files['./en.json']);

test.each(translated)('$file leaves no sentence in English', ({ texts }) => {
  // Texts of one or two words may equal the English, as names and short labels often do; three
  // words or more may not.
  const left = [...texts].filter(
    ([key, text]) => text.split(' ').length > 2 && text === english.get(key),
  );
  expect(left).toEqual([]);
});

test.each(catalogues)('$file names buttons as they are labelled', ({ texts }) => {
  const wrong = Object.entries(instructions).filter(
    ([key, label]) => !texts.get(key)?.includes(texts.get(label) ?? '?'),
  );
  expect(wrong).toEqual([]);
  expect(texts.get('modals.deleteAllData.confirmationText')).toBe(
    texts.get('modals.deleteAllData.confirmationTextZero'),
  );
});
