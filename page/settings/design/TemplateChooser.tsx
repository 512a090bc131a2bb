/*
 * Shows the open template on a menu button, lists the user's own and the shared templates in two
 * groups, and offers buttons to activate and to create. Choosing an item opens it for editing and
 * starts the saves that are waiting; making it the active one is a separate step. The lists and
 * the active id come from the session, while the open template comes from the parent and may hold
 * edits that the lists do not have yet.
 */
import { useId } from 'react';
import type { ExportTemplate } from '#model/account/template';
import { useSession } from '#page/session/session';
import { Button } from '#page/ui/controls/Button';
import { Menu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { chooseTemplate } from './designer';
import { activateTemplate, createTemplate, MAX_TEMPLATES } from './template-actions';

const MENU_HEADING = 'px-3 py-1 text-xs text-muted';

/** The list of templates, with the buttons that activate the current one and create another. */
export function TemplateChooser({ current }: { readonly current: ExportTemplate | undefined }) {
  const { t } = useTranslation();
  // The menu button is labelled by the caption and by itself, so its spoken name contains the
  // chosen template too.
  const id = useId();
  const templates = useSession((session) => session.templates);
  const sharedTemplates = useSession((session) => session.sharedTemplates);
  const activeId = useSession((session) => session.userSettings.activeTemplateId);
  const sharedIds = new Set(sharedTemplates.map((template) => template.id));
  // The two session lists may overlap. With a and b in the first and b and c in the shared one,
  // the menu shows a, then b and c, instead of b twice.
  const ownTemplates = templates.filter((template) => !sharedIds.has(template.id));
  // Counts the whole list, including templates that the menu shows under the shared heading.
  const isFull = templates.length >= MAX_TEMPLATES;

  const label = (template: ExportTemplate, isShared: boolean | undefined) => (
    <span className="flex min-w-0 items-center gap-2">
      <span className="truncate">{template.name}</span>
      {isShared && <span className="tag">{t('settings.templates.shared')}</span>}
      {template.id === activeId && (
        <span className="tag tone-success">{t('settings.templates.active')}</span>
      )}
    </span>
  );
  // Compared by id, because an edit replaces the working copy with a new object that is no longer
  // the one in the list. The shared group leaves out isShared, as its heading already says it.
  const item = (template: ExportTemplate, isShared?: boolean) => (
    <MenuItem
      key={template.id}
      checked={template.id === current?.id}
      onSelect={() => chooseTemplate(template.id)}
    >
      {label(template, isShared)}
    </MenuItem>
  );

  return (
    <div className="flex flex-wrap items-end justify-end gap-2">
      <div className="field min-w-0 flex-[1_1_14rem] grid-cols-1">
        <span id={`${id}-label`}>{t('settings.templates.listTitle')}</span>
        <Menu
          className="max-h-96 max-w-xl min-w-[anchor-size(width)]"
          button={(props) => (
            <button
              {...props}
              type="button"
              id={id}
              aria-labelledby={`${id}-label ${id}`}
              className="select flex items-center py-0"
            >
              {current ? (
                label(current, sharedIds.has(current.id))
              ) : (
                <span className="truncate text-muted">
                  {t('settings.templates.selectOrCreate')}
                </span>
              )}
            </button>
          )}
        >
          <p className={MENU_HEADING}>
            {t(
              ownTemplates.length
                ? 'settings.templates.myTemplates'
                : 'settings.templates.noTemplates',
            )}
          </p>
          {ownTemplates.map((template) => item(template, template.isShared))}
          {sharedTemplates.length > 0 && (
            <p className={MENU_HEADING}>{t('settings.templates.sharedTemplates')}</p>
          )}
          {sharedTemplates.map((template) => item(template))}
        </Menu>
      </div>
      <div className="flex gap-2">
        {current && current.id !== activeId && (
          <Button
            icon="check"
            title={t('settings.templates.activate')}
            onClick={() => void activateTemplate(current.id)}
          >
            {t('settings.templates.activate')}
          </Button>
        )}
        <Button
          id={tutorialTargets.createTemplate}
          kind="primary"
          icon="add"
          title={t(isFull ? 'settings.templates.maxReached' : 'settings.templates.create')}
          disabled={isFull}
          onClick={() => void createTemplate()}
        >
          {t('common.create')}
        </Button>
      </div>
    </div>
  );
}
