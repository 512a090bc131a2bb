/*
 * Drives `handleExport` from the key to the saved file or opened dialog. The formats, the guide
 * store, the translator, the download and the desktop are mocks, while the hub, the session and
 * the jobs keep real state that the tests change and read. A test opens a guide, starts an export,
 * and then looks at the input that reached `generate` or `open` and at the notifications and
 * errors in the hub. That state is shared, so it is put back before each test, together with the
 * mocks' default answers.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import { DEFAULT_PRIMARY_COLOR } from '#model/account/user';
import type { Annotation } from '#model/annotation/annotation';
import { sampleAnnotation } from '#model/annotation/testing/sample-annotations';
import type { Guide } from '#model/guide/guide';
import { sampleFrame, sampleGuide, samplePicture } from '#model/guide/testing/sample-guide';
import { changeOpenGuide } from '#page/guides/open-guide';
import { addOrUpdateGuide } from '#page/guides/store';
import { pretendOpen } from '#page/guides/testing/open-guide';
import { closeDialog } from '#page/hub/dialogs';
import { changeHub, currentHub } from '#page/hub/store';
import { startTestJob } from '#page/hub/testing/jobs';
import { translateGuide } from '#page/outside/ai';
import { downloadBlob } from '#page/outside/download';
import { updateSession } from '#page/session/session';
import { pretendSignIn, testAccount } from '#page/session/testing/sign-in';
import { sanitizeHtml } from '#page/ui/text/sanitize';
import type { ExportedFile, ExportInput } from './contract';
import { handleExport } from './dispatch';
import { sampleTemplate } from './testing/sample-template';

/**
 * Vitest moves `vi.mock` above the imports, so the functions that its factory uses have to be
 * hoisted as well. Plain constants would not be initialised yet when `./formats` is loaded.
 */
const { generate, open } = vi.hoisted(() => ({
  generate: vi.fn<(input: ExportInput) => Promise<ExportedFile>>(),
  open: vi.fn<(input: ExportInput) => void>(),
}));
// Hoisted, so that a module that reads the language while it loads already finds English. The
// tests compare with English texts.
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
// One format for each path through `handleExport`: `pdf` and `veld` make a file, `gif` opens a
// dialog after a translation, and `ftp` opens one without. Only `veld` counts as showing what is
// hidden.
vi.mock('./formats', () => {
  const formats = [
    { key: 'pdf', generate },
    { key: 'veld', generate, showsHidden: true },
    { key: 'gif', open, isTranslated: true },
    { key: 'ftp', open },
  ];
  // The comparison is exact, so `PDF` finds nothing although `pdf` exists.
  return { findExportFormat: (key: string) => formats.find((format) => format.key === key) };
});
vi.mock('#page/guides/store', () => ({ addOrUpdateGuide: vi.fn() }));
vi.mock('#page/outside/ai', () => ({ translateGuide: vi.fn() }));
vi.mock('#page/outside/download', () => ({ downloadBlob: vi.fn() }));
// Empty, so a test that passes `autoOpen` has to add `setAutoOpenDownload` first.
vi.mock('#page/outside/desktop', () => ({ desktop: {} }));
// Hands the text through unchanged, so that expected descriptions can be written as plain strings.
vi.mock('#page/ui/text/sanitize', () => ({ sanitizeHtml: (html: string) => html }));

/**
 * Step `b` is hidden from the start, which the warning test further down relies on.
 */
const guide = sampleGuide({
  language: 'en-GB',
  description: 'About',
  steps: [
    { id: 'a', title: 'One', description: 'First' },
    { id: 'b', title: 'Two', description: 'Second', hiddenFromExport: true },
  ],
});
/**
 * The empty texts are deliberate: the guide's description, the first title and the second
 * description must fall back on `About`, `One` and `Second`.
 */
const translation = {
  guideTitle: 'Imprimer',
  guideDescription: sanitizeHtml(''),
  steps: [
    { title: '', description: sanitizeHtml('Premier') },
    { title: 'Deux', description: sanitizeHtml('') },
  ],
  isUnreadable: false,
};
/**
 * The colour is kept out of the program's own look, yet exports must still use it.
 */
const active = sampleTemplate('active', { primaryColor: '#111111', applyPrimaryColorToApp: false });
const shared = sampleTemplate('shared', { primaryColor: '#222222' });
const download = { address: '', fileName: 'Guide.pdf' };
/**
 * The input of the latest `generate` call, or undefined if there was none. Tests that also cover
 * dialogs then look at `open`.
 */
