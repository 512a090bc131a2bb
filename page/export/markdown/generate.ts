/** A guide as one Markdown file, with its pictures inside as data URLs. */
import type { HistoryEntry, StepType } from '#model/guide/guide';
import { youtubeWatchUrl } from '#model/guide/steps/youtube-link';
import { isOn, isStepOn } from '#model/guide/switches';
import { escapeMarkup, withoutInvalidXml } from '#model/markup';
import { dataUrlOf } from '#page/drawing/data-url';
import { youtubeHosts } from '#page/outside/configuration';
import type { ExportedDocument, ExportInput } from '../contract';
import { documentFileName } from '../file-names';
import { mapInTurns, textBlob } from '../in-turns';
import type { ExportLabels } from '../labels';
import {
  exportedHistory,
  indexTitle,
  isIndexEntry,
  outlineOf,
  type OutlineStep,
  shownSteps,
  visibleDescription,
} from '../outline';
import { prepareEach, prepareStepPicture } from '../pictures';
import { escapeAddress, escapeLabel, escapeText } from './escape';
import { htmlToMarkdown, prefixLines, wrap } from './html-to-markdown';

const PICTURE_OPTIONS = { maxWidth: 1920, quality: 0.85 };
/**
 * Stacked for nesting: the steps of a guide that a sub-step embeds begin with "> > ".
 */
const QUOTE = '> ';
/**
 * A type without a symbol gets no marker line in stepSection.
 */
const TYPE_SYMBOLS: Partial<Record<StepType, string>> = {
  warning: '⚠️',
  info: 'ℹ️',
  success: '✅',
  danger: '🛑',
  question: '❓',
};

/** Data URLs. */
type Pictures = ReadonlyMap<OutlineStep, string | undefined>;

/**
 * The outline is built once and its entry objects are used twice: as keys of the prepared pictures
 * and as the steps to write. Pictures are looked up by object identity, so a copied entry would
 * lose its picture.
 */
export async function generateMarkdown(input: ExportInput): Promise<ExportedDocument> {
  const { guide, logo, translations: labels } = input;
  // With ".", the steps inside an unnumbered embedding count ".1", ".2" and cannot be confused
  // with main steps 1 and 2.
  const outline = outlineOf(guide, input.allGuides, '.');
  // An embedding step is replaced by its inner steps here, which fits stepSection: it writes
  // pictures for those but none for the embedding step itself.
  const pictures = await prepareEach(shownSteps(outline), async (entry, signal) => {
    const prepared = await prepareStepPicture(entry, PICTURE_OPTIONS, signal);
    return prepared && dataUrlOf(prepared.picture);
  });
  const description = htmlToMarkdown(visibleDescription(guide));
  const steps = await mapInTurns(outline, (entry) => stepSection(entry, pictures));
  // Parts that are switched off or empty are empty strings and add nothing to the file.
  const pieces = [
    logo ? `<img src="${escapeMarkup(logo)}" alt="Logo" width="200" />\n\n` : '',
    `# ${escapeText(oneLine(guide.title))}\n\n`,
    description && `${description}\n\n`,
    isOn(guide, 'includeIndex') ? index(outline, labels) : '',
    ...steps.flat(),
    editHistory(exportedHistory(guide), labels),
  ];
  const blob = await textBlob(pieces, 'text/markdown');
  return { blob, fileName: documentFileName(guide.title, '.md') };
}

/**
 * Takes the top level of the outline only, so steps inside embedded guides are not listed.
 */
function index(outline: readonly OutlineStep[], labels: ExportLabels): string {
  const lines = outline.filter(isIndexEntry).map((entry) => {
    // The anchor holds the plain name and the link its percent-encoded form. Encoding leaves
    // parentheses alone, and one could end the address, so they get a backslash: "step-a b(1)"
    // becomes "#step-a%20b\(1\)".
    const target = escapeAddress(`#${encodeURIComponent(anchorName(entry))}`);
    return `${entry.numbering}. [${escapeLabel(oneLine(indexTitle(entry)))}](${target})\n`;
  });
  return `## ${labels.index}\n\n${lines.join('')}\n---\n\n`;
}

