/** A guide as one web page, or as a fragment for a host that brings its own page. */
import type { LayoutSettings } from '#model/account/layout';
import type { Guide } from '#model/guide/guide';
import { assumedGuideLanguage } from '#model/guide/languages';
import { renderTemplateConfig } from '#page/drawing/backgrounds/render';
import { dataUrlOf } from '#page/drawing/data-url';
import type { ExportedDocument, ExportInput, ExportValues } from '../contract';
import { pageFileName } from '../file-names';
import { mapInTurns } from '../in-turns';
import { exportedHistory, outlineOf, type OutlineStep } from '../outline';
import { htmlBlob, primaryLanguage, stripHtmlForTTS, webDocument } from '../web/document';
import { icon } from '../web/icons';
import { json, type Markup, markup } from '../web/markup';
import { guideBody, type HostOptions } from './body';
import { type CardIds, cardIdsOf } from './card-ids';
// oxlint-disable-next-line import/default -- the bundler makes this export
import script from './reader/main.ts?bundled';
import style from './reader/page.css?bundled';
import type { SpeechEntry, SpeechList } from './reader/speech-player';

/**
 * The export values are optional because a publication does not use them.
 */
type HtmlInput = Pick<ExportInput, 'guide' | 'allGuides'> & Partial<ExportValues>;

interface HtmlOptions extends HostOptions {
  /** Only description, index and cards, on which logo, colour and layout have no effect. */
  readonly forPublication?: boolean;
}

/**
 * Empty options give the complete page, with its script, speech list and zoom view.
 */
export async function generateHtml(input: HtmlInput): Promise<ExportedDocument> {
  const blob = await htmlBlob(await render(input, {}));
  return { blob, fileName: pageFileName(input.guide.title, '.html') };
}

/** Screenshots are written as `<img src="data:image/jpeg;base64,...">`, which publishers rely on. */
export async function getHtmlContent(input: HtmlInput, options: HtmlOptions = {}): Promise<string> {
  // Without options this is the same complete page as in the file; only `forPublication` reduces
  // it to the fragment.
  return (await render(input, options)).pieces.join('');
}

/**
 * Outline, card ids, body and speech list must come from one call of `outlineOf`. The ids are
 * keyed by its entry objects, so entries of a second outline would find none.
 */
async function render(input: HtmlInput, options: HtmlOptions): Promise<Markup> {
  const { guide, logo } = input;
  const { forPublication = false } = options;
  const outline = outlineOf(guide, input.allGuides);
  const cardIds = cardIdsOf(outline);
  const body = await guideBody(guide, outline, { ...options, cardIds, forPublication });
  // Returns before the speech list and the background are made, since a fragment has no use for
  // them and both cost time.
  if (forPublication) return body;

  // An empty language counts as none, too.
  const language = guide.language || assumedGuideLanguage;
  // Regional codes such as "es-MX" count as Spanish. This decides the label of the play button and
  // the verbs of the edit history.
  const isSpanish = language.startsWith('es');
  const speech: SpeechList = { language, entries: await buildFlattenedSteps(outline, cardIds) };
  // The script of the page looks up the ids and the `click-ripple` class in this markup, so change
  // them together with `reader/main.ts`.
  return webDocument({
    language: primaryLanguage(language),
    title: guide.title,
    primaryColor: input.primaryColor,
    font: 'Roboto:wght@400;700',
    style,
    script,
    data: json(speech),
    bodyAttributes: await background(input.layoutSettings),
    body: markup`<main class="container">
<header>
${logo && markup`<img class="logo" src="${logo}" alt="Logo">`}
<h1 dir="auto">${guide.title}</h1>
<button type="button" id="play">${icon('play')}${isSpanish ? 'Reproducir' : 'Play'}</button>
</header>
${body}${editHistory(guide, isSpanish)}
</main>
<div id="zoom" hidden><div class="image-container"><img alt=""><div class="click-ripple"></div></div></div>
<div id="speech-bar">
<button type="button" id="previous" title="Anterior" disabled>${icon('previous')}</button>
<button type="button" id="play-pause" title="Reproducir/Pausar">${icon('play')}${icon('pause')}</button>
<button type="button" id="next" title="Siguiente" disabled>${icon('next')}</button>
<button type="button" id="stop" title="Detener">${icon('stop')}</button>
</div>`,
  });
}

/** What is read aloud: embedded guides to any depth, though the page shows cards for the first level only. */
async function buildFlattenedSteps(
  steps: readonly OutlineStep[],
  cardIds: CardIds,
): Promise<SpeechEntry[]> {
  const entries = await mapInTurns(steps, async (entry): Promise<SpeechEntry[]> => {
    const { step, embedded, isMissing } = entry;
    if (isMissing) return [];
    // Entries below the first embedded level have no card. Their null id lets them be read without
    // a highlight.
    const id = cardIds.has(entry) ? `step-${cardIds.get(entry)}` : null;
    if (!embedded) return [{ id, text: `${step.title}. ${stripHtmlForTTS(step.description)}` }];
    const inner = await buildFlattenedSteps(embedded.steps, cardIds);
    // The announcement comes before the inner entries and highlights the card of the embedding
    // step. That step's own title and description are not read.
    return [{ id, text: `Guía incrustada: ${embedded.guide.title}` }, ...inner];
  });
  // One level of flattening is enough, as the recursive call returns a flat list.
  return entries.flat();
}

/**
 * A background image takes precedence, and the template is rendered only without one. With
 * neither, the body gets no style attribute.
 */
async function background(layout: LayoutSettings | undefined): Promise<Markup | undefined> {
  const config = layout?.coverPage.contentBackgroundTemplateConfig;
  const url =
    layout?.coverPage.contentBackgroundImage ||
    (config && (await dataUrlOf(await renderTemplateConfig(config))));
  if (!url) return undefined;
  // These characters would end or alter the quoted CSS string. Each is percent-encoded: a double
  // quote becomes %22.
  const quoted = url.replaceAll(/["\\\n\r\f]/g, encodeURIComponent);
  // The inner template is a plain string, so the declaration reaches `markup` as one value.
  // Written as literal text, its double quotes would end the attribute.
  return markup` style="${`background-image: url("${quoted}")`}"`;
}

/**
 * Turns round the order that `exportedHistory` gives. With no entries it returns false, so that no
 * empty box with a heading appears.
 */
function editHistory(guide: Guide, isSpanish: boolean): Markup | false {
  const actions = isSpanish
    ? { created: 'creado por', modified: 'modificada por' }
    : { created: 'created by', modified: 'modified by' };
  const lines = exportedHistory(guide)
    .toReversed()
    .map(({ version, action, user, timestamp }) => {
      // Any action other than 'created' is worded as a modification.
      const verb = action === 'created' ? actions.created : actions.modified;
      // Formatted with the locale and time zone of the browser that exports, whatever the guide's
      // language.
      const date = new Date(timestamp).toLocaleString();
      return markup`<li>Versión ${version}, ${verb}: <strong>${user}</strong> el ${date}</li>`;
    });
  return (
    lines.length > 0 &&
    markup`<div class="history-container"><h2>Historial de Ediciones</h2><ul>${lines}</ul></div>`
  );
}
