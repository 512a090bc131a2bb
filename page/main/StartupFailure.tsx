import { useEffect } from 'react';
import { desktop } from '#page/outside/desktop';
import { TitleBar } from './TitleBar';

/** Shown when the page cannot start. Its texts are not translated: there may be no language yet. */
export function StartupFailure({ error }: { readonly error: unknown }) {
  // Nothing can be lost here, so the window closes without a question.
  useEffect(() => desktop.onWindowCloseRequest(() => desktop.forceWindowClose()), []);
  return (
    <>
      <TitleBar title="VELDO" />
      <main
        lang="en"
        className="grid min-h-screen content-center justify-items-center gap-4 p-8 text-center"
      >
        <h1 className="text-2xl font-semibold text-danger">Application Initialization Failed</h1>
        <p className="notice tone-danger max-w-full wrap-anywhere select-text">
          <span>
            <strong>Error:</strong> {reasonOf(error)}
          </span>
        </p>
        <p className="max-w-[600px] text-muted">
          This might be due to a network issue or an incorrect Firebase configuration. Please check
          your connection and the Firebase settings in the code.
        </p>
      </main>
    </>
  );
}

function reasonOf(error: unknown): string {
  return error instanceof Error
    ? error.message
    : 'Failed to connect to backend services. Please check your internet connection and Firebase configuration.';
}
