/*
 * Draws the knowledge base rights for both the create and the edit form. It holds no draft: the
 * values come in through `rights`, and each change goes out as a partial object that the form
 * merges. The category list depends on the switches, as it shows only while the user may not
 * create categories.
 */
import { useId } from 'react';
import type { UserRights } from '#model/admin/accounts';
import { mainCategories } from '#model/knowledge/categories';
import { Checkbox, ToggleSwitch } from '#page/ui/controls/choices';
import { useConsole } from '../store';

/**
 * `onChange` receives just the fields that changed, so the caller must merge them and not replace
 * its rights.
 */
interface Props {
  readonly rights: UserRights;
  onChange(change: Partial<UserRights>): void;
}

/**
 * Each `right` is both the field that is read and the one that is reported. The literal types from
 * `as const` let `rights[right]` be checked, so a further boolean right needs only an entry here.
 */
const switches = [
  {
    right: 'canManageKB',
    label: 'Dar privilegios de administración de KB y Asistente IA',
    description:
      "Permite al usuario acceder a las pestañas de configuración de 'Knowledge Base' y 'Asistente IA'.",
  },
  {
    right: 'canPublishToKB',
    label: 'Permitir publicar, actualizar y borrar guías en la KB',
    description:
      'Si se desactiva, el usuario no podrá realizar cambios en la Knowledge Base pública.',
  },
  {
    right: 'canCreateKBCategories',
    label: 'Permitir crear categorías',
    description:
      'Permite al usuario crear y editar categorías y subcategorías en la Knowledge Base.',
  },
] as const;

export function RightsFields({ rights, onChange }: Props) {
  // Prefixed to each right, this ties a label to its switch without clashing with other ids on the
  // page.
  const id = useId();
  return (
    <section className="card grid gap-3 p-4">
      <h3 className="font-semibold">Permisos de Knowledge Base</h3>
      {switches.map(({ right, label, description }) => (
        <div key={right} className="flex items-center gap-4">
          <div className="min-w-0 flex-1">
            <label htmlFor={id + right} className="text-sm font-semibold">
              {label}
            </label>
            <p className="text-xs text-muted">{description}</p>
          </div>
          <ToggleSwitch
            id={id + right}
            checked={rights[right]}
            onChange={(isOn) => onChange({ [right]: isOn })}
          />
        </div>
      ))}
      {!rights.canCreateKBCategories && <AllowedCategories rights={rights} onChange={onChange} />}
    </section>
  );
}

/**
 * Hiding this list does not clear the allowed categories: they stay in the rights, and are ticked
 * again when it returns.
 */
function AllowedCategories({ rights, onChange }: Props) {
  const categories = mainCategories(useConsole((state) => state.kbCategories));
  const allowed = rights.allowedKBCategories;

  function toggle(id: string, isTicked: boolean) {
    // Taking the id out first rules out duplicates. With ['a', 'b'], ticking 'b' gives ['a', 'b']
    // and unticking 'a' gives ['b']. Both cases build a new array, leaving the one in the form's
    // state untouched.
    const others = allowed.filter((other) => other !== id);
    onChange({ allowedKBCategories: isTicked ? [...others, id] : others });
  }
  return (
    <div className="rounded-md bg-subtle p-3">
      <p className="text-sm">Seleccionar categorías en las que el usuario puede publicar guías:</p>
      <div className="grid max-h-40 gap-2 overflow-y-auto p-1 wrap-anywhere">
        {categories.map(({ id, name }) => (
          <Checkbox key={id} checked={allowed.includes(id)} onChange={(is) => toggle(id, is)}>
            {name}
          </Checkbox>
        ))}
      </div>
    </div>
  );
}
