import { useMemo, type ComponentProps } from 'react';
import { sanitizeHtml, type SafeHtml } from './sanitize';

interface HtmlProps extends Omit<ComponentProps<'div'>, 'children'> {
  readonly html: SafeHtml;
}

/** The one place where HTML is put into the page. */
export function Html({ html, ...rest }: HtmlProps) {
  // oxlint-disable-next-line react/no-danger -- its type says that it has been cleaned
  return <div {...rest} dangerouslySetInnerHTML={{ __html: html }} />;
}

/**
 * A formatted text of a guide, as it was written. None of it can lie over what stands around it, but for the ring
 * of a focused link.
 */
export function RichText({ text, className = '' }: { readonly text: string; className?: string }) {
  const html = useMemo(() => sanitizeHtml(text), [text]);
  const bounds = 'contain-paint [overflow-clip-margin:4px]';
  return <Html html={html} className={`rte-content wrap-anywhere ${bounds} ${className}`} />;
}
