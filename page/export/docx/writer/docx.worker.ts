/*
 * Offers `writeDocx` to the worker pool as the task `write`.
 */
import { serveTasks } from '#page/drawing/pool/serve-tasks';
import { writeDocx } from './write-docx';

serveTasks({ write: writeDocx });
