/*
 * Offers a menu of templates, headed by a default entry that stands for no template and reports
 * null. The entries are the user's own and the shared templates of the session, merged by
 * templateList, while the parent holds the chosen id. TemplateName draws a template the same way
 * on the button and in the menu.
 */
import { useId } from 'react';
import type { ExportTemplate } from '#model/account/template';
import { useSession } from '#page/session/session';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { FALLBACK_COLOR, templateList } from './portal-form';

interface Props {
  readonly value: string | null;
  onChange(templateId: string | null): void;
}

/** Chooses the export template whose logo and colour the portal takes. */
export function TemplatePicker({ value, onChange }: Props) {
  const { t } = useTranslation();
  // Links the label to the button. The id is set after the menu's props are spread, so it wins
  // over one among them.
  const id = useId();
  const own = useSession((session) => session.templates);
  const shared = useSession((session) => session.sharedTemplates);
  const templates = templateList(own, shared);
  // An id whose template has gone finds nothing. The button and the menu then show the default,
  // but the value keeps the old id until the user picks an entry.
  const chosen = templates.find((template) => template.id === value);
  const defaultLabel = t('settings.kb.config.templateDefault');
  return (
    <div className="field">
      <label htmlFor={id}>{t('settings.kb.config.templateLabel')}</label>
      <Menu
        className="max-h-96 w-[anchor-size(width)]"
        button={(props) => (
          <button {...props} id={id} type="button" className="select flex items-center py-0">
            {chosen ? <TemplateName template={chosen} /> : defaultLabel}
          </button>
        )}
      >
        <MenuItem checked={!chosen} onSelect={() => onChange(null)}>
          {defaultLabel}
        </MenuItem>
        {templates.map((template) => (
          <MenuItem
            key={template.id}
            checked={template === chosen}
            onSelect={() => onChange(template.id)}
          >
            <span className="flex items-center gap-2">
              <TemplateName template={template} />
              {template.isShared && <span className="tag">{t('settings.templates.shared')}</span>}
            </span>
          </MenuItem>
        ))}
      </Menu>
    </div>
  );
}

/**
 * An empty box of the same size stands in for a missing logo, which keeps the names aligned.
 */
function TemplateName({ template }: { readonly template: ExportTemplate }) {
  const { logo, primaryColor, name } = template;
  return (
    <span className="flex min-w-0 items-center gap-2">
      {logo ? (
        <img src={logo} alt="" className="size-5 flex-none object-contain" />
      ) : (
        <span className="size-5 flex-none rounded-sm border" />
      )}
      <span
        className="size-4 flex-none rounded-full"
        style={{ backgroundColor: primaryColor || FALLBACK_COLOR }}
      />
      <span className="truncate">{name}</span>
    </span>
  );
}
