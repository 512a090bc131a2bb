/** The entries of the account menu, below its controls. A feature adds its row here. */
import type { Translate } from '#locales/translate';
import type { EffectiveSettings } from '#model/account/effective-settings';
import { canManageKB, canPublishToKB } from '#model/knowledge/rights';
import type { ConsoleTabKey } from '#page/admin/tabs';
import { openDialog } from '#page/hub/dialogs';
import type { Updates } from '#page/hub/updates';
import { handleOpenKBPortal } from '#page/knowledge/open-portal';
import { pageConfiguration } from '#page/outside/configuration';
import { desktop } from '#page/outside/desktop';
import { handleStartTutorial } from '#page/tutorial/flow';
import type { Glyph } from '#page/ui/glyphs';
import { handleLogout } from '../account/sign-out';

/** What the entries depend on. */
export interface AccountContext {
  readonly t: Translate;
  readonly user: EffectiveSettings;
  readonly updates: Updates;
}

/** A row either runs something, after the menu has closed, or opens a submenu. */
export type AccountEntry = {
  readonly label: string;
  readonly icon?: Glyph;
  /** Default: true. */
  readonly isShown?: boolean;
  /** Draws the row in green, on a pulsing background. */
  readonly isHighlighted?: boolean;
} & ({ run(): void } | { readonly entries: readonly AccountEntry[] });

/** The groups from top to bottom. Those with a visible row are set apart by separators. */
export function accountEntries({ t, user, updates }: AccountContext): AccountEntry[][] {
  const account: AccountEntry[] = [
    {
      label: t('app.header.profileTooltip'),
      icon: 'account_circle',
      run: () => openDialog('profile', {}),
    },
    {
      label: t('userManagement.title'),
      icon: 'manage_accounts',
      isShown: user.role === 'admin' || user.role === 'superadmin',
      entries: [
        { label: t('userManagement.tabs.users'), run: () => openConsole('users') },
        // The console of the super administrator has no such tabs.
        { label: 'SSO / SAML', isShown: user.role === 'admin', run: () => openConsole('sso') },
        {
          label: t('userManagement.tabs.billing'),
          isShown: user.role === 'admin',
          run: () => openConsole('billing'),
        },
      ],
    },
  ];

  const resources: AccountEntry[] = [
    {
      label: t('kb.openPortalTooltip'),
      icon: 'menu_book',
      isShown: canManageKB(user) || canPublishToKB(user),
      run: () => void handleOpenKBPortal(),
    },
    { label: t('manual.title'), icon: 'help_outline', ...link(pageConfiguration().helpUrl) },
    { label: t('app.header.whatsNew'), icon: 'auto_awesome', ...link(updates.releaseNotesUrl) },
    {
      label: t('tutorial.start'),
      icon: 'play_lesson',
      run: () => void handleStartTutorial({ forceRestart: true }),
    },
  ];

  const closing: AccountEntry[] = [
    {
      label: t('app.updateAvailable'),
      icon: 'download',
      isHighlighted: true,
      ...link(updates.updateInfo?.downloadUrl),
    },
    {
      label: withoutBrackets(t('app.header.logoutTooltip')),
      icon: 'logout',
      run: () => void handleLogout(),
    },
  ];

  return [account, resources, closing];
}

function openConsole(initialTab: ConsoleTabKey): void {
  openDialog('userManagement', { initialTab });
}

/** Opens a web page in the browser. Without a URL the row is not shown. */
function link(url = '') {
  return { isShown: url !== '', run: () => desktop.openExternal(url) };
}

/** A tooltip may carry a hint in square brackets, which a label does not show. */
function withoutBrackets(text: string): string {
  return text.replaceAll(/\[.*?\]/g, '').trim();
}
