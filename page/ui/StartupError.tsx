import type { ReactNode } from 'react';

interface StartupErrorProps {
  readonly error: unknown;
  /** A way out, for a window without a title bar. */
  readonly children?: ReactNode;
}

/** Fills a window whose page cannot start. Its texts are not translated: there may be no language yet. */
export function StartupError({ error, children }: StartupErrorProps) {
  return (
    <main
      lang="en"
      className="grid min-h-screen content-center justify-items-center gap-2 p-4 text-center text-xs sm:gap-4 sm:p-8 sm:text-base"
    >
      <h1 className="text-lg font-semibold text-danger sm:text-2xl">
        Application Initialization Failed
      </h1>
      <p className="notice tone-danger max-w-full wrap-anywhere select-text">
        <span>
          <strong>Error:</strong> {reasonOf(error)}
        </span>
      </p>
      <p className="max-w-[600px] text-muted">
        This might be due to a network issue or an incorrect Firebase configuration. Please check
        your connection and the Firebase settings in the code.
      </p>
      {children}
    </main>
  );
}

function reasonOf(error: unknown): string {
  return error instanceof Error
    ? error.message
    : 'Failed to connect to backend services. Please check your internet connection and Firebase configuration.';
}
