import { useEffect, useRef, useState } from 'react';
import { reasonOf } from '#page/ui/text/network-failure';
import { currentTranslation } from '#page/ui/text/translation';

interface RequestState<Answer> {
  readonly isLoading?: boolean;
  readonly answer?: Answer;
  readonly error?: string;
}

/** One request at a time for a panel. A new request, or unmounting, aborts the one before. */
export function useAiRequest<Answer>() {
  const [state, setState] = useState<RequestState<Answer>>({});
  const controller = useRef<AbortController>(undefined);
  useEffect(() => () => controller.current?.abort(), []);

  async function send(request: (signal: AbortSignal) => Promise<Answer>): Promise<void> {
    controller.current?.abort();
    controller.current = new AbortController();
    const { signal } = controller.current;
    setState({ isLoading: true });
    try {
      const answer = await request(signal);
      if (!signal.aborted) setState({ answer });
    } catch (cause) {
      if (signal.aborted) return;
      setState({ error: reasonOf(cause) || currentTranslation().t('app.error.unknown') });
    }
  }
  return { ...state, send, reset: () => setState({}) };
}
