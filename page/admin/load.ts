/*
 * Fills the admin console's store from the cloud in stages, so that the first lists show before
 * the slower figures arrive. Each load takes a number from the store, and its later writes pass
 * through a check that this number is still the current one. Super administrators also get the
 * other administrators and a map of figures per account, fetched a few accounts at a time. The
 * categories load apart from this and take no number.
 */
import pLimit from 'p-limit';
import type { Account } from '#model/admin/accounts';
import type { AdminStats } from '#model/admin/admin-table';
import { getSettings } from '#page/outside/cloud/accounts/user-documents';
import {
  countUsersCreatedBy,
  getAllAdminsAndSuperAdmins,
  getUsersCreatedBy,
} from '#page/outside/cloud/administration';
import { getKBCategories } from '#page/outside/cloud/knowledge/categories';
import { getAdminStats, getKbGuideCountForAdmin } from '#page/outside/cloud/logs/log-queries';
import { currentTranslation } from '#page/ui/text/translation';
import type { ConsoleState, ConsoleStore } from './store';

const MAX_PARALLEL_QUERIES = 20;
const QUERIES_PER_ACCOUNT = 3;
/** Shared by all loads, so that overlapping ones stay within the limit together. */
const limit = pLimit(Math.floor(MAX_PARALLEL_QUERIES / QUERIES_PER_ACCOUNT));

/** Loads the console's lists. Of overlapping loads, only the latest writes its results. */
export async function fetchData(store: ConsoleStore): Promise<void> {
  const { id, role } = store.getState().currentUser;
  const loadId = store.getState().loadId + 1;
  const isLatest = () => store.getState().loadId === loadId;
  function update(change: Partial<ConsoleState>) {
    if (isLatest()) store.setState(change);
  }

  // No await lies between reading the number and storing it, so two loads can't take the same one.
  // Storing it also makes older loads outdated.
  store.setState({ loadId, isLoading: true, error: undefined });
  try {
    const [users, own] = await Promise.all([getUsersCreatedBy(id), getSettings(id)]);
    update({ managedUsers: own ? [own, ...users] : users });
    // The finally block still runs after this return and clears isLoading.
    if (role !== 'superadmin') return;

    const admins = (await getAllAdminsAndSuperAdmins()).filter((admin) => admin.id !== id);
    update({ admins });
    const adminStats = new Map<string, AdminStats>();
    await limit.map(admins, async (admin) => {
      // An account waiting for its turn checks again when the turn comes, so an outdated load runs
      // through its queue without sending more queries.
      if (isLatest()) adminStats.set(admin.id, await loadStats(admin));
    });
    update({ adminStats });
  } catch (error) {
    console.error('Error fetching data:', error);
    update({ error: currentTranslation().t('common.errorLoadingData') });
  } finally {
    update({ isLoading: false });
  }
}

/** Keeps a running load from sending its remaining queries. */
export function abandonLoad(store: ConsoleStore): void {
  store.setState(({ loadId }) => ({ loadId: loadId + 1 }));
}

async function loadStats({ id, aiAssistantQueriesUsed }: Account): Promise<AdminStats> {
  const [userCount, { guideCount }, kbGuideCount] = await Promise.all([
    countUsersCreatedBy(id),
    getAdminStats(id),
    getKbGuideCountForAdmin(id),
  ]);
  return { userCount, guideCount, kbGuideCount, aiQueries: aiAssistantQueriesUsed ?? 0 };
}

/** After a failure the forms offer no categories, and keep those that a user already has. */
export async function loadCategories(store: ConsoleStore): Promise<void> {
  try {
    store.setState({ kbCategories: await getKBCategories(store.getState().currentUser.id) });
  } catch (error) {
    console.error('Error fetching KB categories:', error);
  }
}
