/*
 * Draws the formatting buttons of the editor and turns presses into changes of the selected text.
 * The formats at the selection come from a hook and decide which buttons look active; a press
 * changes the area, and the events that follow make the hook read the formats again. Text styles
 * go straight to the browser's command, whereas block and list changes run inside `keepSelection`.
 * Links and writing bars are left to the parent through callbacks.
 */
import { useTranslation } from '#page/ui/text/translation';
import type { EditingArea } from '../editing-area';
import type { WritingBar } from '../WritingBars';
import { endCodeBlocks, makeCodeBlock } from './code-block';
import { useActiveFormats, type BlockType } from './formats';
import { keepSelection } from './keep-selection';
import { toggleList } from './lists';
import { setBlocks } from './set-blocks';
import { BlockStyleMenu, ColorPickerButton, ToolbarButton } from './toolbar-controls';

const TEXT_STYLES = [
  { command: 'bold', icon: 'format_bold', label: 'bold' },
  { command: 'italic', icon: 'format_italic', label: 'italic' },
  { command: 'underline', icon: 'format_underlined', label: 'underline' },
  { command: 'strikeThrough', icon: 'strikethrough_s', label: 'strikethrough' },
] as const;

const BLOCKS = [
  { type: 'blockquote', icon: 'format_quote', label: 'blockquote' },
  { type: 'pre', icon: 'code', label: 'codeBlock' },
] as const;

const LISTS = [
  { command: 'insertUnorderedList', icon: 'format_list_bulleted', label: 'bulletedList' },
  { command: 'insertOrderedList', icon: 'format_list_numbered', label: 'numberedList' },
] as const;

type Toggle = (typeof TEXT_STYLES | typeof LISTS)[number];

interface ToolbarProps {
  readonly area: EditingArea;
  onLink(): void;
  onOpenBar(bar: WritingBar): void;
}

export function Toolbar({ area, onLink, onOpenBar }: ToolbarProps) {
  const { t } = useTranslation();
  const formats = useActiveFormats(area);
  // Code has its own path, because list items must leave their list before they can become lines
  // of one block. For another type, code in the selection is first split into paragraphs, so that
  // `setBlocks` finds one block for each line. The quote and code buttons pass `p` when their type
  // is already active: pressing "Code block" in `<pre>a\nb</pre>` gives two paragraphs.
  function setBlock(type: BlockType) {
    keepSelection(area, () => {
      if (type === 'pre') return makeCodeBlock(area);
      endCodeBlocks(area);
      setBlocks(area, type);
    });
  }
  // The command doubles as the key into `formats`, so the names in the tables above must match the
  // fields there. Callers wrap this in an arrow function: handed to `map` directly, it would
  // receive the index as `onPress`.
  const renderToggle = ({ command, icon, label }: Toggle, onPress = () => area.run(command)) => (
    <ToolbarButton
      key={command}
      icon={icon}
      title={t(`richTextEditor.toolbar.${label}`)}
      active={formats[command]}
      onPress={onPress}
    />
  );
  return (
    <div className="toolbar flex-wrap rounded-t-md rounded-b-none border-0 border-b bg-surface p-1 shadow-none backdrop-filter-none">
      <BlockStyleMenu current={formats.blockType} onSelect={setBlock} />
      <hr />
      {TEXT_STYLES.map((toggle) => renderToggle(toggle))}
      <hr />
      <ColorPickerButton
        area={area}
        command="foreColor"
        icon="format_color_text"
        title={t('richTextEditor.toolbar.textColor')}
      />
      <ColorPickerButton
        area={area}
        command="hiliteColor"
        icon="format_color_fill"
        title={t('richTextEditor.toolbar.highlightColor')}
      />
      <hr />
      <ToolbarButton
        icon="link"
        title={t('richTextEditor.toolbar.insertLink')}
        active={formats.isLink}
        onPress={onLink}
      />
      {BLOCKS.map(({ type, icon, label }) => (
        <ToolbarButton
          key={type}
          icon={icon}
          title={t(`richTextEditor.toolbar.${label}`)}
          active={formats.blockType === type}
          onPress={() => setBlock(formats.blockType === type ? 'p' : type)}
        />
      ))}
      {LISTS.map((toggle) =>
        renderToggle(toggle, () => keepSelection(area, () => toggleList(area, toggle.command))),
      )}
      <hr />
      <ToolbarButton
        icon="format_clear"
        title={t('richTextEditor.toolbar.removeFormat')}
        onPress={() => area.run('removeFormat')}
      />
      <span className="ml-auto flex border-l pl-1">
        <ToolbarButton
          icon="smart_toy"
          title={t('richTextEditor.toolbar.generateAI')}
          onPress={() => onOpenBar('prompt')}
        />
        <ToolbarButton
          icon="mic"
          title={t('dictation.tooltip')}
          onPress={() => onOpenBar('dictation')}
        />
      </span>
    </div>
  );
}
