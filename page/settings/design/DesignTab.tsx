/*
 * Renders the design screen from the designer store: the working copy, the layout tab and the form
 * width. With a template open, the form, the divider and the preview stand side by side; without
 * one, the chooser and an empty notice take the whole width. Edits go to the store, and the new
 * working copy then comes back to both the form and the preview.
 */
import { useSession } from '#page/session/session';
import { Empty } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';
import { Divider } from './Divider';
import { scrollToSection } from './form/Section';
import { TemplateForm } from './form/TemplateForm';
import { TemplatePreviewArea } from './preview/TemplatePreviewArea';
import { setLayoutTab, useDesigner } from './state';
import { activateTemplate } from './template-actions';
import { TemplateChooser } from './TemplateChooser';

/** The template designer: a form, and beside it a live preview. */
export function DesignTab() {
  const { t } = useTranslation();
  // Undefined until a template is chosen. The form is keyed by the template's id, so choosing
  // another one mounts a fresh form, while an edit, which keeps the id, does not.
  const template = useDesigner((state) => state.workingCopy);
  const layoutTab = useDesigner((state) => state.layoutTab);
  const formWidth = useDesigner((state) => state.formWidth);
  // Means something only while a template is open, and is read only in that branch.
  const isActive = useSession((session) => session.userSettings.activeTemplateId === template?.id);
  return (
    <div className="flex h-full">
      <div
        className={`overflow-y-auto ${template ? 'flex-none bg-surface' : 'w-full [scrollbar-gutter:stable]'}`}
        style={{ width: template && formWidth }}
      >
        <div className={`grid grid-cols-1 gap-6 ${template ? 'p-6' : 'max-w-208 p-8'}`}>
          <TemplateChooser current={template} />
          {template ? (
            <TemplateForm key={template.id} template={template} />
          ) : (
            <Empty icon="palette" title={t('settings.templates.createToStart')}>
              {t('settings.templates.emptyStateExplanation')}
            </Empty>
          )}
        </div>
      </div>
      {template && (
        <>
          <Divider
            width={formWidth}
            onResize={(next) => useDesigner.setState({ formWidth: next })}
          />
          <TemplatePreviewArea
            template={template}
            layoutTab={layoutTab}
            onLayoutTabChange={setLayoutTab}
            onClickSection={scrollToSection}
            isActive={isActive}
            onActivate={() => void activateTemplate(template.id)}
          />
        </>
      )}
    </div>
  );
}
