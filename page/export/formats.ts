/** Every export format and publish target. The dispatcher and the editor's menus read this table. */
import type { Translate } from '#locales/translate';
import type { UserDocument } from '#model/account/user';
import type { Guide } from '#model/guide/guide';
import { canPublishToKB } from '#model/knowledge/rights';
import { openDialog } from '#page/hub/dialogs';
import type { ExportCardFormat } from '#page/hub/jobs/state';
import type { Glyph } from '#page/ui/glyphs';
import type { ExportedDocument, ExportedFile, ExportInput, ExportOptions } from './contract';
import { openKnowledgeBaseDialog } from './knowledge-base';
import {
  openConfluenceDialog,
  openFtpDialog,
  openSharePointDialog,
  openWordPressDialog,
  openYouTubeDialog,
} from './publish-targets';
import { hasRecordings, openRecordedVideoDialog } from './recorded-video';

interface MenuEntry {
  /** "documents" go to the default export folder. The last two make up the publish menu. */
  readonly section: 'documents' | 'multimedia' | 'guideFile' | 'knowledgeBase' | 'publish';
  readonly icon: Glyph;
  label(t: Translate): string;
  readonly badge?: string;
  /** Hides the menu entry. A pinned format still reaches the dispatcher. */
  isShown?(guide: Guide): boolean;
  /** In the publish menu: hides the entry from a user. */
  isOffered?(user: UserDocument): boolean;
  /** In the publish menu: the entry's tooltip. */
  tooltip?(t: Translate): string;
  /** The menu entry calls this instead of exporting, to ask for further options. The pinned button does not. */
  configure?(startExport: (options: ExportOptions) => void): void;
}

/** Writes a file in a job, from a translated copy if another language was chosen. */
interface OtherFileFormat extends MenuEntry {
  readonly section: Exclude<MenuEntry['section'], 'documents'>;
  readonly key: ExportCardFormat;
  /** Import the generator in here, so that it is loaded on first use. */
  generate(input: ExportInput): Promise<ExportedFile>;
  /** The file has what the guide hides. Once it is saved, the user is told so. */
  readonly showsHidden?: boolean;
}

/** Its file's ending must be one of `documentEndings`, or the desktop process would not know the default folder. */
interface DocumentFormat extends Omit<OtherFileFormat, 'section'> {
  readonly section: 'documents';
  generate(input: ExportInput): Promise<ExportedDocument>;
}

export type FileFormat = DocumentFormat | OtherFileFormat;

/** Hands the guide to a dialog, translated if another language was chosen. */
export interface TranslatedDialogFormat extends MenuEntry {
  readonly key: ExportCardFormat;
  readonly isTranslated: true;
  open(input: ExportInput): void | Promise<void>;
}

/** Hands the saved guide to a dialog, or says why it cannot. */
interface DialogFormat extends MenuEntry {
  readonly key: string;
  open(input: ExportInput): void | Promise<void>;
}

export type ExportFormat = FileFormat | TranslatedDialogFormat | DialogFormat;

/** In the order of the menus. */
export const exportFormats: readonly ExportFormat[] = [
  {
    key: 'pdf',
    section: 'documents',
    icon: 'picture_as_pdf',
    label: () => 'PDF',
    generate: async (input) => (await import('./pdf/generate')).generatePdf(input),
  },
  {
    key: 'docx',
    section: 'documents',
    icon: 'description',
    label: () => 'Word',
    generate: async (input) => (await import('./docx/generate')).generateDocx(input),
  },
  {
    key: 'pptx',
    section: 'documents',
    icon: 'slideshow',
    label: () => 'PowerPoint',
    generate: async (input) => (await import('./pptx/generate')).generatePptx(input),
  },
  {
    key: 'html',
    section: 'documents',
    icon: 'code',
    label: () => 'HTML',
    generate: async (input) => (await import('./html/generate')).generateHtml(input),
  },
  {
    key: 'markdown',
    section: 'documents',
    icon: 'article',
    label: () => 'Markdown',
    generate: async (input) => (await import('./markdown/generate')).generateMarkdown(input),
  },
  {
    key: 'video',
    section: 'multimedia',
    icon: 'movie',
    label: (t) => t('export.video'),
    badge: 'AI Voice',
    isTranslated: true,
    open: (input) => openDialog('videoExport', { input }),
  },
  {
    key: 'videoOriginal',
    section: 'multimedia',
    icon: 'videocam',
    label: (t) => t('export.videoOriginal'),
    isShown: hasRecordings,
    open: openRecordedVideoDialog,
  },
  {
    key: 'gif',
    section: 'multimedia',
    icon: 'gif',
    label: () => 'GIF',
    isTranslated: true,
    open: (input) => openDialog('gifExport', { input }),
  },
  {
    key: 'tutorial',
    section: 'multimedia',
    icon: 'play_lesson',
    label: () => 'Tutorial',
    badge: 'New',
    configure: (startExport) =>
      openDialog('tutorialConfig', {
        onExport: (tutorialConfig) => startExport({ tutorialConfig }),
      }),
    generate: async (input) => (await import('./tutorial/generate')).generateTutorial(input),
  },
  {
    key: 'veld',
    section: 'guideFile',
    icon: 'file_download',
    label: () => 'VELD',
    showsHidden: true,
    generate: async ({ guide }) => (await import('#page/guides/files/guide-file')).guideFile(guide),
  },
  {
    key: 'kb',
    section: 'knowledgeBase',
    icon: 'menu_book',
    label: () => 'Knowledge Base',
    isOffered: canPublishToKB,
    open: openKnowledgeBaseDialog,
  },
  {
    key: 'confluence',
    section: 'publish',
    icon: 'description',
    label: () => 'Confluence',
    open: openConfluenceDialog,
  },
  {
    key: 'wordpress',
    section: 'publish',
    icon: 'article',
    label: () => 'WordPress',
    open: openWordPressDialog,
  },
  {
    key: 'sharepoint',
    section: 'publish',
    icon: 'business_center',
    label: () => 'SharePoint',
    open: openSharePointDialog,
  },
  {
    key: 'ftp',
    section: 'publish',
    icon: 'dns',
    label: () => 'FTP',
    open: openFtpDialog,
  },
  {
    key: 'youtube',
    section: 'publish',
    icon: 'smart_display',
    label: () => 'YouTube',
    tooltip: (t) => t('youtube.publish.action'),
    open: openYouTubeDialog,
  },
];

/** Keys are case-sensitive. A stored key may name no format. */
export function findExportFormat(key: string): ExportFormat | undefined {
  return exportFormats.find((format) => format.key === key);
}