const exported = () => generate.mock.lastCall?.[0];
const entries = () => currentHub().notifications;
const errors = () => currentHub().topErrors.map(({ message }) => message);

// Resetting also removes the mocks' answers, so the defaults have to be set after it.
// `addOrUpdateGuide` gets none and returns undefined unless a test says otherwise.
beforeEach(() => {
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockReturnValue();
  pretendSignIn('anna');
  pretendOpen(guide);
  changeHub({
    notifications: [],
    topErrors: [],
    topNotification: undefined,
    jobs: [],
    dialogs: [],
  });
  generate.mockResolvedValue({ blob: new Blob(['pdf']), fileName: 'Guide.pdf' });
  vi.mocked(translateGuide).mockResolvedValue(translation);
  vi.mocked(downloadBlob).mockResolvedValue({ ...download, state: 'completed' });
});

test('an unknown key does nothing', async () => {
  await handleExport('PDF');
  expect(entries()).toEqual([]);
});

// No choice and an id that is in neither list both lead to the active template, while null asks
// for the built-in design. The layout settings are expected to equal the template as a whole.
test.each([
  [undefined, '#111111', active],
  ['deleted', '#111111', active],
  ['shared', '#222222', shared],
  [null, DEFAULT_PRIMARY_COLOR, DEFAULT_LAYOUT_SETTINGS],
])('template %s gives the colour %s', async (exportTemplateId, primaryColor, layout) => {
  updateSession({
    userDocument: testAccount('anna', { activeTemplateId: 'active' }),
    templates: [active],
    sharedTemplates: [shared],
  });
  await handleExport('pdf', { exportTemplateId });
  expect(exported()?.primaryColor).toBe(primaryColor);
  expect(exported()?.layoutSettings).toEqual(layout);
});

test('a template that lacks fields gets the default ones, and keeps its own', async () => {
  // The footer is present but undefined. A plain spread of the template over the defaults would
  // replace the default footer with undefined.
  const stored = { footer: undefined, contentImageAlignment: 'center' } as const;
  updateSession({ templates: [sampleTemplate('old', stored)] });
  await handleExport('pdf', { exportTemplateId: 'old' });
  expect(exported()?.layoutSettings).toMatchObject({ ...stored, ...DEFAULT_LAYOUT_SETTINGS });
});

test('after a failed save, what the user sees is exported, with the open edit box', async () => {
  vi.mocked(addOrUpdateGuide).mockRejectedValue(new Error('Disk full'));
  // The typed description is only in the edit box's own field, not in the guide, so the export has
  // to fetch it from there.
  changeHub({
    currentGuide: { ...guide, title: 'Unsaved' },
    isEditingGuideDescription: true,
    editGuideDescription: 'Being typed',
  });
  await handleExport('pdf');
  expect(addOrUpdateGuide).toHaveBeenCalled();
  expect(exported()?.guide).toMatchObject({ title: 'Unsaved', description: 'Being typed' });
});

test('embedded guides are handed over at any depth', async () => {
  const embedding = (id: string, embeddedGuideId: string): Guide =>
    sampleGuide({
      id,
      steps: [{ id: 'a', title: '', description: '', stepType: 'embedded_guide', embeddedGuideId }],
    });
  // The guides form a circle: `outer` embeds `middle`, which embeds `inner`, which embeds `outer`
  // again. The search must end, and must leave out the exported guide itself and the one that
  // nothing embeds.
  const inner = [embedding('middle', 'inner'), embedding('inner', 'outer')];
  pretendOpen(embedding('outer', 'middle'), ...inner, sampleGuide({ id: 'no longer embedded' }));
  await handleExport('pdf');
  expect(exported()?.allGuides).toEqual(inner);
});

test('another language: a copy is translated, and empty answers keep their text', async () => {
  await handleExport('pdf', { exportLanguage: 'fr-FR' });
  expect(exported()?.guide).toMatchObject({
    language: 'fr-FR',
    title: 'Imprimer',
    description: 'About',
    steps: [
      { title: 'One', description: 'Premier' },
      { title: 'Deux', description: 'Second', hiddenFromExport: true },
    ],
  });
  // The labels follow the export language too: this is the French one.
  expect(exported()?.translations.of).toBe('de');
  // Compares identity: the translation goes into a copy, and the open guide is not even replaced
  // by an equal one.
  expect(currentHub().currentGuide).toBe(guide);
  expect(entries()).toMatchObject([{ status: 'completed', title: 'Export completed: Guide.pdf' }]);
});

