/*
 * Compares the types of this implementation with those of Electron while compiling, and has no
 * effect at run time. Each entry picks the members that both sides have, leaves out event emitter
 * methods and named exceptions, and requires the own type to be assignable to the rest. A member
 * that exists on one side only is not compared.
 */
import type * as Real from 'electron';
import type * as Own from './electron';
import type { WebContents } from './windows/web-contents';

/**
 * Derived from what `createEmpty` returns, as the module offers `nativeImage` as a value.
 */
type NativeImage = ReturnType<typeof Own.nativeImage.createEmpty>;

/** The members that both have. */
type Common<Theirs, Mine, Excepted> = Pick<
  Theirs,
  Exclude<keyof Theirs & keyof Mine, keyof NodeJS.EventEmitter | Excepted>
>;

/**
 * The check is the constraint on `Mine`; the resulting tuple is not used for anything. If both
 * sides have a `getURL` and the own one returned a number, the entry for that pair would not
 * compile.
 */
type Alike<Theirs, Mine extends Common<Theirs, Mine, Excepted>, Excepted extends string = never> = [
  Theirs,
  Mine,
];

/**
 * Fails to compile if a member's type differs from Electron's. Members that hold another, partly implemented
 * class or record are excluded and compared separately.
 */
export type LikeElectron = [
  Alike<Real.App, typeof Own.app, 'commandLine'>,
  Alike<
    Real.BrowserWindow,
    Own.BrowserWindow,
    'getChildWindows' | 'getParentWindow' | 'webContents'
  >,
  Alike<Real.WebContents, WebContents, 'mainFrame' | 'session'>,
  Alike<Real.Clipboard, typeof Own.clipboard, 'read' | 'write'>,
  Alike<{ getType(type: 'image/png'): Promise<Blob> }, Own.ClipboardItem>,
  Alike<Real.Dialog, typeof Own.dialog>,
  Alike<Real.IpcMain, typeof Own.ipcMain>,
  Alike<Real.Menu, Own.Menu, 'append' | 'items'>,
  Alike<Real.MenuItem, Own.MenuItem, 'submenu'>,
  Alike<Real.NativeImage, NativeImage, 'crop' | 'resize'>,
  Alike<Real.Net, typeof Own.net, 'request'>,
  Alike<Real.ClientRequest, ReturnType<typeof Own.net.request>, 'end' | 'write'>,
  Alike<Real.Protocol, typeof Own.protocol>,
  Alike<Real.SafeStorage, typeof Own.safeStorage>,
  Alike<Real.Screen, typeof Own.screen, keyof typeof Own.screen & `get${string}Display${string}`>,
  Alike<Real.Session, typeof Own.session.defaultSession, 'cookies' | 'protocol'>,
  Alike<Real.Cookies, typeof Own.session.defaultSession.cookies>,
  Alike<Real.Shell, typeof Own.shell>,
  Alike<Real.SystemPreferences, typeof Own.systemPreferences>,
  Alike<Real.Tray, Own.Tray, 'setContextMenu'>,
];
