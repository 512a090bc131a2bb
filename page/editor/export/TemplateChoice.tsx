/*
 * Lets the user pick the template for an export from the default design, their own templates and
 * the shared ones. The choice lives in the export choices store, while the templates and the
 * account's active one come from the session. As long as nothing is chosen here, the active
 * template counts as the current one. Own templates also get buttons to preview and to edit them.
 */
import type { ReactNode } from 'react';
import type { ExportTemplate } from '#model/account/template';
import { findTemplate } from '#page/export/template-values';
import { openDialog } from '#page/hub/dialogs';
import { useSession } from '#page/session/session';
import { IconButton } from '#page/ui/controls/Button';
import { Menu, MenuItem, useCloseMenu } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { ChoiceCaption } from './ChoiceCaption';
import { chooseTemplate, useExportChoices } from './choices';
import { FALLBACK_TEMPLATE_COLOR } from './TemplatePreview';

const NO_TEMPLATE_COLOR = '#cbd5e1';

export function TemplateChoice({ onPreview }: { onPreview(): void }) {
  const { t } = useTranslation();
  const chosenId = useExportChoices((choices) => choices.exportTemplateId);
  const activeId = useSession((session) => session.userSettings.activeTemplateId);
  const templates = useSession((session) => session.templates);
  const sharedTemplates = useSession((session) => session.sharedTemplates);
  // Undefined means no choice was made, so the active template applies; null means the default
  // design was picked on purpose. With ?? that null would turn back into the active id: for active
  // 'A' and chosen null the result must stay null.
  const effectiveId = chosenId === undefined ? activeId : chosenId;
  const current = useSession((session) => findTemplate(session, effectiveId));
  // On the button the tag shows only while the export follows the account. In the list it marks
  // the account's active template, whichever one is chosen for this export.
  const activeTag = <span className="tag tone-success">{t('settings.templates.active')}</span>;

  // Draws one list row; an undefined template stands for the default design. The buttons are
  // hidden by opacity alone, so they can still take keyboard focus, which then reveals them.
  const row = (template: ExportTemplate | undefined, tag: ReactNode, buttons?: ReactNode) => {
    // Null matches the comparison with effectiveId || null below, so a missing or empty active id
    // checks the default row.
    const id = template?.id ?? null;
    const color = template ? FALLBACK_TEMPLATE_COLOR : NO_TEMPLATE_COLOR;
    return (
      <div
        key={id}
        role="none"
        data-template-id={id ?? 'default'}
        className="group flex items-center"
      >
        <MenuItem
          icon={<TemplateMark template={template} fallbackColor={color} />}
          checked={id === (effectiveId || null)}
          onSelect={() => chooseTemplate(id)}
        >
          <span className="flex items-center gap-2">
            <span className="truncate">{template?.name ?? t('settings.templates.default')}</span>
            {tag}
          </span>
        </MenuItem>
        {buttons && (
          <span className="flex opacity-0 group-focus-within:opacity-100 group-hover:opacity-100">
            {buttons}
          </span>
        )}
      </div>
    );
  };
  // The id is stored first because TemplatePreview reads its template from the store. The
  // previewed template therefore stays chosen for the export after the preview closes.
  function preview(id: string) {
    chooseTemplate(id);
    onPreview();
  }

  return (
    <div role="group" aria-label={t('export.templateLabel')} className="grid grid-cols-1 gap-2">
      <ChoiceCaption onReset={chosenId === undefined ? undefined : () => chooseTemplate(undefined)}>
        {t('export.templateLabel')}
      </ChoiceCaption>
      <Menu
        className="max-h-96 w-[anchor-size(width)]"
        button={(props) => (
          <button {...props} type="button" className="select flex items-center gap-2 py-0">
            <TemplateMark template={current} fallbackColor={NO_TEMPLATE_COLOR} />
            <span className="truncate">{current?.name ?? t('settings.templates.default')}</span>
            {chosenId === undefined && activeTag}
          </button>
        )}
      >
        <p className="px-3 py-1 text-xs text-muted">{t('settings.templates.activeDesign')}</p>
        {row(undefined, !activeId && activeTag)}
        {templates.map((template) =>
          row(
            template,
            template.id === activeId && activeTag,
            <>
              <IconButton
                small
                icon="visibility"
                title={t('export.preview.viewPreview')}
                onClick={() => preview(template.id)}
              />
              <EditButton templateId={template.id} />
            </>,
          ),
        )}
        {sharedTemplates.map((template) =>
          row(template, <span className="tag">{t('settings.templates.shared')}</span>),
        )}
      </Menu>
    </div>
  );
}

function EditButton({ templateId }: { readonly templateId: string }) {
  const { t } = useTranslation();
  // This hook is why the button is its own component: it runs below the Menu, whereas
  // TemplateChoice renders the Menu and sits outside it.
  const closeMenu = useCloseMenu();
  function edit() {
    closeMenu();
    openDialog('settings', { tab: 'design', editTemplateId: templateId });
  }
  return <IconButton small icon="edit" title={t('common.edit')} onClick={edit} />;
}

interface MarkProps {
  readonly template: ExportTemplate | undefined;
  readonly fallbackColor: string;
}

/** A template's logo, else a swatch of its colour. */
function TemplateMark({ template, fallbackColor }: MarkProps) {
  if (template?.logo) {
    return <img src={template.logo} alt="" className="size-5 flex-none object-contain" />;
  }
  // With || an empty colour also takes the fallback.
  const backgroundColor = template?.primaryColor || fallbackColor;
  return <span className="m-0.5 size-4 flex-none rounded-full" style={{ backgroundColor }} />;
}
