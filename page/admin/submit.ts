import { type ConsoleStore, showList, showSuccess } from './store';

interface Submission {
  save(): Promise<unknown>;
  readonly successText: string;
  /** Logs the failure, and returns the text for the error line. */
  onFailure(cause: unknown): string;
}

/** Saves the open form. Success returns to the list; after a failure the form stays as it was typed. */
export async function submitForm(store: ConsoleStore, submission: Submission): Promise<void> {
  const { view } = store.getState();
  store.setState({ isSubmitting: true, error: undefined });
  try {
    await submission.save();
    showSuccess(store, submission.successText);
    // Another form may have been opened in the meantime, and must not be discarded.
    const current = store.getState().view;
    if (current === view || current.name === 'list') showList(store);
  } catch (cause) {
    store.setState({ error: submission.onFailure(cause) });
  } finally {
    store.setState({ isSubmitting: false });
  }
}
