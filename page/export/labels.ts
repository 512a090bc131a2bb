/** The fixed words of exported documents. They follow the document's language, not the UI's. */
import type { HistoryEntry } from '#model/guide/guide';

/**
 * No word is optional, so a new locale compiles only once it has them all. The words are joined
 * with blanks by their users: with the Spanish ones, slotText turns page 2 of 5 into "Página 2 de
 * 5".
 */
export interface ExportLabels {
  readonly page: string;
  /** Between the page number and the page count. */
  readonly of: string;
  readonly index: string;
  readonly editHistory: string;
  readonly version: string;
  /**
   * Has to read well in two places: historyLine puts a colon and the user after it, while the
   * Markdown history puts the bold name directly behind it.
   */
  readonly createdBy: string;
  readonly modifiedBy: string;
}

/**
 * One object serves the three Spanish regions and is also the default below, so a changed word
 * shows up in documents of unlisted languages too.
 */
const spanish: ExportLabels = {
  page: 'Página',
  of: 'de',
  index: 'Índice',
  editHistory: 'Historial de Ediciones',
  version: 'Versión',
  createdBy: 'creado por',
  modifiedBy: 'modificado por',
};

const english: ExportLabels = {
  page: 'Page',
  of: 'of',
  index: 'Index',
  editHistory: 'Edit History',
  version: 'Version',
  createdBy: 'created by',
  modifiedBy: 'modified by',
};

const portuguese: ExportLabels = {
  page: 'Página',
  of: 'de',
  index: 'Índice',
  editHistory: 'Histórico de Edições',
  version: 'Versão',
  createdBy: 'criado por',
  modifiedBy: 'modificado por',
};

/**
 * What a code such as "nl-NL" gets, since neither it nor another "nl-" locale is in the table.
 */
const DEFAULT_EXPORT_TRANSLATIONS = spanish;

/** The first locale of a language is the fallback for its other regions. */
export const EXPORT_TRANSLATIONS_BY_LANGUAGE: Readonly<Record<string, ExportLabels>> = {
  'es-ES': spanish,
  'es-MX': spanish,
  'es-AR': spanish,
  'ca-ES': {
    page: 'Pàgina',
    of: 'de',
    index: 'Índex',
    editHistory: "Historial d'Edicions",
    version: 'Versió',
    createdBy: 'creat per',
    modifiedBy: 'modificat per',
  },
  'eu-ES': {
    page: 'Orrialdea',
    of: '/',
    index: 'Aurkibidea',
    editHistory: 'Edizio-historia',
    version: 'Bertsioa',
    createdBy: 'sortua',
    modifiedBy: 'aldatua',
  },
  'gl-ES': {
    page: 'Páxina',
    of: 'de',
    index: 'Índice',
    editHistory: 'Historial de Edicións',
    version: 'Versión',
    createdBy: 'creado por',
    modifiedBy: 'modificado por',
  },
  'en-US': english,
  'en-GB': english,
  'fr-FR': {
    page: 'Page',
    of: 'de',
    index: 'Index',
    editHistory: 'Historique des modifications',
    version: 'Version',
    createdBy: 'créé par',
    modifiedBy: 'modifié par',
  },
  'de-DE': {
    page: 'Seite',
    of: 'von',
    index: 'Inhaltsverzeichnis',
    editHistory: 'Bearbeitungsverlauf',
    version: 'Version',
    createdBy: 'erstellt von',
    modifiedBy: 'geändert von',
  },
  'it-IT': {
    page: 'Pagina',
    of: 'di',
    index: 'Indice',
    editHistory: 'Cronologia modifiche',
    version: 'Versione',
    createdBy: 'creato da',
    modifiedBy: 'modificato da',
  },
  'pt-BR': portuguese,
  'pt-PT': portuguese,
  'ja-JP': {
    page: 'ページ',
    of: '/',
    index: '目次',
    editHistory: '編集履歴',
    version: 'バージョン',
    createdBy: '作成者',
    modifiedBy: '更新者',
  },
  'zh-CN': {
    page: '页',
    of: '/',
    index: '目录',
    editHistory: '编辑历史',
    version: '版本',
    createdBy: '创建者',
    modifiedBy: '修改者',
  },
  'ko-KR': {
    page: '페이지',
    of: '/',
    index: '목차',
    editHistory: '편집 이력',
    version: '버전',
    createdBy: '작성자',
    modifiedBy: '수정자',
  },
  'ru-RU': {
    page: 'Страница',
    of: 'из',
    index: 'Содержание',
    editHistory: 'История изменений',
    version: 'Версия',
    createdBy: 'создано',
    modifiedBy: 'изменено',
  },
  'ar-SA': {
    page: 'صفحة',
    of: 'من',
    index: 'الفهرس',
    editHistory: 'سجل التعديلات',
    version: 'الإصدار',
    createdBy: 'أنشأه',
    modifiedBy: 'عدّله',
  },
  'sl-SI': {
    page: 'Stran',
    of: 'od',
    index: 'Kazalo',
    editHistory: 'Zgodovina urejanja',
    version: 'Različica',
    createdBy: 'ustvaril',
    modifiedBy: 'spremenil',
  },
};

/** The labels of a locale, else of another region of its language, else the Spanish ones. */
export function getExportTranslations(languageCode: string): ExportLabels {
  // Entries come in the order in which the table is written, which is what makes the first locale
  // of a language its fallback. Moving lines there can change the result.
  const entries = Object.entries(EXPORT_TRANSLATIONS_BY_LANGUAGE);
  // "es-CO" gives "es". A code without a hyphen is its own language, so "fr" still finds "fr-FR"
  // below; an empty code finds nothing and ends at the default.
  const [language] = languageCode.split('-');
  // The whole table is searched for the exact code before any region is tried; in a single pass,
  // an earlier region of the language could win over the exact one. The hyphen in the prefix keeps
  // a code from matching a longer language code that merely begins with the same letters. Both
  // comparisons are case-sensitive.
  const match =
    entries.find(([locale]) => locale === languageCode) ??
    entries.find(([locale]) => locale.startsWith(`${language}-`));
  return match?.[1] ?? DEFAULT_EXPORT_TRANSLATIONS;
}

/** A line of the edit history. The date has the computer's format, and "el" stands before it in every language. */
export function historyLine(entry: HistoryEntry, labels: ExportLabels): string {
  // Whatever is not "created" counts as a modification.
  const action = entry.action === 'created' ? labels.createdBy : labels.modifiedBy;
  const date = new Date(entry.timestamp).toLocaleString();
  // Version 3, created by Ana, gives "Version 3, created by: Ana el " and the date in English.
  // Nothing is escaped or stripped here; prepareFrame does that to the finished line.
  return `${labels.version} ${entry.version}, ${action}: ${entry.user} el ${date}`;
}
