import { Fragment, useEffect, useEffectEvent } from 'react';
import type { Point } from '#model/geometry';
import type { SpellcheckData } from '#page/outside/desktop';
import { ContextMenu, MenuItem } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import type { EditingArea } from '../editing-area';
import { cutSelection, pasteFromClipboard } from '../paste/clipboard';
import { addToDictionary, replaceWord } from './spelling';

const MAX_SUGGESTIONS = 5;

const COMMAND_GROUPS = [
  [
    { command: 'copy', icon: 'content_copy' },
    { command: 'paste', icon: 'content_paste' },
    { command: 'cut', icon: 'content_cut' },
  ],
  [{ command: 'selectAll', icon: 'select_all' }],
  [
    { command: 'undo', icon: 'undo' },
    { command: 'redo', icon: 'redo' },
  ],
] as const;

/** Where the menu was opened: on screen, and in the text. */
export interface MenuTarget {
  readonly point: Point;
  readonly caret: Range | undefined;
}

interface EditorContextMenuProps {
  readonly area: EditingArea;
  readonly target: MenuTarget;
  readonly misspelling: SpellcheckData | undefined;
  /** Takes the place of the text selection. */
  readonly selectedImage: HTMLImageElement | undefined;
  onClose(): void;
}

export function EditorContextMenu({
  area,
  target,
  misspelling,
  selectedImage,
  onClose,
}: EditorContextMenuProps) {
  const { t } = useTranslation();
  const handleScroll = useEffectEvent(({ target: scrolled }: Event) => {
    const isMenu = scrolled instanceof Element && scrolled.role === 'menu';
    if (!isMenu) onClose();
  });
  useEffect(() => {
    const listener = (event: Event) => handleScroll(event);
    document.addEventListener('scroll', listener, true);
    return () => document.removeEventListener('scroll', listener, true);
  }, []);

  function runCommand(command: string) {
    area.restoreSelection();
    if (selectedImage) area.selectNode(selectedImage);
    if (command === 'paste') void pasteFromClipboard(area);
    else if (command === 'cut') cutSelection(area);
    else area.run(command);
    area.report();
  }
  return (
    <ContextMenu at={target.point} onClose={onClose}>
      {misspelling && <SpellingItems area={area} caret={target.caret} misspelling={misspelling} />}
      {COMMAND_GROUPS.map((group, index) => (
        <Fragment key={group[0].command}>
          {index > 0 && <hr />}
          {group.map(({ command, icon }) => (
            <MenuItem key={command} icon={icon} onSelect={() => runCommand(command)}>
              {t(`richTextEditor.contextMenu.${command}`)}
            </MenuItem>
          ))}
        </Fragment>
      ))}
    </ContextMenu>
  );
}

interface SpellingItemsProps {
  readonly area: EditingArea;
  readonly caret: Range | undefined;
  readonly misspelling: SpellcheckData;
}

function SpellingItems({ area, caret, misspelling }: SpellingItemsProps) {
  const { t } = useTranslation();
  const { misspelledWord, suggestions } = misspelling;
  return (
    <>
      {suggestions.slice(0, MAX_SUGGESTIONS).map((suggestion) => (
        <MenuItem
          key={suggestion}
          onSelect={() => caret && replaceWord(area, caret, misspelledWord, suggestion)}
        >
          <span className="font-semibold">{suggestion}</span>
        </MenuItem>
      ))}
      {suggestions.length === 0 && (
        <p className="px-3 py-2 text-sm text-muted">
          {t('richTextEditor.contextMenu.noSuggestions')}
        </p>
      )}
      <MenuItem icon="add" onSelect={() => addToDictionary(misspelledWord)}>
        {t('richTextEditor.contextMenu.addToDictionary')}
      </MenuItem>
      <hr />
    </>
  );
}
