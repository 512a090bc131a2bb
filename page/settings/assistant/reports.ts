/*
 * Turns queries and word counts into CSV downloads, and supplies the texts for a query's time and
 * resolved state.
 */
import type { Translate } from '#locales/translate';
import type { WordCount } from '#model/assistant/words';
import type { KbQuery } from '#model/knowledge/records';
import { downloadCsv } from '#page/outside/download-csv';

/**
 * Stands for missing feedback; a missing response becomes an empty cell instead.
 */
export const NOT_AVAILABLE = 'N/A';

export function queryTime({ timestamp }: KbQuery): string {
  return new Date(timestamp).toLocaleString();
}

export function resolvedText({ resolved }: KbQuery, t: Translate): string {
  return t(resolved ? 'settings.kb.queries.table.yes' : 'settings.kb.queries.table.no');
}

/**
 * The cells of a row must keep the order of the header. The unquoted columns count from zero, so 2
 * and 3 are Feedback and Resuelta.
 */
export function exportQueries(queries: readonly KbQuery[], t: Translate): Promise<void> {
  return downloadCsv('consultas_asistente_ia_', {
    header: ['Consulta', 'Respuesta', 'Feedback', 'Resuelta', 'Fecha'],
    rows: queries.map((entry) => [
      entry.query,
      entry.response ?? '',
      entry.feedback ?? NOT_AVAILABLE,
      resolvedText(entry, t),
      queryTime(entry),
    ]),
    unquotedColumns: [2, 3],
  });
}

export function exportWords(words: readonly WordCount[]): Promise<void> {
  return downloadCsv('analisis_consultas_ia_', {
    header: ['Palabra', 'Frecuencia'],
    rows: words.map(({ word, count }) => [word, count]),
  });
}
