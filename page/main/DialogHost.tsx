import { type ComponentType, type ReactNode, Suspense, lazy, useEffect } from 'react';
import { closeDialogs } from '#page/hub/dialogs';
import { setError } from '#page/hub/messages';
import type { OpenDialog } from '#page/hub/state';
import { useHub } from '#page/hub/store';
import { ErrorBoundary } from '#page/ui/ErrorBoundary';
import { currentTranslation } from '#page/ui/text/translation';

interface DialogRow<Props> {
  readonly Component: ComponentType<Props>;
  /** It closes when the guide that it was opened for is closed. Every dialog closes at sign-out. */
  readonly needsGuide?: boolean;
}

/** The host adds `onClose` to the props that a dialog was opened with. */
interface Closable {
  onClose(): void;
}

export type DialogTable = Readonly<
  Record<string, { readonly Component: unknown; readonly needsGuide?: boolean }>
>;

export type PropsByName<Table> = {
  [Name in keyof Table]: Table[Name] extends DialogRow<infer Props>
    ? Omit<Props, 'onClose'>
    : never;
};

/** A row of the table of dialogs. The code of the dialog is loaded when it is first shown. */
export function dialog<Props extends Closable>(
  load: () => Promise<(props: Props) => ReactNode>,
  options: { readonly needsGuide?: boolean } = {},
): DialogRow<Props> {
  return { Component: lazy(async () => ({ default: await load() })), ...options };
}

/** Renders the open dialogs. One that fails to load or render closes with an error, and the others stay. */
export function DialogHost({ table }: { readonly table: DialogTable }) {
  const open = useHub((hub) => hub.dialogs);
  const guideId = useHub((hub) => hub.currentGuide?.id);
  return open.map((entry) => {
    // `openDialog` has checked the name and the props against the table.
    const { Component, needsGuide } = table[entry.name] as DialogRow<Closable>;
    if (needsGuide && entry.guideId !== guideId) return <Closing key={entry.id} entry={entry} />;
    return (
      <ErrorBoundary key={entry.id} fallback={(error) => <Closing entry={entry} error={error} />}>
        <Suspense>
          <Component {...entry.props} onClose={() => close(entry)} />
        </Suspense>
      </ErrorBoundary>
    );
  });
}

function Closing({ entry, error }: { readonly entry: OpenDialog; readonly error?: unknown }) {
  useEffect(() => {
    if (error) setError(currentTranslation().t('app.error.unknown'), error);
    close(entry);
  }, [entry, error]);
  return null;
}

function close(entry: OpenDialog): void {
  closeDialogs((other) => other === entry);
}
