/*
 * Writes documents over Firestore's REST interface instead of through a client. `writeAsOwner`
 * takes the project, port and token from the cloud's folder, has `encodeFields` turn plain values
 * into typed ones, and commits the result in batches.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

type Fields = Readonly<Record<string, string | number | Date>>;

const WRITES_PER_COMMIT = 500;

/** Stores documents, by path, with the rights of the embedded cloud's owner, whom no access rule stops. */
export async function writeAsOwner(
  cloudFolder: string,
  documents: readonly (readonly [path: string, Fields])[],
): Promise<void> {
  const owner = JSON.parse(readFileSync(join(cloudFolder, 'owner.json'), 'utf8'));
  const root = `projects/${owner.project}/databases/veldo/documents`;
  const writes = documents.map(([path, fields]) => ({
    update: { name: `${root}/${path}`, fields: encodeFields(fields) },
  }));
  // Batches go one after another, and each is atomic only by itself. With 1200 documents the
  // commits hold 500, 500 and 200; if the second is refused, the first stays stored and the third
  // is never sent.
  for (let start = 0; start < writes.length; start += WRITES_PER_COMMIT) {
    const response = await fetch(`http://127.0.0.1:${owner.firestore}/v1/${root}:commit`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${owner.token}` },
      body: JSON.stringify({ writes: writes.slice(start, start + WRITES_PER_COMMIT) }),
    });
    if (!response.ok) throw new Error(`The cloud refused the write: ${await response.text()}`);
  }
}

function encodeFields(fields: Fields): object {
  return Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, encode(value)]));
}

/**
 * REST values carry their type as the key. Integers travel as strings because JSON numbers cannot
 * hold all 64 bits, so 5 becomes `{ integerValue: '5' }`; numbers must therefore be whole.
 */
function encode(value: Fields[string]): object {
  if (value instanceof Date) return { timestampValue: value.toISOString() };
  return typeof value === 'number' ? { integerValue: String(value) } : { stringValue: value };
}
