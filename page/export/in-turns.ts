const PIECES_PER_TURN = 20;

/** Like `map`, but lets the page draw between items: parsing a long guide in one go would block it. */
export async function mapInTurns<Item, Result>(
  items: readonly Item[],
  convert: (item: Item) => Result,
): Promise<Awaited<Result>[]> {
  const results: Awaited<Result>[] = [];
  for (const item of items) results.push(await scheduler.postTask(() => convert(item)));
  return results;
}

/** Encodes text as UTF-8, a piece at a time: with its pictures a document has tens of megabytes. */
export async function textBlob(pieces: readonly string[], type: string): Promise<Blob> {
  const batches = Array.from({ length: Math.ceil(pieces.length / PIECES_PER_TURN) }, (_, index) =>
    pieces.slice(index * PIECES_PER_TURN, (index + 1) * PIECES_PER_TURN),
  );
  const blobs = await mapInTurns(batches, (batch) => new Blob(batch));
  return new Blob(blobs, { type: `${type};charset=utf-8` });
}
