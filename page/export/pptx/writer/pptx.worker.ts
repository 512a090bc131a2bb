/*
 * Runs in a worker and answers its `write` task with `writePptx`.
 */
import { serveTasks } from '#page/drawing/pool/serve-tasks';
import { writePptx } from './write-pptx';

serveTasks({ write: writePptx });
