/*
 * Draws the console's frame and decides what fills it. The session's user decides whether anything
 * is shown; the frame then creates one store and hands it down through context, and body, banner
 * and forms share it. The store's view picks a form, a report or the tabbed list, and entering the
 * list starts loading its data. A success message in the store floats above whichever view is open
 * until its timer clears it.
 */
import { useEffect, useId, useState } from 'react';
import type { UserDocument } from '#model/account/user';
import { useSession } from '#page/session/session';
import { IconButton } from '#page/ui/controls/Button';
import { Tabs } from '#page/ui/controls/Tabs';
import { Icon } from '#page/ui/Icon';
import { Notice } from '#page/ui/notices';
import { Modal } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { AdminUsers } from './accounts/AdminUsers';
import { EditAdmin } from './accounts/EditAdmin';
import { abandonLoad, fetchData, loadCategories } from './load';
import { UsageReport } from './reports/UsageReport';
import { ConsoleContext, createConsoleStore, showList, useConsole, useConsoleStore } from './store';
import { type ConsoleTabKey, tabsOf } from './tabs';
import { CreateUser } from './users/CreateUser';
import { EditUser } from './users/EditUser';
import { ErrorLine } from './views';

interface Props {
  /** A tab that the role does not have gives the role's first. */
  readonly initialTab?: ConsoleTabKey;
  onClose(): void;
}

const SUCCESS_DURATION_MS = 3000;

/** The administration console: a dialog for an administrator, the whole window for the super administrator. */
export function UserManagementModal(props: Props) {
  const user = useSession((session) => session.userDocument);
  if (!user || user.role === 'user') return null;
  // The key remounts the frame when the role changes, since the store is built for one user and
  // would otherwise carry the old role's tabs and view along.
  return <Frame key={user.role} user={user} {...props} />;
}

function Frame({ user, initialTab, onClose }: Props & { readonly user: UserDocument }) {
  const { t } = useTranslation();
  const titleId = useId();
  // The initializer runs once per mount, so a new user document with the same role rerenders the
  // frame but keeps the store, with its filters and open view.
  const [store] = useState(() => createConsoleStore(user));
  const fillsWindow = user.role === 'superadmin';
  const size = fillsWindow ? 'h-full max-w-none rounded-none border-0' : 'h-[80vh] max-w-[56rem]';

  // Runs once per store, unlike the list data, which Body loads again on the way back from a form.
  // The void matters: React would take a returned promise for a cleanup function.
  useEffect(() => void loadCategories(store), [store]);

  return (
    <Modal
      aria-labelledby={titleId}
      scrimClassName={fillsWindow ? 'grid-cols-1 grid-rows-1 overflow-hidden p-0' : ''}
      className={`relative flex flex-col overflow-hidden p-0 ${size}`}
      onClose={onClose}
    >
      <header className="flex h-16 flex-none items-center gap-3 border-b px-6">
        <Icon name="groups" className="text-muted" />
        <h1 id={titleId} className="flex-1 text-xl font-semibold">
          {t('userManagement.title')}
        </h1>
        <IconButton small icon="close" title={t('common.close')} onClick={() => onClose()} />
      </header>
      <ConsoleContext value={store}>
        <div className="flex min-h-0 flex-auto flex-col gap-4 overflow-y-auto p-6 pt-4">
          <Body initialTab={initialTab} />
        </div>
        <SuccessBanner />
      </ConsoleContext>
    </Modal>
  );
}

function Body({ initialTab }: Pick<Props, 'initialTab'>) {
  const { t } = useTranslation();
  const store = useConsoleStore();
  const view = useConsole((state) => state.view);
  const tabs = tabsOf(useConsole((state) => state.currentUser.role));
  const [activeTab, setActiveTab] = useState(initialTab);
  // Looked up at each render instead of corrected in state, so activeTab may be undefined or hold
  // a key that the role lacks.
  const current = tabs.find(({ key }) => key === activeTab) ?? tabs[0];

  // Keyed on the view object: leaving the list abandons its load, and coming back starts a fresh
  // one that picks up what a form has changed.
  useEffect(() => {
    if (view.name !== 'list') return undefined;
    void fetchData(store);
    return () => abandonLoad(store);
  }, [store, view]);

  // These returns must stay below the hooks, which have to run in the same order at each render.
  // As Body itself stays mounted behind a form, activeTab survives and the same tab is there on
  // return.
  if (view.name === 'create') return <CreateUser />;
  if (view.name === 'editUser') return <EditUser user={view.account} />;
  if (view.name === 'editAdmin') return <EditAdmin admin={view.account} />;
  if (view.name === 'viewAdminUsers') return <AdminUsers admin={view.account} />;
  if (view.name === 'usageReport')
    return <UsageReport admin={view.account} onClose={() => showList(store)} />;
  if (!current) return null;
  return (
    <>
      {/* The button that led back from a form or a report is gone. */}
      <Tabs
        takesFocus
        tabs={tabs.map((tab) => ({ key: tab.key, label: tab.label(t) }))}
        current={current.key}
        onChange={(key) => setActiveTab(key)}
      />
      <ErrorLine />
      <current.Component />
    </>
  );
}

function SuccessBanner() {
  const store = useConsoleStore();
  const message = useConsole((state) => state.successMessage);
  // Depends on the message object, not its text, so a second message with the same words gets its
  // full three seconds. The cleanup stops the older timer from hiding the newer message early.
  useEffect(() => {
    if (!message) return undefined;
    const hide = () => store.setState({ successMessage: undefined });
    const timer = setTimeout(hide, SUCCESS_DURATION_MS);
    return () => clearTimeout(timer);
  }, [store, message]);

  if (!message) return null;
  return (
    <div className="pointer-events-none absolute top-12 left-1/2 z-30 w-max max-w-[80%] -translate-x-1/2 rounded-lg bg-surface shadow-lg">
      <Notice tone="success">{message.text}</Notice>
    </div>
  );
}