// A guide without a language counts as `es`, so an export to `es` needs no translation. Codes are
// compared in full, which is why `es-ES` does need one. `ftp` cannot translate and gets the guide
// in its own language.
test.each([
  ['pdf', 'en-GB', 'en-GB', 0],
  ['pdf', undefined, 'es', 0],
  ['pdf', undefined, 'es-ES', 1],
  ['gif', 'en-GB', 'fr-FR', 1],
  ['ftp', 'en-GB', 'fr-FR', 0],
])('%s of a guide in %s to %s: %i translations', async (key, language, exportLanguage, count) => {
  pretendOpen({ ...guide, language });
  await handleExport(key, { exportLanguage });
  expect(translateGuide).toHaveBeenCalledTimes(count);
  const input = exported() ?? open.mock.lastCall?.[0];
  expect(input?.guide.title).toBe(count ? 'Imprimer' : guide.title);
});

test.each(['pdf', 'gif'])(
  '%s: what is blurred, hidden or inserted during its translation is so in the copy',
  async (key) => {
    const [first, second] = guide.steps;
    const inserted = { id: 'new', title: 'Inserted', description: '' };
    const blurred = samplePicture('blurred');
    // The steps change places and gain a new one while the translator is at work. Its answer holds
    // only positions, so the texts must be matched to the steps that were sent: `Deux` belongs to
    // `b` and `Premier` to `a`, wherever they stand now.
    vi.mocked(translateGuide).mockImplementation(async () => {
      changeOpenGuide((latest) => ({
        ...latest,
        steps: [inserted, second, first].flatMap((step) => step ?? []),
      }));
      // The blur starts before the translation returns, but its timer fires only afterwards. The
      // export therefore has to wait once more after translating, or the copy would lack the
      // blurred picture.
      const blurring = startTestJob('Blur', { hidesInGuide: guide.id });
      setTimeout(() => {
        changeOpenGuide((latest) => ({ ...latest, renderedFrames: [blurred] }));
        void blurring.finish();
      });
      return translation;
    });
    await handleExport(key, { exportLanguage: 'fr-FR' });
    expect((exported() ?? open.mock.lastCall?.[0])?.guide).toMatchObject({
      title: 'Imprimer',
      renderedFrames: [blurred],
      steps: [{ title: 'Inserted' }, { title: 'Deux' }, { description: 'Premier' }],
    });
  },
);

test.each(['pdf', 'gif'])(
  '%s: a translation that ends while a blur is being drawn waits until it is saved',
  async (key) => {
    const renderedFrames = [samplePicture('blurred')];
    vi.mocked(translateGuide).mockImplementation(async () => {
      // No job is running here: the open image editor of this guide is by itself a reason to wait.
      // The picture is stored before the dialog closes, since closing it lets the export go on.
      const editor = { id: 1, name: 'imageEditor', props: {}, guideId: guide.id };
      changeHub({ dialogs: [editor] });
      setTimeout(() => {
        changeOpenGuide((latest) => ({ ...latest, renderedFrames }));
        changeHub({ dialogs: [] });
      });
      return translation;
    });
    await handleExport(key, { exportLanguage: 'fr-FR' });
    expect((exported() ?? open.mock.lastCall?.[0])?.guide).toMatchObject({ renderedFrames });
  },
);

// The failure stops both kinds of format before their last step, and it is reported as a
// translation error under the bell and at the top.
test.each(['pdf', 'gif'])('%s: an unreadable translation ends the export', async (key) => {
  vi.mocked(translateGuide).mockResolvedValue({ ...translation, isUnreadable: true });
  await handleExport(key, { exportLanguage: 'fr-FR' });
  expect(generate).not.toHaveBeenCalled();
  expect(open).not.toHaveBeenCalled();
  expect(entries()).toMatchObject([{ status: 'error', title: 'Translation error' }]);
  expect(errors()).toEqual([expect.stringMatching(/^Translation error: /)]);
});

