import { useEffect } from 'react';
import { desktop } from '#page/outside/desktop';
import { StartupError } from '#page/ui/StartupError';
import { TitleBar } from '../TitleBar';

/** Shown when the page cannot start. */
export function StartupFailure({ error }: { readonly error: unknown }) {
  // Nothing can be lost here, so the window closes without a question.
  useEffect(() => desktop.onWindowCloseRequest(() => desktop.forceWindowClose()), []);
  return (
    <>
      <TitleBar title="VELDO" />
      <StartupError error={error} />
    </>
  );
}
