/*
 * Hands the signed-in user's document to the single sign-on panel, and passes fetchData as the
 * callback for when settings were stored.
 */
import { useSession } from '#page/session/session';
import { fetchData } from '../load';
import { useConsoleStore } from '../store';
import { SSOConfigPanel } from './SSOConfigPanel';

export function SsoTab() {
  const store = useConsoleStore();
  const adminSettings = useSession(({ userDocument }) => userDocument);
  if (!adminSettings) return null;
  return (
    <SSOConfigPanel adminSettings={adminSettings} onSettingsUpdated={() => void fetchData(store)} />
  );
}