async function stepSection(entry: OutlineStep, pictures: Pictures): Promise<string[]> {
  const { step, embedded } = entry;
  const isSubStep = isStepOn(step, 'isSubStep');
  const quote = isSubStep ? QUOTE : '';
  const separator = `\n${quote}---\n\n`;
  // Only the rule remains of a missing guide. The index can still list the step, whose link then
  // has no anchor.
  if (entry.isMissing) return [separator];

  const anchor = `${quote}<a name="${escapeMarkup(anchorName(entry))}"></a>\n`;
  const title = heading(isSubStep ? '###' : '##', entry, embedded?.guide.title ?? step.title);
  // Expands one level: an inner step that embeds a guide itself is written with its own title and
  // description. Inner steps get no anchor, as the index never links to them. The quote is put
  // before the heading here, while content adds it to its own lines.
  if (embedded) {
    const innerQuote = quote + QUOTE;
    const innerSteps = await mapInTurns(
      embedded.steps,
      (inner) =>
        innerQuote +
        heading('####', inner, inner.step.title) +
        content(inner, innerQuote, pictures),
    );
    return [anchor, title, ...innerSteps, separator];
  }
  const symbol = TYPE_SYMBOLS[step.stepType ?? 'normal'];
  // No blank line follows the symbol, so a paragraph at the start of the description continues
  // this quote and stands beside its symbol.
  const marker = symbol ? `${quote}${QUOTE}${symbol} \n` : '';
  return [anchor, title, marker, content(entry, quote, pictures), separator];
}

/**
 * Number "2.1" and title "Save" give "### 2.1. **Save**" for a sub-step. Without a number the
 * title stands alone.
 */
function heading(hashes: string, { numbering }: OutlineStep, title: string): string {
  const number = numbering && `${numbering}. `;
  return `${hashes} ${number}${wrap(escapeText(oneLine(title)), '**', '**')}\n\n`;
}

function content(entry: OutlineStep, quote: string, pictures: Pictures): string {
  const { description, title, youtubeVideoId } = entry.step;
  const text = `${prefixLines(htmlToMarkdown(description), quote)}\n\n`;
  const url = pictures.get(entry);
  if (!url) return text;
  const label = escapeLabel(oneLine(title));
  if (!youtubeVideoId)
    return `${text}${quote}![Captura de pantalla para el paso: ${label}](${url})\n\n`;
  // The picture becomes the text of a link, so a click on it opens the video.
  const watchPage = escapeAddress(youtubeWatchUrl(youtubeVideoId, youtubeHosts()));
  return `${text}${quote}[![Video para el paso: ${label}](${url})](${watchPage})\n\n`;
}

function editHistory(history: readonly HistoryEntry[], labels: ExportLabels): string {
  if (history.length === 0) return '';
  const lines = history.map(({ version, action, user, timestamp }) => {
    const verb = action === 'created' ? labels.createdBy : labels.modifiedBy;
    const author = wrap(escapeText(oneLine(user)), '**', '**');
    const date = new Date(timestamp).toLocaleString();
    return `*   **${labels.version} ${version}:** ${verb} ${author} el ${date}\n`;
  });
  return `## ${labels.editHistory}\n\n${lines.join('')}\n`;
}

/**
 * Index and anchors both take the name from here; built separately, they could drift apart and
 * break the links.
 */
function anchorName({ step }: OutlineStep): string {
  return `step-${oneLine(withoutInvalidXml(step.id))}`;
}

/**
 * A line break would end a heading or a list entry early. A run of them becomes one blank.
 */
function oneLine(text: string): string {
  return text.replaceAll(/[\r\n]+/g, ' ');
}
