/*
 * Edits one administrator's limits and company data. The form is a local copy made from the
 * account, and typing changes nothing else until it is submitted. Submitting passes both the
 * original account and the form to the save action, which needs the two to work out the changes.
 */
import { useState } from 'react';
import {
  type Account,
  type AdminForm,
  adminFormOf,
  MAX_STORAGE_LIMIT_MB,
} from '#model/admin/accounts';
import { Button } from '#page/ui/controls/Button';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { useConsoleStore } from '../store';
import { FormView } from '../views';
import { handleSaveAdmin } from './actions';

const wholeNumber = { type: 'number', min: 0, step: 1 };

/**
 * The const assertion keeps the names and translation keys as literal types, which is what lets
 * them index the form and go to the translator.
 */
const companyFields = [
  ['company', 'userManagement.companyName'],
  ['name', 'userManagement.contactName'],
  ['phoneNumber', 'userManagement.phoneNumber'],
] as const;

export function EditAdmin({ admin }: { readonly admin: Account }) {
  const { t } = useTranslation();
  const store = useConsoleStore();
  // Read once at mount, so a later account object in the props does not overwrite what has been
  // typed.
  const [form, setForm] = useState(() => adminFormOf(admin));
  // Folding the section away removes the inputs only; their values stay in the form and are
  // submitted with it.
  const [showCompanyData, setShowCompanyData] = useState(false);
  // Fields are held as text. A cleared query limit is put back as '0', whereas a cleared storage
  // limit stays an empty string until the form is converted.
  const change = (fields: Partial<AdminForm>) => setForm({ ...form, ...fields });
  return (
    <FormView
      title={`${t('userManagement.editAdminTitle')}: ${admin.email ?? ''}`}
      submitLabel={t('common.save')}
      onSubmit={() => void handleSaveAdmin(store, admin, form)}
    >
      <Field label={t('userManagement.aiAssistantQueryLimitLabel')}>
        <TextInput
          {...wholeNumber}
          value={form.queryLimit}
          onChange={(text) => change({ queryLimit: text || '0' })}
        />
      </Field>
      <Field label={`${t('userManagement.kbStorageLimit')} (MB)`}>
        <TextInput
          {...wholeNumber}
          max={MAX_STORAGE_LIMIT_MB}
          value={form.storageLimitMb}
          onChange={(storageLimitMb) => change({ storageLimitMb })}
        />
      </Field>
      <Button
        className="justify-between"
        aria-expanded={showCompanyData}
        onClick={() => setShowCompanyData(!showCompanyData)}
      >
        {t('userManagement.companyData')}
        <Icon name={showCompanyData ? 'expand_less' : 'expand_more'} />
      </Button>
      {showCompanyData &&
        companyFields.map(([name, label]) => (
          <Field key={name} label={t(label)}>
            <TextInput value={form[name]} onChange={(text) => change({ [name]: text })} />
          </Field>
        ))}
    </FormView>
  );
}
