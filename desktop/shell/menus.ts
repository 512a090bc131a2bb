import { Menu, type MenuItemConstructorOptions, app } from 'electron';

/**
 * The application's menu in a packaged build: on macOS two menus, without which its text fields cannot copy and
 * paste; elsewhere none.
 */
export function menuTemplate(
  platform: NodeJS.Platform,
  name: string,
): MenuItemConstructorOptions[] | null {
  if (platform !== 'darwin') return null;
  return [
    {
      label: name,
      submenu: [
        { role: 'about', label: `Acerca de ${name}` },
        { type: 'separator' },
        { role: 'hide', label: `Ocultar ${name}` },
        { role: 'hideOthers', label: 'Ocultar Otros' },
        { role: 'unhide', label: 'Mostrar Todo' },
        { type: 'separator' },
        { role: 'quit', label: `Salir de ${name}` },
      ],
    },
    {
      label: 'Edición',
      submenu: [
        { role: 'undo', label: 'Deshacer' },
        { role: 'redo', label: 'Rehacer' },
        { type: 'separator' },
        { role: 'cut', label: 'Cortar' },
        { role: 'copy', label: 'Copiar' },
        { role: 'paste', label: 'Pegar' },
        { role: 'selectAll', label: 'Seleccionar Todo' },
      ],
    },
  ];
}

/** Sets the menus of a packaged build; a development run keeps the shell's own. */
export function setMenus(): void {
  if (!app.isPackaged) return;
  const template = menuTemplate(process.platform, app.name);
  Menu.setApplicationMenu(template && Menu.buildFromTemplate(template));
}
