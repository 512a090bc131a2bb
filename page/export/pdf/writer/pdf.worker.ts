import { serveTasks } from '#page/drawing/pool/serve-tasks';
import { writePdf } from './write-pdf';

serveTasks({ write: writePdf });
