import { useMemo, type ComponentProps } from 'react';
import { copyAsStored } from './range-html';
import { sanitizeHtml, type SafeHtml } from './sanitize';

interface HtmlProps extends Omit<ComponentProps<'div'>, 'children'> {
  readonly html: SafeHtml;
}

/** The only component that injects raw HTML. */
export function Html({ html, ...rest }: HtmlProps) {
  // oxlint-disable-next-line react/no-danger -- SafeHtml is already sanitized
  return <div {...rest} dangerouslySetInnerHTML={{ __html: html }} />;
}

/** Renders a guide's rich text, clipped to its own box plus room for a link's focus ring. */
export function RichText({ text, className = '' }: { readonly text: string; className?: string }) {
  const html = useMemo(() => sanitizeHtml(text), [text]);
  const bounds = 'contain-paint [overflow-clip-margin:4px]';
  return (
    <Html
      html={html}
      dir="auto"
      className={`rte-content wrap-anywhere ${bounds} ${className}`}
      onCopy={copyAsStored}
    />
  );
}
