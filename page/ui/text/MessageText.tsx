import { Fragment, useMemo, type ReactNode } from 'react';
import type { Message } from './message';

const emphasis = new Map([
  ['STRONG', 'strong'],
  ['B', 'b'],
  ['EM', 'em'],
  ['I', 'i'],
] as const);

/** Renders a Message, keeping emphasis tags and stripping all other markup. */
export function MessageText({ message }: { readonly message: Message }) {
  return useMemo(
    () => renderChildren(new DOMParser().parseFromString(message, 'text/html').body),
    [message],
  );
}

function renderChildren(parent: Node): ReactNode {
  return [...parent.childNodes].map((node, index) => {
    const Tag = emphasis.get(node.nodeName as 'B') ?? Fragment;
    return <Tag key={index}>{node.hasChildNodes() ? renderChildren(node) : node.textContent}</Tag>;
  });
}
