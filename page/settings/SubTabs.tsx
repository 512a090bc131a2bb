import type { ReactNode } from 'react';
import { Tabs } from '#page/ui/controls/Tabs';
import { Spinner } from '#page/ui/Loader';
import { Notice } from '#page/ui/notices';

interface Props {
  readonly tabs: readonly {
    readonly key: string;
    readonly label: string;
    readonly content: ReactNode;
  }[];
  readonly current: string;
  onChange(key: string): void;
  readonly isLoading: boolean;
}

/** The panels stay mounted under the spinner and behind each other, and so keep texts, selection and focus. */
export function SubTabs({ tabs, current, onChange, isLoading }: Props) {
  return (
    <div className="relative isolate flex h-full flex-col px-8 pt-4" aria-busy={isLoading}>
      <Tabs tabs={tabs} current={current} onChange={onChange} />
      {tabs.map(({ key, label, content }) => (
        <div
          key={key}
          role="tabpanel"
          aria-label={label}
          hidden={key !== current}
          className="isolate -mx-8 min-h-0 flex-1 overflow-y-auto px-8 py-6 [scrollbar-gutter:stable]"
        >
          {content}
        </div>
      ))}
      {isLoading && (
        <div className="absolute inset-0 grid place-items-center bg-page">
          <Spinner />
        </div>
      )}
    </div>
  );
}

/** Replaces a tab whose data could not be loaded. */
export function TabFailure({ children }: { readonly children: ReactNode }) {
  return (
    <Notice tone="danger" className="m-8">
      {children}
    </Notice>
  );
}