test('a failed generator reports its message, also after a translation, until the next try', async () => {
  // Fails once only, so that the second export below succeeds. The translation is over by then, so
  // the message must be the generator's and not the one for translations.
  generate.mockRejectedValueOnce(new Error('No picture'));
  await handleExport('pdf', { exportLanguage: 'fr-FR' });
  expect(downloadBlob).not.toHaveBeenCalled();
  expect(entries()).toMatchObject([{ title: 'Generating PDF...', message: 'No picture' }]);
  expect(errors()).toEqual(['Could not export data. No picture']);

  // The next try with the same format takes the old message away.
  await handleExport('pdf');
  expect(errors()).toEqual([]);
});

test('a download that did not complete is no success, and its file can be saved again', async () => {
  vi.mocked(downloadBlob).mockResolvedValue({ ...download, state: 'cancelled' });
  await handleExport('pdf');
  expect(entries()).toMatchObject([
    { status: 'error', title: 'Not saved: Guide.pdf', action: { kind: 'download' } },
  ]);
});

test('the notification gives the name under which the file was saved', async () => {
  // The download may end with another name than the one asked for, and the user has to find the
  // file by the real one.
  const fileName = 'Guide (1).pdf';
  vi.mocked(downloadBlob).mockResolvedValue({ ...download, fileName, state: 'completed' });
  await handleExport('pdf');
  expect(entries()).toMatchObject([{ title: 'Export completed: Guide (1).pdf' }]);
});

/**
 * A guide whose single step shows its single picture, with the drawings in the field of the given
 * name.
 */
const annotated = (name: 'annotations' | 'originalAnnotations', ...drawn: Annotation[]) => ({
  steps: [{ id: 'a', title: '', description: '', frameIndex: 0 }],
  frames: [{ ...sampleFrame(samplePicture('a')), [name]: drawn }],
});
const area = [0, 0, 50, 20] as const;
const blurred = annotated('annotations', sampleAnnotation('blur', area));
const filled = sampleAnnotation('rectangle', area, { fill: '#000000' });

// `a hidden step` changes nothing, as the sample guide already has one. An outline covers nothing,
// a picture that no step uses is not exported, and `pdf` does not show what is hidden, so those
// three give no warning.
test.each<[string, string, Partial<Guide>, boolean]>([
  ['veld', 'a blur', blurred, true],
  ['veld', 'a filled shape', annotated('annotations', filled), true],
  ['veld', 'a filled shape from before a focus', annotated('originalAnnotations', filled), true],
  ['veld', 'a hidden step', {}, true],
  ['veld', 'an outline', annotated('annotations', { ...filled, fill: null }), false],
  ['veld', 'a blur without a step', { ...blurred, steps: [] }, false],
  ['pdf', 'a blur', blurred, false],
])('%s of a guide with %s: a warning once it is saved', async (key, _, changes, isWarned) => {
  // Only the first download is cancelled. No warning may appear then, as there is no file yet.
  // Saving again from the notification gets the default answer, `completed`, and brings the
  // warning.
  vi.mocked(downloadBlob).mockResolvedValueOnce({ ...download, state: 'cancelled' });
  pretendOpen({ ...guide, ...changes });
  await handleExport(key);
  expect(currentHub().topNotification).toBeUndefined();
  // Under the bell, it can still be saved.
  await entries()[0]?.action?.run();
  // Spreading undefined gives an empty object, so without a notification the defaults stand for
  // "no warning".
  const { message = '', persistent = false } = { ...currentHub().topNotification };
  expect(message.includes('covered or hidden')).toBe(isWarned);
  expect(persistent).toBe(isWarned);
});

test('Cancel closes the card, and the document is still downloaded', async () => {
  // Cancels while the export's own job is still translating, when stopping would be easiest.
  vi.mocked(translateGuide).mockImplementation(async () => {
    currentHub().jobs[0]?.cancel();
    return translation;
  });
  await handleExport('pdf', { exportLanguage: 'fr-FR' });
  expect(downloadBlob).toHaveBeenCalled();
});

test('a file that is finished after a sign-out is downloaded when its user is back', async () => {
  // The other user signs in while the file is being made, so the finished file meets a session
  // that is not its owner's.
  generate.mockImplementation(async () => {
    pretendSignIn('ben');
    return { blob: new Blob(['pdf']), fileName: 'Guide.pdf' };
  });
  const exporting = handleExport('pdf');
  // Waits until the file exists. Otherwise the next check would pass merely because there was
  // nothing to download yet.
  await expect.poll(() => generate.mock.settledResults[0]?.type).toBe('fulfilled');
  expect(downloadBlob).not.toHaveBeenCalled();
  pretendSignIn('anna');
  pretendOpen(guide);
  await exporting;
  expect(entries()).toMatchObject([{ userId: 'anna', status: 'completed' }]);
});

