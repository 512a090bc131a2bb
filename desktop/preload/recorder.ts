import { webFrame } from 'electron';
import { exposeDesktopApi, localMembers } from './expose';

webFrame.setZoomFactor(0.9);
exposeDesktopApi('recorder', localMembers);
