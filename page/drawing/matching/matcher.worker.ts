import { serveTasks } from '../pool/serve-tasks';
import { matchPictures } from './match-pictures';

serveTasks({ matchPictures });
