import { webFrame } from 'electron';
import { exposeDesktopApi, localMembers } from './expose';

// Pages show this as their 100 %.
webFrame.setZoomFactor(0.9);
exposeDesktopApi('main', localMembers);
