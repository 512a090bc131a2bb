/*
 * Runs `matchPictures` or `matchRepeat` for each message that names it.
 */
import { serveTasks } from '../pool/serve-tasks';
import { matchPictures, matchRepeat } from './match-pictures';

serveTasks({ matchPictures, matchRepeat });
