/*
 * Installs the bridge for a page of the kind `main`.
 */
import { exposeDesktopApi } from './expose';

exposeDesktopApi('main');
