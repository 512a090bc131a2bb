/*
 * Shows the profile dialog, with a menu beside one visible section. A single table supplies both
 * the menu entries and the forms, and the active id decides which form is visible. The sections
 * report nothing back to the dialog; each handles its own save.
 */
import { useState } from 'react';
import { Icon } from '#page/ui/Icon';
import { Dialog } from '#page/ui/overlays/Dialog';
import { useTranslation } from '#page/ui/text/translation';
import { EmailSection, NameSection, PasswordSection } from './sections';

/**
 * `as const` keeps the ids as literal types, from which the type of the active tab follows. A new
 * row also needs a menu text under `profile.nav.` and its id.
 */
const sections = [
  { id: 'name', icon: 'edit', Section: NameSection },
  { id: 'email', icon: 'email', Section: EmailSection },
  { id: 'password', icon: 'lock', Section: PasswordSection },
] as const;

/** Changes the user's name, e-mail address and password. */
export function ProfileModal({ onClose }: { readonly onClose: () => void }) {
  const { t } = useTranslation();
  const [activeTab, setActiveTab] = useState<(typeof sections)[number]['id']>('name');
  // Escape is not passed on to `onClose`, so that key alone does not make the owner close the
  // dialog.
  return (
    <Dialog
      icon={<Icon name="account_circle" className="text-muted" />}
      title={t('profile.title')}
      className="max-w-2xl"
      onClose={(by) => by !== 'escape' && onClose()}
    >
      <div className="grid min-h-[28rem] grid-cols-[11rem_1fr] gap-6">
        <nav className="grid content-start gap-1">
          {sections.map(({ id, icon }) => (
            <button
              key={id}
              type="button"
              className="menu-item"
              aria-current={id === activeTab || undefined}
              onClick={() => setActiveTab(id)}
            >
              <Icon name={icon} />
              {t(`profile.nav.${id}`)}
            </button>
          ))}
        </nav>
        {/* Hidden sections stay mounted: each keeps its fields, and the outcome of a running save. */}
        {sections.map(({ id, Section }) => (
          <div key={id} hidden={id !== activeTab} className="min-w-0">
            <Section />
          </div>
        ))}
      </div>
    </Dialog>
  );
}
