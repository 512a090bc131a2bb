/** The guide that every exporter is tested with. It draws its pictures, so it needs a page. */
import { DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import { sampleAnnotation } from '#model/annotation/testing/sample-annotations';
import type { Frame, Guide, GuideStep } from '#model/guide/guide';
import { sampleFrame, sampleGuide } from '#model/guide/testing/sample-guide';
import { dataUrlOf } from '#page/drawing/data-url';
import { renderFrameWithAnnotations } from '#page/drawing/render-frame';
import { fill, paint } from '#page/drawing/testing/pixels';
import type { ExportInput } from '../contract';
import { getExportTranslations } from '../labels';

/** Readable in the source image of the step "Blurred secret", and blurred in its rendered frame. */
const SECRET = '4929 7761 0358';
/** The title of the hidden step, and a word of its description. No document may contain it. */
export const HIDDEN_TEXT = 'Classified';
const YOUTUBE_VIDEO_ID = 'abcDEF12345';
/** The pasted document has the headings "Chapter 1" to "Chapter 24", and ends with "End of the handbook." */
const CHAPTER_COUNT = 24;

/**
 * The blank at the end lets repeated sentences join into running text.
 */
const SENTENCE =
  'Every invoice is checked against its order before it is approved, and the result is kept for ten years. ';

/**
 * Inside the template literal `\n` is a real line feed, so the `pre` holds two lines. The entities
 * have to survive as characters: the link contains a plain "&", and the quotation shows "<Save>"
 * as text instead of a tag.
 */
const FORMATTED = `<p>Click <b>Save</b>, <i>wait</i> for the <b><i>green</i></b> light, and <u>never</u> use the <strike>old</strike> <del>former</del> form.
 Press <code>Ctrl+S</code>, see the <a href="https://example.org/help?a=1&amp;b=2">help pages</a> or the <font color="#dc2626">red</font> and <span style="color: #16a34a">green</span> notes.</p>
<h2>Before you start</h2><ul><li>Your customer number</li><li>A contact<ol><li>By mail</li><li>By phone</li></ol></li></ul>
<blockquote>Click &lt;Save&gt; &amp; close the window.</blockquote><pre>invoice --send\n  --to "ana@example.org"</pre>`;

/** A plausible window, in which `label` can be read. */
export function screenshot(
  label: string,
  color: string,
  width = 1920,
  height = 1080,
): Promise<Blob> {
  // All positions but the heights are shares of the width, so the same drawing serves the wide
  // window and the narrow phone.
  return paint(width, height, '#f8fafc', (context) => {
    fill(context, color, { x: 0, y: 0, width, height: 90 });
    // This bar starts at 90 and is as high as the whole picture, so the canvas cuts it off at the
    // lower edge.
    fill(context, '#e2e8f0', { x: 0, y: 90, width: width / 6, height });
    context.font = '28px sans-serif';
    // At the default height the rows start at 320, 400 and so on up to 960, nine in all. A picture
    // only 40 high gets none.
    for (let y = 320; y < height - 60; y += 80) {
      fill(context, '#ffffff', { x: width / 5, y, width: width * 0.75, height: 64 });
      context.fillStyle = '#475569';
      context.fillText(`Invoice ${y} of the current year`, width / 5 + 24, y + 42);
    }
    context.font = '40px sans-serif';
    context.fillStyle = '#0f172a';
    context.fillText(label, width / 5, 220);
  });
}

/**
 * Every step type, sub-steps, an unnumbered and a hidden step, an embedded and a missing guide, a YouTube step, a
 * portrait screenshot, a blurred secret, and last a pasted document of about thirty pages.
 */
export async function testExportInput(changes: Partial<ExportInput> = {}): Promise<ExportInput> {
  // The three do not depend on each other and are drawn side by side.
  const [guide, embedded, logo] = await Promise.all([mainGuide(), embeddedGuide(), drawLogo()]);
  // The language is settled before the object is built, because the translations have to follow a
  // changed language too.
  const language = changes.language ?? 'en-GB';
  // `allGuides` holds only the embedded guide, so the step that refers to "guide_missing" finds
  // nothing. `changes` comes last and can replace any field.
  return {
    guide,
    allGuides: [embedded],
    logo,
    primaryColor: '#1a73e8',
    layoutSettings: DEFAULT_LAYOUT_SETTINGS,
    language,
    translations: getExportTranslations(language),
    options: {},
    ...changes,
  };
}

async function mainGuide(): Promise<Guide> {
  // `screenshot` writes its label from x 384 (1920 / 5) on the baseline 220, and the blur has to
  // lie over it. Whoever moves the label or changes the picture's width must move this box too, or
  // the secret stays readable.
  const blur = sampleAnnotation('blur', [370, 165, 360, 80]);
  // Steps refer to these frames by position, in `frameIndex`. A new frame belongs at the end: put
  // anywhere else, it would shift the pictures of the steps after it, the hidden and the blurred
  // one included.
  const frames: Frame[] = [
    sampleFrame(await screenshot('Invoices', '#1e3a8a')),
    sampleFrame(await screenshot('On the phone', '#0f766e', 720, 1480)),
    { sourceImage: await screenshot(SECRET, '#7c2d12'), annotations: [blur] },
    sampleFrame(await screenshot('Training video', '#111827', 1280, 720)),
    sampleFrame(await screenshot(HIDDEN_TEXT, '#be123c')),
    sampleFrame(await screenshot('Toolbar', '#334155', 1600, 40)),
  ];
  // The chart goes into the HTML of a description, not into the frames, so it has to be a data
  // URL.
  const chart = await dataUrlOf(await screenshot('Chart', '#6d28d9', 1200, 500));
  // `fields` comes last, so a step can replace the standard sentence, as the formatted and the
  // embedded ones do.
  const step = (id: string, title: string, fields: Partial<GuideStep> = {}): GuideStep => ({
    id,
    title,
    description: `<p>${SENTENCE}</p>`,
    ...fields,
  });
  const embed = (id: string, embeddedGuideId: string) =>
    step(id, '', { description: '', stepType: 'embedded_guide', embeddedGuideId });
  const author = { user: 'ana@example.org', userName: 'Ana' };
  // The rendered frames are mapped from `frames`, so both lists share their indexes. The hidden
  // step carries its word in the title, the description and the picture, so that a leak through
  // the text of any of them can be found.
  return sampleGuide({
    title: 'Billing: send an invoice',
    description: '<p>How to prepare, check and send an invoice, <b>from start to finish</b>.</p>',
    language: 'en-GB',
    includeIndex: true,
    tags: ['billing'],
    history: [
      { ...author, version: 1, action: 'created', timestamp: '2026-01-01T10:00:00.000Z' },
      { ...author, version: 2, action: 'modified', timestamp: '2026-02-03T15:30:00.000Z' },
    ],
    frames,
    renderedFrames: await Promise.all(frames.map((frame) => renderFrameWithAnnotations(frame))),
    steps: [
      step('open', 'Open the invoices', { frameIndex: 0, clickPoint: { x: 0.4, y: 0.4 } }),
      step('formatted', 'Fill in the form', { isSubStep: true, description: FORMATTED }),
      step('portrait', 'Confirm on the phone', { isSubStep: true, frameIndex: 1 }),
      step('hidden', HIDDEN_TEXT, {
        description: HIDDEN_TEXT,
        hiddenFromExport: true,
        frameIndex: 4,
      }),
      step('warning', 'Check the amount', { stepType: 'warning' }),
      step('info', 'Good to know', { stepType: 'info', isNumbered: false }),
      step('success', 'The invoice is ready', { stepType: 'success', isSubStep: true }),
      step('danger', 'Blurred secret', { stepType: 'danger', frameIndex: 2 }),
      step('question', 'Is anything missing?', { stepType: 'question' }),
      embed('embedded', 'guide_embedded'),
      embed('missing', 'guide_missing'),
      step('video', 'Watch the training', { frameIndex: 3, youtubeVideoId: YOUTUBE_VIDEO_ID }),
      step('handbook', 'Read the handbook', { description: pastedDocument(chart) }),
    ],
  });
}

/** Its first step has the id and the frame index of the main guide's first, but a green picture. */
async function embeddedGuide(): Promise<Guide> {
  // A generator that told pictures apart by step id or frame index alone would mix this one up
  // with the main guide's first, whose title bar is blue.
  const picture = await screenshot('Printer', '#15803d');
  return sampleGuide({
    id: 'guide_embedded',
    title: 'Print a copy',
    description: '<p>For the paper archive.</p>',
    frames: [sampleFrame(picture)],
    renderedFrames: [picture],
    steps: [
      {
        id: 'open',
        title: 'Choose the printer',
        description: '<p>The one upstairs.</p>',
        frameIndex: 0,
      },
      { id: 'tray', title: 'Pick a tray', description: '', isSubStep: true },
    ],
  });
}

/**
 * Imitates what a word processor puts on the clipboard: headings of the first level inside a step,
 * header cells that wrap their text in paragraphs, and a list nested in a list item.
 */
function pastedDocument(picture: string): string {
  // Every third chapter has the picture, beginning with the first: 1, 4, 7 and so on up to 22,
  // which makes eight. The same data URL is repeated in each of them.
  const chapter = (number: number) => `<h1>Chapter ${number}</h1>
    ${`<p>${SENTENCE.repeat(6)}</p>`.repeat(4)}
    <table><tr><th><p>Region</p></th><th><p>Rate</p></th></tr><tr><td>North</td><td>21 %</td></tr></table>
    <ol><li>Collect<ul><li>Orders</li><li>Receipts</li></ul></li><li>Compare</li></ol>
    ${number % 3 === 1 ? `<p><img src="${picture}"></p>` : ''}`;
  const chapters = Array.from({ length: CHAPTER_COUNT }, (_, index) => chapter(index + 1));
  // The closing sentence shows whether a document was written to its end.
  return `${chapters.join('')}<p>End of the handbook.</p>`;
}

async function drawLogo(): Promise<string> {
  // The background is transparent, so the page's own colour shows around the square and the name.
  // The square ends at x 90 and the text begins at 110.
  const logo = await paint(480, 120, 'transparent', (context) => {
    fill(context, '#1a73e8', { x: 10, y: 20, width: 80, height: 80 });
    context.font = 'bold 72px sans-serif';
    context.fillStyle = '#0f172a';
    context.fillText('Example', 110, 86);
  });
  return dataUrlOf(logo);
}
