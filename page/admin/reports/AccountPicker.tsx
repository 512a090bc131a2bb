/*
 * Lets the user narrow a report to one account or widen it to all of them. The button shows the
 * present choice and opens a popup with a search box above the entries. The parent owns the
 * selected id, while the search text is kept here, outside the popup, and so outlasts its closing.
 */
import { useId, useState } from 'react';
import type { Account } from '#model/admin/accounts';
import { matchesSearch } from '#model/admin/search';
import { Button } from '#page/ui/controls/Button';
import { Field, SearchInput } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Popup, usePopup } from '#page/ui/overlays/Popup';

interface Props {
  readonly accounts: readonly Account[];
  /** Undefined stands for all accounts. */
  readonly selectedId: string | undefined;
  onSelect(id: string | undefined): void;
}

const ALL_ACCOUNTS = 'Todas las cuentas';

export function AccountPicker({ accounts, selectedId, onSelect }: Props) {
  const buttonId = useId();
  const popup = usePopup();
  const [search, setSearch] = useState('');
  const selected = accounts.find(({ id }) => id === selectedId);
  // The operator || also skips an empty company or name. The last word appears when the id isn't
  // among the accounts, for instance while they are still loading.
  const selectedName = selected?.company || selected?.name || 'Seleccionado';
  const found = accounts.filter(({ company, name, email }) =>
    matchesSearch(search, company, name, email),
  );

  // Shared by the entry for all accounts, which passes undefined, and by those of single accounts.
  // The entry for all accounts is not filtered, so it stays in reach when a search finds nothing.
  function entryProps(id: string | undefined) {
    // For entries that aren't selected, aria-current becomes undefined rather than false, which
    // leaves the attribute out.
    return {
      className: 'menu-item block h-auto flex-none py-2',
      'aria-current': id === selectedId || undefined,
      onClick() {
        onSelect(id);
        popup.close();
      },
    };
  }
  return (
    <>
      <Field label="Cuenta:" id={buttonId}>
        <Button {...popup.button} id={buttonId} className="h-10 w-64 justify-between font-normal">
          <span className="truncate">{selectedId ? selectedName : ALL_ACCOUNTS}</span>
          <Icon name="expand_more" />
        </Button>
      </Field>
      {popup.open && (
        <Popup
          {...popup.panel}
          className="menu flex max-h-60 w-80 flex-col gap-2 overflow-hidden p-2"
        >
          <SearchInput
            data-autofocus
            placeholder="Buscar cuenta..."
            value={search}
            onChange={setSearch}
          />
          <div className="min-h-0 overflow-y-auto">
            <button type="button" {...entryProps(undefined)}>
              {ALL_ACCOUNTS}
            </button>
            {found.map(({ id, company, name, email }) => (
              <button key={id} type="button" {...entryProps(id)}>
                <span className="block truncate font-semibold">{company || name}</span>
                <span className="block truncate text-xs text-muted">{email}</span>
              </button>
            ))}
            {!found.length && <p className="p-3 text-sm text-muted">No se encontraron cuentas.</p>}
          </div>
        </Popup>
      )}
    </>
  );
}
