/** What the tab remembers while the settings screen is open, even on another tab. */
import { create } from 'zustand';
import type { IntegrationKey } from '#model/account/integrations';

/** The text of a form's fields, by the name of the setting. */
export type FormValues = Readonly<Record<string, string>>;

interface Draft {
  /** The stored record that was edited, as JSON. The edits no longer apply once it has changed. */
  readonly base: string;
  readonly edits: FormValues;
}

interface ViewState extends Partial<Readonly<Record<IntegrationKey, Draft>>> {
  readonly openCard?: string;
}

export const useIntegrationsView = create<ViewState>(() => ({}));

export function toggleIntegration(card: string): void {
  useIntegrationsView.setState(({ openCard }) => ({
    openCard: card === openCard ? undefined : card,
  }));
}

export function setDraft(key: IntegrationKey, draft: Draft | undefined): void {
  useIntegrationsView.setState({ [key]: draft });
}

export function resetIntegrationsView(): void {
  useIntegrationsView.setState({}, true);
}
