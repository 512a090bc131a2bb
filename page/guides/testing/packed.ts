/** Moves records with Blobs between Node and a page, where only plain values can cross. */

interface PackedBlob {
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly type: string;
  /** Present for a File. */
  readonly name: string | undefined;
}

export interface Packed {
  readonly json: string;
  readonly blobs: readonly PackedBlob[];
}

/** A Blob that occurs several times is packed once, and is one Blob again when unpacked. */
export async function pack(value: unknown): Promise<Packed> {
  const indexes = new Map<Blob, number>();
  const json = JSON.stringify(value, (_key, member: unknown) => {
    if (!(member instanceof Blob)) return member;
    if (!indexes.has(member)) indexes.set(member, indexes.size);
    return { packedBlob: indexes.get(member) };
  });
  return { json, blobs: await Promise.all([...indexes.keys()].map(packBlob)) };
}

async function packBlob(blob: Blob): Promise<PackedBlob> {
  const name = blob instanceof File ? blob.name : undefined;
  return { bytes: new Uint8Array(await blob.arrayBuffer()), type: blob.type, name };
}

export function unpack<T>(packed: Packed): T {
  const blobs = packed.blobs.map(({ bytes, type, name }) =>
    name === undefined ? new Blob([bytes], { type }) : new File([bytes], name, { type }),
  );
  return JSON.parse(packed.json, (_key, member: { packedBlob?: number } | null) =>
    member?.packedBlob === undefined ? member : blobs[member.packedBlob],
  );
}
