/*
 * Shows how much of the query quota is used and offers three ways to reach the assistant: a direct
 * link, a script to embed and a popup. The codes are worked out on each render from the portal,
 * the form and the user's colour, so an edit in the customization panel shows here at once.
 */
import type { ReactNode } from 'react';
import { DEFAULT_PRIMARY_COLOR } from '#model/account/user';
import type { AssistantForm } from '#model/assistant/configuration';
import {
  assistantLink,
  assistantPopupCode,
  assistantScriptCode,
} from '#model/assistant/embed-codes';
import type { Portal } from '#model/knowledge/portal-links';
import { usePortal } from '#page/knowledge/portal';
import { desktop } from '#page/outside/desktop';
import { useSession } from '#page/session/session';
import { Button } from '#page/ui/controls/Button';
import { CopyButton } from '#page/ui/controls/CopyButton';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { UsageGauge } from './UsageGauge';

/**
 * Shared by the copy buttons of both code fields and of the popup.
 */
const COPY_GROUP = 'assistant-codes';

/** The quota, and the codes that embed the assistant. They follow the form, saved or not. */
export function IntegrationPanel({ form }: { readonly form: AssistantForm }) {
  const { t } = useTranslation();
  // Without a portal there is no address to build codes from, so a notice takes their place and
  // `Codes` can count on having one.
  const portal = usePortal();
  // The gauge is drawn for administrators and super administrators. Other roles, or a user
  // document that is not there, get the codes without it.
  const user = useSession((session) => session.userDocument);
  return (
    <div className="grid max-w-3xl grid-cols-1 gap-6">
      {(user?.role === 'admin' || user?.role === 'superadmin') && (
        <UsageGauge used={user.aiAssistantQueriesUsed} limit={user.aiAssistantQueryLimit} />
      )}
      <section className="card grid grid-cols-1 gap-4 p-6">
        <header className="grid gap-1">
          <h3 className="text-lg font-semibold">{t('settings.aiAssistant.data.title')}</h3>
          <p className="text-sm text-muted">{t('settings.kb.data.aiAssistantDescription')}</p>
        </header>
        {portal ? (
          <Codes portal={portal} form={form} />
        ) : (
          <Notice tone="info">{t('kb.noPortal')}</Notice>
        )}
      </section>
    </div>
  );
}

function Codes({ portal, form }: { readonly portal: Portal; readonly form: AssistantForm }) {
  const { t } = useTranslation();
  // `||` and not `??`, so that an empty colour also falls back to the default.
  const color = useSession(
    ({ userSettings }) => userSettings.primaryColor || DEFAULT_PRIMARY_COLOR,
  );
  // Passed on as it is, even when unset; the customization panel's fallback to light is for
  // display only.
  const theme = form.assistantTheme;
  const link = assistantLink(portal, theme);
  // An empty button text falls back to the menu's name for the assistant, in the current language.
  // With "Help" in the form, the popup code gets "Help".
  const text = form.buttonText || t('settings.menu.aiAssistant');
  return (
    <>
      <CodeField label={t('settings.kb.data.directUrl')} code={link}>
        <Button icon="open_in_new" onClick={() => desktop.openExternal(link)}>
          Ir
        </Button>
      </CodeField>
      <CodeField
        label={t('settings.kb.data.embedCode')}
        code={assistantScriptCode(portal, theme)}
      />
      <div className="flex items-center gap-4">
        <div className="field min-w-0 flex-1">
          {t('settings.kb.data.popup')}
          <small>{t('settings.kb.data.popupDescription')}</small>
        </div>
        <CopyButton
          group={COPY_GROUP}
          text={assistantPopupCode(portal, theme, { text, color })}
          label={t('aiAssistant.settings.copyCode')}
        />
      </div>
    </>
  );
}

interface CodeFieldProps {
  readonly label: string;
  readonly code: string;
  /** A further button. */
  readonly children?: ReactNode;
}

/**
 * The input is read-only and its handler does nothing; it serves to show and select the code. Long
 * codes are cut off by the field, but the copy button takes the full text.
 */
function CodeField({ label, code, children }: CodeFieldProps) {
  return (
    <div className="flex items-end gap-2">
      <Field label={label} className="min-w-0 flex-1">
        <TextInput readOnly value={code} onChange={() => undefined} />
      </Field>
      {children}
      <CopyButton group={COPY_GROUP} text={code} />
    </div>
  );
}
