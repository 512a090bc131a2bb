import { serveTasks } from '../pool/serve-tasks';
import { pictureTasks } from '.';

serveTasks(pictureTasks);