describe('while a blur or crop is at work', () => {
  const embedding = sampleGuide({
    id: 'outer',
    steps: [{ id: 'a', title: '', description: '', stepType: 'embedded_guide' }],
  });
  const renderedFrames = [samplePicture('blurred')];
  // The export shows this dialog while it waits, which lets a test know that it has got that far.
  const isWaiting = () => currentHub().dialogs.some(({ name }) => name === 'hidingWait');
  // `hidesInGuide` is what ties a job to a guide, and so makes exports of that guide wait for it.
  const startBlur = () => startTestJob('Blur', { hidesInGuide: guide.id });

  // Both calls must settle, but only one may reach the format. The expected list has one entry,
  // and `toMatchObject` also compares the length of arrays.
  test.each(['pdf', 'ftp'])('%s: pressed twice, it starts once, with the result', async (key) => {
    const blurring = startBlur();
    const exporting = [handleExport(key), handleExport(key)];
    await expect.poll(isWaiting).toBe(true);
    changeOpenGuide((latest) => ({ ...latest, renderedFrames }));
    // Its message stands at the top, and holds nothing up.
    await blurring.fail();
    await Promise.all(exporting);
    expect(isWaiting()).toBe(false);
    expect([...generate.mock.calls, ...open.mock.calls]).toMatchObject([
      [{ guide: { renderedFrames } }],
    ]);
  });

  test('a guide waits for those that it embeds, and for no others', async () => {
    const [step] = embedding.steps;
    const steps = step ? [{ ...step, embeddedGuideId: guide.id }] : [];
    pretendOpen({ ...embedding, steps }, guide);
    const blurring = startBlur();
    // This job is never finished, so the test would hang if the export waited for it.
    startTestJob('Blur', { hidesInGuide: 'other' });
    const exporting = handleExport('pdf');
    await expect.poll(isWaiting).toBe(true);
    const stored = { ...guide, renderedFrames };
    // The embedded guide gets its blurred picture during the wait. The export must therefore read
    // it afterwards and not keep the version from the start.
    changeHub({ fullyLoadedGuides: new Map([[guide.id, stored]]) });
    await blurring.finish();
    await exporting;
    expect(exported()?.allGuides).toEqual([stored]);
  });

  test.each([
    ['is cancelled', () => closeDialog('hidingWait')],
    ['loses its guide', () => pretendOpen(embedding)],
  ])('an export that %s starts nothing', async (_, end) => {
    const blurring = startBlur();
    const exporting = handleExport('pdf');
    await expect.poll(isWaiting).toBe(true);
    end();
    await exporting;
    expect(isWaiting()).toBe(false);
    // The blur ends only after the export was given up, and must not bring it back to life.
    await blurring.finish();
    expect(generate).not.toHaveBeenCalled();
  });

  test('one that starts during the save is waited for too', async () => {
    changeOpenGuide((latest) => ({ ...latest, title: 'Changed' }));
    // The first save starts a blur that ends in a later timer, so a wait before the save alone
    // would miss it.
    vi.mocked(addOrUpdateGuide).mockImplementationOnce(async (saved) => {
      const blurring = startBlur();
      setTimeout(() => {
        changeOpenGuide((latest) => ({ ...latest, renderedFrames }));
        void blurring.finish();
      });
      return { guide: saved, missing: [] };
    });
    // Answers any further save, since the blur changes the guide after the first one.
    vi.mocked(addOrUpdateGuide).mockImplementation(async (saved) => ({
      guide: saved,
      missing: [],
    }));
    await handleExport('ftp');
    expect(open.mock.lastCall?.[0].guide.renderedFrames).toEqual(renderedFrames);
  });
});

test.each(['pdf', 'ftp'])('%s: a sign-out during the save starts nothing', async (key) => {
  // `handleExport` notes its user before it first waits, so the sign-in on the next line already
  // falls within the save.
  const exporting = handleExport(key);
  pretendSignIn('ben');
  await exporting;
  expect(generate).not.toHaveBeenCalled();
  expect(open).not.toHaveBeenCalled();
});
