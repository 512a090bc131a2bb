import { Menu, type MenuItemConstructorOptions, app } from 'electron';

/**
 * The application menu. Only macOS has one: its text fields need it for copy and paste.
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

/**
 * Replaces Electron's default menu, whose Ctrl+R would reload the page and drop unsaved edits. Developers get it
 * back, with the developer tools, by setting VELDO_DEFAULT_MENUS.
 */
export function setMenus(): void {
  if (process.env.VELDO_DEFAULT_MENUS) return;
  const template = menuTemplate(process.platform, app.name);
  Menu.setApplicationMenu(template && Menu.buildFromTemplate(template));
}
