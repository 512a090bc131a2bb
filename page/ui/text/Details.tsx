import type { ReactNode } from 'react';
import { useTranslation } from './translation';

/** Stands between what a message says to everybody and the technical details, which are folded away. */
const separator = '\u2029';

export function withDetails(summary: string, details: string): string {
  return `${summary}${separator}${details}`;
}

/** Splits a message of `withDetails`. Any other has no details. */
export function splitDetails<Text extends string>(text: Text): readonly [Text, Text | undefined] {
  const [summary = '', details] = text.split(separator);
  return [summary as Text, details as Text | undefined];
}

export function Details({ children }: { readonly children: ReactNode }) {
  const { t } = useTranslation();
  return (
    <details className="mt-2 text-left text-xs">
      <summary className="link cursor-pointer">{t('loader.showDetails')}</summary>
      <pre className="mt-1 max-h-32 overflow-auto rounded-md bg-subtle p-3 wrap-anywhere whitespace-pre-wrap text-ink select-text">
        {children}
      </pre>
    </details>
  );
}
