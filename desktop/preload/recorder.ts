/*
 * Installs the bridge for a page of the kind `recorder`.
 */
import { exposeDesktopApi } from './expose';

exposeDesktopApi('recorder');
