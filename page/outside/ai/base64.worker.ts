/*
 * Serves `encodeBlob` to the pool in base64.ts, off the page's thread.
 */
import { serveTasks } from '#page/drawing/pool/serve-tasks';
import { encodeBlob } from './encode-blob';

serveTasks({ encodeBlob });
