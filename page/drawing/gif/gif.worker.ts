import { serveTasks } from '../pool/serve-tasks';
import { gifTasks } from './tasks';

serveTasks(gifTasks);
