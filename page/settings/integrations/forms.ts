/** The integrations that are set up with a form. */
import type { TextKey } from '#locales/translate';
import {
  type IntegrationKey,
  type IntegrationSettings,
  secretMember,
} from '#model/account/integrations';
import type { Glyph } from '#page/ui/glyphs';
import type { FormValues } from './view-state';

/**
 * What a definition says about a field. A password cannot be declared here, as form() finds it by
 * its name.
 */
interface FieldTexts {
  readonly label: TextKey;
  readonly placeholder?: TextKey;
  /**
   * Makes valueOf parse the text. Without it the field is stored as text.
   */
  readonly type?: 'number';
  /**
   * Lets the form be complete while this is empty. The field is still stored, as an empty string.
   */
  readonly isOptional?: boolean;
}

export interface FormField extends Omit<FieldTexts, 'type'> {
  /**
   * The member of the stored record, and also the key of the typed text in the form values.
   */
  readonly name: string;
  /** A password is stored sealed. */
  readonly type?: 'password' | 'number';
}

/** "wordpress" for `wordpressSettings`. */
export type IntegrationId = IntegrationKey extends `${infer Id}Settings` ? Id : never;

export interface IntegrationForm<Key extends IntegrationKey = IntegrationKey> {
  readonly key: Key;
  /** The first word of its texts in the catalogues. */
  readonly id: IntegrationId;
  /**
   * Not translated. It is put into the deploy question and the error log.
   */
  readonly name: string;
  readonly icon: Glyph;
  /**
   * In the order of the screen.
   */
  readonly fields: readonly FormField[];
  readonly tutorialSteps: readonly TextKey[];
}

/**
 * The key and the field names are left to form(). As a record over the members of the settings,
 * the fields are checked by the compiler: a forgotten or misspelled one does not build.
 */
interface FormDefinition<Key extends IntegrationKey> extends Omit<
  IntegrationForm,
  'key' | 'fields'
> {
  /** One for each member of the stored record, from top to bottom. */
  readonly fields: Readonly<Record<keyof IntegrationSettings[Key], FieldTexts>>;
}

/**
 * Turns the record of fields into a list, in the order in which they are written, so moving a line
 * in a definition moves the input on the screen. The port of FTP becomes its label with the name
 * "port" and the type "number".
 */
function form<Key extends IntegrationKey>(
  key: Key,
  { fields, ...definition }: FormDefinition<Key>,
): IntegrationForm<Key> {
  // The type comes after the spread texts and so overrides theirs: the secret member is a password
  // whatever its definition says.
  return {
    ...definition,
    key,
    fields: Object.entries<FieldTexts>(fields).map(([name, texts]) => ({
      ...texts,
      name,
      type: name === secretMember[key] ? 'password' : texts.type,
    })),
  };
}

/**
 * The mapped type demands an entry for each integration and ties it to the form of the same key.
 */
export const integrationForms: { readonly [Key in IntegrationKey]: IntegrationForm<Key> } = {
  confluenceSettings: form('confluenceSettings', {
    id: 'confluence',
    name: 'Confluence',
    icon: 'description',
    fields: {
      url: { label: 'settings.confluenceUrl', placeholder: 'settings.confluenceUrlPlaceholder' },
      email: { label: 'settings.confluenceEmail' },
      apiToken: { label: 'settings.confluenceApiToken' },
    },
    tutorialSteps: ([1, 2, 3, 4] as const).map(
      (number) => `settings.confluenceStep${number}` as const,
    ),
  }),

  wordpressSettings: form('wordpressSettings', {
    id: 'wordpress',
    name: 'WordPress',
    icon: 'article',
    fields: {
      url: { label: 'settings.wordpressUrl', placeholder: 'settings.wordpressUrlPlaceholder' },
      username: {
        label: 'settings.wordpressUsername',
        placeholder: 'settings.wordpressUsernamePlaceholder',
      },
      appPassword: { label: 'settings.wordpressAppPassword' },
    },
    tutorialSteps: ([1, 2, 3, 4] as const).map(
      (number) => `settings.wordpressStep${number}` as const,
    ),
  }),

  sharepointSettings: form('sharepointSettings', {
    id: 'sharepoint',
    name: 'SharePoint',
    icon: 'business_center',
    fields: {
      siteUrl: {
        label: 'settings.sharepointSiteUrl',
        placeholder: 'settings.sharepointSiteUrlPlaceholder',
      },
      tenantId: {
        label: 'settings.sharepointTenantId',
        placeholder: 'settings.sharepointTenantIdPlaceholder',
      },
      clientId: { label: 'settings.sharepointClientId' },
    },
    tutorialSteps: ([1, 2, 3, 4, 5, 6] as const).map(
      (number) => `settings.sharepointStep${number}` as const,
    ),
  }),

  ftpSettings: form('ftpSettings', {
    id: 'ftp',
    name: 'FTP',
    icon: 'dns',
    fields: {
      host: { label: 'settings.ftpHost' },
      port: { label: 'settings.ftpPort', type: 'number' },
      username: { label: 'settings.ftpUsername' },
      pass: { label: 'settings.ftpPassword' },
      remotePath: {
        label: 'settings.ftpRemotePath',
        placeholder: 'settings.ftpRemotePathPlaceholder',
      },
      publicUrl: {
        label: 'ftp.publish.publicUrl',
        placeholder: 'settings.ftpPublicUrlPlaceholder',
        isOptional: true,
      },
    },
    tutorialSteps: ([1, 2, 3, 4] as const).map((number) => `settings.ftpStep${number}` as const),
  }),
};

/**
 * The text of a field as it is stored. For a number, "2121" gives 2121, "21abc" gives 21, and an
 * empty text gives NaN. A field nobody has filled counts as empty text.
 */
function valueOf({ name, type }: FormField, values: FormValues): string | number {
  const text = values[name] ?? '';
  return type === 'number' ? Number.parseInt(text, 10) : text;
}

/** Values are not trimmed or checked otherwise. */
export function isComplete({ fields }: IntegrationForm, values: FormValues): boolean {
  // Relies on the empty results being falsy: an empty string, NaN and also 0. A port of "0" thus
  // keeps the form incomplete, while "21" passes.
  return fields.every((field) => field.isOptional || Boolean(valueOf(field, values)));
}

/** The record to store, with its password still in plain text. */
export function recordOf(
  { fields }: IntegrationForm,
  values: FormValues,
): IntegrationSettings[IntegrationKey] {
  // Includes the optional fields, so the record has a member for each field of the form.
  const record: object = Object.fromEntries(
    fields.map((field) => [field.name, valueOf(field, values)]),
  );
  // The compiler cannot follow names through fromEntries. The cast rests on FormDefinition, which
  // makes the fields match the members of the record.
  return record as IntegrationSettings[IntegrationKey];
}
