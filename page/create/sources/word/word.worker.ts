/*
 * Worker entry point: passes the Word tasks to `serveTasks` once loaded.
 */
import { serveTasks } from '#page/drawing/pool/serve-tasks';
import { wordTasks } from './tasks';

serveTasks(wordTasks);
