/*
 * Turns a table of commands into menu items, buttons with a text or round icon buttons. `Commands`
 * walks the rows and passes each command that applies to `CommandControl`, which resolves the
 * values that depend on the target and draws the command in the form that `as` names.
 */
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { modKey } from '#page/ui/keyboard';
import { MenuItem, useCloseMenu } from '#page/ui/overlays/Menu';
import { useTranslation } from '#page/ui/text/translation';
import { type Command, isShown, resolve, type Row } from './command';

interface CommandsProps<Target> {
  readonly rows: readonly Row<Target>[];
  readonly target: Target;
  /** Menu items, buttons with a text, or round buttons that lie over a picture. */
  readonly as: 'menu' | 'buttons' | 'icons';
}

/** Renders a table of commands. */
export function Commands<Target extends object>({ rows, target, as }: CommandsProps<Target>) {
  // The index also counts commands that are not shown, so the keys of the other rows stay the same
  // when one comes or goes.
  return rows.map((row, index) => {
    if (row === 'separator') return <hr key={index} />;
    if ('Component' in row) return <row.Component key={index} {...target} />;
    return (
      isShown(row, target) && <CommandControl key={index} command={row} target={target} as={as} />
    );
  });
}

interface CommandControlProps<Target> extends Omit<CommandsProps<Target>, 'rows'> {
  readonly command: Command<Target>;
}

function CommandControl<Target>({ command, target, as }: CommandControlProps<Target>) {
  const { t } = useTranslation();
  const closeMenu = useCloseMenu();
  const label = t(resolve(command.label, target));
  const icon = resolve(command.icon, target);
  const tooltip = command.tooltip?.(target);
  const shared = {
    id: command.id,
    disabled: command.isDisabled?.(target),
    title: tooltip && t(tooltip),
  };
  // Shared by all three forms. `closeMenu` matters to a command with `keepOpen`, which has to call
  // it itself.
  const run = () => void command.run(target, closeMenu);

  if (as === 'menu') {
    return (
      <MenuItem
        {...shared}
        icon={icon}
        danger={command.danger}
        keepOpen={command.keepOpen}
        shortcut={command.shortcut && `${modKey()} + ${command.shortcut}`}
        onSelect={run}
      >
        {label}
      </MenuItem>
    );
  }
  // A string is the name of a glyph, while an element is used as it is.
  const symbol = typeof icon === 'string' ? <Icon name={icon} /> : icon;
  if (as === 'buttons') {
    return (
      <Button {...shared} small onClick={run}>
        {symbol}
        {label}
      </Button>
    );
  }
  // Only the symbol is visible here, so the label becomes the accessible name and also the tooltip
  // if the command has none. `title` has to follow the spread, or an undefined tooltip would
  // replace it.
  return (
    <Button
      {...shared}
      small
      title={shared.title ?? label}
      aria-label={label}
      className={`size-8 rounded-full p-0 shadow-sm ${command.danger ? 'text-danger' : ''}`}
      onClick={run}
    >
      {symbol}
    </Button>
  );
}
