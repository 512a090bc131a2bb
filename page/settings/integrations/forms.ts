/** The integrations that are set up with a form. */
import type { TextKey } from '#locales/translate';
import type { IntegrationKey, IntegrationSettings } from '#model/account/integrations';
import type { Glyph } from '#page/ui/glyphs';
import type { FormValues } from './view-state';

export interface FormField {
  readonly name: string;
  readonly label: TextKey;
  readonly placeholder?: TextKey;
  /** A form has at most one password, which is stored sealed. */
  readonly type?: 'password' | 'number';
  readonly isOptional?: boolean;
}

export interface IntegrationForm {
  readonly key: IntegrationKey;
  /** The first word of its texts in the catalogues. */
  readonly id: 'confluence' | 'wordpress' | 'sharepoint' | 'ftp';
  readonly name: string;
  readonly icon: Glyph;
  readonly fields: readonly FormField[];
  readonly tutorialSteps: readonly TextKey[];
}

export const confluenceForm: IntegrationForm = {
  key: 'confluenceSettings',
  id: 'confluence',
  name: 'Confluence',
  icon: 'description',
  fields: [
    {
      name: 'url',
      label: 'settings.confluenceUrl',
      placeholder: 'settings.confluenceUrlPlaceholder',
    },
    { name: 'email', label: 'settings.confluenceEmail' },
    { name: 'apiToken', label: 'settings.confluenceApiToken', type: 'password' },
  ],
  tutorialSteps: ([1, 2, 3, 4] as const).map(
    (number) => `settings.confluenceStep${number}` as const,
  ),
};

export const wordpressForm: IntegrationForm = {
  key: 'wordpressSettings',
  id: 'wordpress',
  name: 'WordPress',
  icon: 'article',
  fields: [
    {
      name: 'url',
      label: 'settings.wordpressUrl',
      placeholder: 'settings.wordpressUrlPlaceholder',
    },
    {
      name: 'username',
      label: 'settings.wordpressUsername',
      placeholder: 'settings.wordpressUsernamePlaceholder',
    },
    { name: 'appPassword', label: 'settings.wordpressAppPassword', type: 'password' },
  ],
  tutorialSteps: ([1, 2, 3, 4] as const).map(
    (number) => `settings.wordpressStep${number}` as const,
  ),
};

export const sharepointForm: IntegrationForm = {
  key: 'sharepointSettings',
  id: 'sharepoint',
  name: 'SharePoint',
  icon: 'business_center',
  fields: [
    {
      name: 'siteUrl',
      label: 'settings.sharepointSiteUrl',
      placeholder: 'settings.sharepointSiteUrlPlaceholder',
    },
    {
      name: 'tenantId',
      label: 'settings.sharepointTenantId',
      placeholder: 'settings.sharepointTenantIdPlaceholder',
    },
    { name: 'clientId', label: 'settings.sharepointClientId' },
  ],
  tutorialSteps: ([1, 2, 3, 4, 5, 6] as const).map(
    (number) => `settings.sharepointStep${number}` as const,
  ),
};

export const ftpForm: IntegrationForm = {
  key: 'ftpSettings',
  id: 'ftp',
  name: 'FTP',
  icon: 'dns',
  fields: [
    { name: 'host', label: 'settings.ftpHost' },
    { name: 'port', label: 'settings.ftpPort', type: 'number' },
    { name: 'username', label: 'settings.ftpUsername' },
    { name: 'pass', label: 'settings.ftpPassword', type: 'password' },
    {
      name: 'remotePath',
      label: 'settings.ftpRemotePath',
      placeholder: 'settings.ftpRemotePathPlaceholder',
    },
    {
      name: 'publicUrl',
      label: 'ftp.publish.publicUrl',
      placeholder: 'settings.ftpPublicUrlPlaceholder',
      isOptional: true,
    },
  ],
  tutorialSteps: ([1, 2, 3, 4] as const).map((number) => `settings.ftpStep${number}` as const),
};

function valueOf({ name, type }: FormField, values: FormValues): string | number {
  const text = values[name] ?? '';
  return type === 'number' ? Number.parseInt(text, 10) : text;
}

/** Values are not trimmed or checked otherwise. */
export function isComplete({ fields }: IntegrationForm, values: FormValues): boolean {
  return fields.every((field) => field.isOptional || Boolean(valueOf(field, values)));
}

/** The record to store, with its password still in plain text. */
export function recordOf(
  { fields }: IntegrationForm,
  values: FormValues,
): IntegrationSettings[IntegrationKey] {
  const record: object = Object.fromEntries(
    fields.map((field) => [field.name, valueOf(field, values)]),
  );
  return record as IntegrationSettings[IntegrationKey];
}
