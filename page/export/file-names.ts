/** A title as the name of a document, without the characters that Windows forbids. */
export function documentFileName<Ending extends string>(
  title: string,
  ending: Ending,
): `${string}${Ending}` {
  const name = title.replaceAll(/[\\/:*?"<>|]/g, '').replaceAll(/\s+/g, '_');
  return `${name}${ending}`;
}

/**
 * A title as the name of a web page, in which only letters of other scripts are not ASCII. Were they replaced too,
 * titles of equal length would share a name, and one export would overwrite another.
 */
export function pageFileName<Ending extends string>(
  title: string,
  ending: Ending,
): `${string}${Ending}` {
  const name = title.replaceAll(/(?![a-zA-Z\d])(\p{Script=Latin}|[^\p{L}\p{M}])/gu, '_');
  return `${name}${ending}`;
}

/** A title as part of an address, in ASCII. */
export function addressName(title: string): string {
  return title.replaceAll(/[^a-z\d]/gi, '_');
}
