import { useEffect, useState } from 'react';

export type Loaded<Value> =
  | { readonly status: 'loading' | 'failed'; readonly value?: undefined }
  | { readonly status: 'loaded'; readonly value: Value };

/**
 * Runs `load` whenever it changes, so pass a stable function. The result always belongs to the latest one.
 * A failure is logged after `logText`.
 */
export function useLoaded<Value>(load: () => Promise<Value>, logText: string): Loaded<Value> {
  const [finished, setFinished] = useState<{ load: unknown; result: Loaded<Value> }>();
  useEffect(() => {
    let isLatest = true;
    function finish(result: Loaded<Value>) {
      if (isLatest) setFinished({ load, result });
    }
    load().then(
      (value) => finish({ status: 'loaded', value }),
      (error) => {
        console.error(logText, error);
        finish({ status: 'failed' });
      },
    );
    return () => {
      isLatest = false;
    };
  }, [load, logText]);
  return finished?.load === load ? finished.result : { status: 'loading' };
}
