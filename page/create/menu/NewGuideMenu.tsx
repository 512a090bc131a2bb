/*
 * Shows the entries as rows beside a panel that describes the active one. A row becomes active on
 * hover or focus, which changes only the panel; a click on the row or the panel runs the entry and
 * closes the menu. The import group is an entry made up here, whose click folds its rows in or out
 * and leaves the menu open.
 */
import { useState, type ReactNode } from 'react';
import { Icon } from '#page/ui/Icon';
import { ImportGradientIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';
import type { NewGuideEntry } from './entries';
import { EntryDetails } from './EntryDetails';
import { GuideLanguageMenu } from './GuideLanguageMenu';
import { PinButton } from './PinButton';

interface NewGuideMenuProps {
  readonly entries: readonly NewGuideEntry[];
  onClose(): void;
}

/** The ways to start a guide on the left, and a description of the active one on the right. */
export function NewGuideMenu({ entries, onClose }: NewGuideMenuProps) {
  const [isImportExpanded, setImportExpanded] = useState(false);
  // With no entries this is undefined, and the panel falls back to the import group.
  const [activeId, setActiveId] = useState(entries[0]?.id);
  const mainEntries = entries.filter(({ group }) => !group);
  const importEntries = entries.filter(({ group }) => group === 'import');
  const importGroup: NewGuideEntry = {
    id: 'import',
    icon: <ImportGradientIcon />,
    pinIcon: 'upload',
    label: 'creator.importTitle',
    description: 'creator.subtitle',
    animation: 'animate-bob',
    // The group is built anew on each render, so this reads the current state. It must not go
    // through `run`, which would close the menu.
    action: () => setImportExpanded(!isImportExpanded),
  };
  // Undefined while the group's row is active, since its id is not in `entries`. The panel then
  // shows the group and cannot be clicked.
  const active = entries.find(({ id }) => id === activeId);

  function run(entry: NewGuideEntry) {
    entry.action();
    onClose();
  }
  function renderRow(entry: NewGuideEntry) {
    return (
      <Row
        key={entry.id}
        entry={entry}
        isFirst={entry === entries[0]}
        onActivate={() => setActiveId(entry.id)}
        onClick={() => run(entry)}
      />
    );
  }
  return (
    <>
      <div className="flex w-1/2 flex-col border-r">
        <GuideLanguageMenu />
        <ul className="grid min-h-0 content-start gap-1 overflow-y-auto p-2">
          {mainEntries.map(renderRow)}
          {importEntries.length > 0 && (
            <Row
              entry={importGroup}
              isExpanded={isImportExpanded}
              onActivate={() => setActiveId(importGroup.id)}
              onClick={() => importGroup.action()}
            >
              <Icon name={isImportExpanded ? 'expand_less' : 'expand_more'} className="ml-auto" />
            </Row>
          )}
          {isImportExpanded && importEntries.map(renderRow)}
        </ul>
      </div>
      <EntryDetails entry={active ?? importGroup} onClick={active && (() => run(active))} />
    </>
  );
}

interface RowProps {
  readonly entry: NewGuideEntry;
  /**
   * Marks the row for `data-autofocus`. The group's row does not set it.
   */
  readonly isFirst?: boolean;
  /** Set only for the row of a group. */
  readonly isExpanded?: boolean;
  /** The pointer or the focus has entered the row. */
  onActivate(): void;
  onClick(): void;
  readonly children?: ReactNode;
}

/**
 * An undefined `isExpanded` means an ordinary row: React leaves out `aria-expanded`, and the pin
 * button shows. False means a collapsed group, which has no pin. `isFirst || undefined` drops the
 * data attribute, which React would otherwise write as "false".
 */
function Row({ entry, isFirst, isExpanded, onActivate, onClick, children }: RowProps) {
  const { t } = useTranslation();
  return (
    <li
      className={`group flex min-w-0 items-center ${entry.group ? 'pl-6' : ''}`}
      onPointerEnter={onActivate}
    >
      <button
        type="button"
        id={entry.tutorialId}
        data-autofocus={isFirst || undefined}
        aria-expanded={isExpanded}
        className={`menu-item ${entry.group ? '' : 'min-h-11 text-base'}`}
        onFocus={onActivate}
        onClick={onClick}
      >
        <span aria-hidden className="grid flex-none text-[20px]">
          {entry.icon}
        </span>
        <span className="truncate">{t(entry.label)}</span>
        {children}
      </button>
      {isExpanded === undefined && <PinButton id={entry.id} />}
    </li>
  );
}
