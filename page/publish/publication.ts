/** A publication is a job: it outlives its dialog, and leaves its outcome under the bell. */
import { useState } from 'react';
import type { TextKey } from '#locales/translate';
import type { ExportInput } from '#page/export/contract';
import { openLinkAction } from '#page/hub/jobs/actions';
import { runJob } from '#page/hub/jobs/run-job';
import { reasonOf } from '#page/ui/text/network-failure';
import { currentTranslation } from '#page/ui/text/translation';

/** The saved guide, and those that it embeds. */
export type PublishSource = Pick<ExportInput, 'guide' | 'allGuides'>;

/** Also the group of its texts in the catalogues. */
export type Target = 'wordpress' | 'sharepoint' | 'ftp' | 'confluence' | 'youtube';

/** What a publish dialog shows. */
export type PublishState =
  | { readonly status: 'idle' }
  | { readonly status: 'fetching' | 'publishing' | 'error'; readonly message: string }
  | ({ readonly status: 'success' } & Publication);

export interface Publication {
  /** Null if what was published has none. */
  readonly url: string | null;
  /** What did not arrive, in the user's language. */
  readonly shortfall?: string;
}

export const idle: PublishState = { status: 'idle' };

export type ReportProgress = (text: string) => void;

/** Resolves to undefined if it stopped to ask the user. */
export type PublishWork = (report: ReportProgress) => Promise<Publication | undefined>;

export function failureOf(
  target: Target,
  cause: unknown,
): PublishState & { readonly message: string } {
  const fallback = currentTranslation().t(`${target}.publish.errorGeneric`);
  return { status: 'error', message: reasonOf(cause) || fallback };
}

/** The state of a dialog's publication, and the function that starts one. */
export function usePublication(target: Target, title: string, initialState: PublishState = idle) {
  const [state, setState] = useState(initialState);

  async function publish(firstText: TextKey, work: PublishWork): Promise<void> {
    const report = (message: string) => setState({ status: 'publishing', message });
    report(currentTranslation().t(firstText));
    setState(await runPublication(target, title, () => work(report)));
  }
  return { state, publish, reset: () => setState(idle) };
}

async function runPublication(
  target: Target,
  title: string,
  work: () => ReturnType<PublishWork>,
): Promise<PublishState> {
  const { t } = currentTranslation();
  const jobTitle = `${t(`${target}.publish.title`)}: ${title}`;
  const outcome = await runJob({
    title: jobTitle,
    display: { kind: 'bell' },
    run(job) {
      job.commit();
      return work();
    },
    completed: (result) =>
      result && {
        title: jobTitle,
        message: result.shortfall ?? t(`${target}.publish.successMessage`),
        action: result.url ? openLinkAction(result.url) : undefined,
      },
    failed: (cause) => ({ title: jobTitle, message: failureOf(target, cause).message }),
  });
  if (outcome.status === 'failed') return failureOf(target, outcome.cause);
  return outcome.status === 'completed' && outcome.result
    ? { status: 'success', ...outcome.result }
    : idle;
}
