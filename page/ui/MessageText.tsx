import { Fragment, useMemo, type ReactNode } from 'react';
import type { Message } from './message';

const emphasis = new Map([
  ['STRONG', 'strong'],
  ['B', 'b'],
  ['EM', 'em'],
  ['I', 'i'],
] as const);

/** Shows a Message: its emphasis as such, of any other markup only the text. */
export function MessageText({ message }: { readonly message: Message }) {
  return useMemo(
    () => partsOf(new DOMParser().parseFromString(message, 'text/html').body),
    [message],
  );
}

function partsOf(parent: Node): ReactNode {
  return [...parent.childNodes].map((node, place) => {
    const Tag = emphasis.get(node.nodeName as 'B') ?? Fragment;
    return <Tag key={place}>{node.hasChildNodes() ? partsOf(node) : node.textContent}</Tag>;
  });
}
