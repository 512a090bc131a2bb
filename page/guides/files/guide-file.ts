/*
 * Turns one guide into a downloadable JSON Blob, in the same shape as an older backup.
 */
import type { Guide } from '#model/guide/guide';
import { guideForFile } from './guide-json';
import { jsonPieces } from './json-writer';

/** Serializes a single guide for sharing, without its videos. */
export async function guideFile(guide: Guide): Promise<{ blob: Blob; fileName: string }> {
  const pieces: Blob[] = [];
  const content = { guides: [guideForFile(guide)], folders: [] };
  // Large pictures could exceed the maximum string length if the pieces were joined as text.
  for await (const piece of jsonPieces(content, 2)) pieces.push(new Blob([piece]));
  return {
    blob: new Blob(pieces, { type: 'application/json' }),
    fileName: `${guide.title.replaceAll(/[^a-z\d]/gi, '_')}.veld`,
  };
}
