/** A cover section, and a content section with index, steps and history. */
import {
  Document,
  type FileChild,
  InternalHyperlink,
  type ISectionOptions,
  NumberFormat,
  Packer,
  PageBreak,
  Paragraph,
  SectionType,
  TableOfContents,
} from 'docx';
import { DEFAULT_LAYOUT_SETTINGS } from '#model/account/layout';
import type { DocxContent, DocxStep } from '../content';
import { directionIn, paragraphDirection, textParagraph, textRuns } from './direction';
import { alignmentOf, gap, image } from './elements';
import { COVER_LOGO_FULL_WIDTH, PAGE, scaled, stepIndent } from './geometry';
import { contentFooter, contentHeader, coverHeader } from './header-footer';
import { Lists } from './lists';
import { descriptionParagraphs, type Writing } from './rich-text';
import { bookmarkOf, stepBlock } from './steps';
import { documentStyles } from './styles';

const STEP_GAP = 120;

/**
 * The order matters: building the sections registers the lists, and `definitions` is a snapshot.
 * Read before the sections exist, it would lack the numberings that their paragraphs refer to.
 */
export function writeDocx(content: DocxContent): Promise<Blob> {
  // A new `Lists` for each document, so that no numbering carries over from an earlier export.
  const writing = { ...content, lists: new Lists() };
  const sections = [coverSection(writing), contentSection(writing)];
  const document = new Document({
    title: content.title,
    creator: 'VELDO',
    lastModifiedBy: 'VELDO',
    styles: documentStyles(content),
    numbering: { config: writing.lists.definitions },
    sections,
  });
  return Packer.toBlob(document);
}

function coverSection(writing: Writing): ISectionOptions {
  const cover = writing.layout.coverPage;
  // An empty paragraph that serves as vertical space: 600 twips are 30 points, on top of its own
  // line.
  const space = (after: number) => new Paragraph({ spacing: { after } });
  const placement = { indent: 0, alignment: alignmentOf(cover.descriptionAlignment) };
  // `titlePage` makes Word use the `first` header, which applies to the first page of the section.
  // Page numbers start at 1 on the cover, and the content section sets no start, so after a cover
  // of one page it begins at 2.
  return {
    properties: {
      type: SectionType.NEXT_PAGE,
      titlePage: true,
      page: { ...PAGE, pageNumbers: { start: 1, formatType: NumberFormat.DECIMAL } },
    },
    headers: { first: coverHeader(writing) },
    children: [
      space(600),
      ...coverLogo(writing),
      space(400),
      textParagraph(
        writing.title,
        { heading: 'Title', alignment: alignmentOf(cover.titleAlignment) },
        writing,
      ),
      space(200),
      ...descriptionParagraphs(writing.description, placement, writing),
    ],
  };
}

function coverLogo({ logo, layout: { coverPage } }: DocxContent): Paragraph[] {
  if (!logo || coverPage.hideLogo) return [];
  // `||` makes a stored 0 fall back to the default as well.
  const percent = coverPage.logoMaxWidth || DEFAULT_LAYOUT_SETTINGS.coverPage.logoMaxWidth;
  // At 50 percent the logo becomes 239.5 units wide, with its height in proportion. A logo smaller
  // than that is enlarged.
  const width = (COVER_LOGO_FULL_WIDTH * percent) / 100;
  // An unset or unknown alignment means centred here, whereas the title and the description are
  // then left without one.
  const alignment = alignmentOf(coverPage.logoAlignment) ?? 'center';
  return [new Paragraph({ alignment, children: [image(logo, scaled(logo, width / logo.width))] })];
}

function contentSection(writing: Writing): ISectionOptions {
  // The gap after a step keeps its table apart from the next. The last step has one too, so the
  // section does not end with a table.
  const steps = writing.steps.flatMap((step, position) => [
    stepBlock(step, position, writing),
    gap(STEP_GAP),
  ]);
  return {
    properties: { page: PAGE },
    headers: { default: contentHeader(writing) },
    footers: { default: contentFooter(writing) },
    children: [...index(writing), ...steps, ...editHistory(writing)],
  };
}

/** A word processor adds the page numbers when it updates the field. Some never do, nor does a preview. */
function index(writing: Writing): FileChild[] {
  const { includeIndex, labels, steps } = writing;
  if (!includeIndex) return [];
  // The title style lies outside the range 2 to 3, so the index does not list its own heading. The
  // range matches the headings that `stepBlock` gives to steps and sub-steps. The entries passed
  // along are what a reader sees until the field is updated, and the page break lets the steps
  // begin on a new page.
  return [
    textParagraph(labels.index, { heading: 'Title', spacing: { after: 200 } }, writing),
    new TableOfContents(labels.index, {
      hyperlink: true,
      headingStyleRange: '2-3',
      contentChildren: steps.map((step, position) => indexEntry(step, position, writing)),
    }),
    new Paragraph({ children: [new PageBreak()] }),
  ];
}

function indexEntry(step: DocxStep, position: number, writing: Writing): Paragraph {
  // `position` must be the one that `stepBlock` got for this step, or the link would lead to
  // another title.
  const anchor = bookmarkOf(position);
  const direction = directionIn(step.title, writing);
  return new Paragraph({
    indent: { left: stepIndent(step.level) },
    ...paragraphDirection(direction),
    children: [new InternalHyperlink({ anchor, children: textRuns(step.title, {}, direction) })],
  });
}

/**
 * Without history lines neither the heading nor its page break is written. The heading has level
 * 1, which the index leaves out.
 */
function editHistory(content: DocxContent): Paragraph[] {
  const { historyLines, labels } = content;
  if (historyLines.length === 0) return [];
  return [
    textParagraph(labels.editHistory, { heading: 'Heading1', pageBreakBefore: true }, content),
    ...historyLines.map((text) => textParagraph(text, { style: 'ListParagraph' }, content)),
  ];
}
