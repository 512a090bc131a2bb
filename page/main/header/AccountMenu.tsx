/*
 * Draws the avatar button and the account menu behind it. Name, email and role come from the
 * session, and the update badge from the updates store, so the menu follows both while it is open.
 * The entries are built by `accountEntries` as groups; `Entries` drops the groups with nothing to
 * show, and `Rows` renders the rest, calling itself for nested menus.
 */
import { Fragment } from 'react';
import { useUpdates } from '#page/hub/updates';
import { useSession } from '#page/session/session';
import { Menu, MenuItem, SubMenu } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { accountEntries, type AccountEntry } from './account-entries';
import { AppearanceControls } from './AppearanceControls';

/**
 * Stands in for a missing name in the menu, but on the avatar only if the email is missing as
 * well.
 */
const unnamedUser = 'Usuario';
const roleNames = { superadmin: 'Superadmin', admin: 'Admin', user: 'User' };

/** The avatar and its menu: who is signed in, how the program looks, and the way out. */
export function AccountMenu() {
  const name = useSession((session) => session.userSettings.name);
  const email = useSession((session) => session.user?.email);
  const hasUpdate = useUpdates((updates) => updates.updateInfo !== undefined);
  // `||` rather than `??`, so that an empty name also falls through to the email. With neither,
  // the title is "Usuario" and the avatar shows "U".
  const title = name || email || unnamedUser;
  // Destructuring splits by code point, so an emoji stays whole.
  const [initial = ''] = title;
  return (
    <Menu
      end
      className="w-72"
      button={(props) => (
        <button
          {...props}
          id="account-menu-button"
          type="button"
          title={title}
          aria-label={title}
          className="relative ml-1 grid size-9 flex-none place-items-center rounded-full bg-primary-soft font-semibold text-primary"
        >
          {initial.toUpperCase()}
          {hasUpdate && (
            <i className="badge absolute -top-0.5 -right-0.5 size-3 min-w-0 border-2 border-surface p-0" />
          )}
        </button>
      )}
    >
      <Identity name={name} email={email ?? ''} />
      <hr />
      <AppearanceControls />
      <Entries />
    </Menu>
  );
}

function Identity({ name, email }: { readonly name: string; readonly email: string }) {
  // Settings without a role count as an ordinary user, which also keeps the tag in its plain
  // colours.
  const role = useSession((session) => session.userSettings.role) ?? 'user';
  return (
    <div className="px-3 py-2">
      <p className="truncate font-semibold" title={name}>
        {name || unnamedUser}
      </p>
      <p className="truncate text-sm text-muted" title={email}>
        {email}
      </p>
      <span className={`tag mt-2 ${role === 'user' ? '' : 'bg-primary-soft text-primary'}`}>
        {roleNames[role]}
      </span>
    </div>
  );
}

function Entries() {
  const { t } = useTranslation();
  const user = useSession((session) => session.userSettings);
  const updates = useUpdates();
  // A group without a visible entry would leave its separator line behind, so it is removed as a
  // whole.
  const groups = accountEntries({ t, user, updates }).filter((group) => group.some(isShown));
  return groups.map((group) => (
    <Fragment key={group[0]?.label}>
      <hr />
      <Rows entries={group} />
    </Fragment>
  ));
}

/** No `**:` here: its selector would be matched against every element of the program, along all its ancestors. */
const HIGHLIGHT =
  'animate-bg-pulse-green rounded-sm text-success [&_.material-icons-outlined]:text-success';

/**
 * An entry that has `entries` becomes a submenu, to any depth, and hidden entries are filtered out
 * at each level. A submenu is judged by its own `isShown`, not by what it contains. The highlight
 * applies only to entries that run something.
 */
function Rows({ entries }: { readonly entries: readonly AccountEntry[] }) {
  return entries.filter(isShown).map((entry) =>
    'entries' in entry ? (
      <SubMenu key={entry.label} icon={entry.icon} label={entry.label}>
        <Rows entries={entry.entries} />
      </SubMenu>
    ) : (
      <div key={entry.label} role="none" className={entry.isHighlighted ? HIGHLIGHT : ''}>
        <MenuItem icon={entry.icon} onSelect={() => entry.run()}>
          {entry.label}
        </MenuItem>
      </div>
    ),
  );
}

/**
 * Entries are visible unless they say otherwise, so `isShown` is needed only for conditional ones.
 */
function isShown(entry: AccountEntry): boolean {
  return entry.isShown ?? true;
}
