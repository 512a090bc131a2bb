/*
 * Applies a rules file to operations on stored files. `authorize` describes the caller, the stored
 * file and the upload as rule values, and throws PERMISSION_DENIED unless `isAllowed` finds a
 * permission that grants the operation.
 */
import type { Caller } from '../accounts/tokens';
import { ServiceError } from '../service-error';
import { authValue } from './auth-value';
import { isAllowed } from './evaluate';
import type { RuleValue } from './rule-values';
import type { MatchBlock, Operation } from './syntax';

interface FileFacts {
  readonly contentType: string;
  readonly size: number;
}

/** Enforces the access rules on files. */
export class FileRules {
  constructor(
    private readonly rules: MatchBlock,
    private readonly bucket: string,
  ) {}

  /** Throws unless the operation is allowed. `after` is the file that is being uploaded. */
  authorize(
    caller: Caller,
    operation: Operation,
    name: string,
    stored: FileFacts | undefined,
    after?: FileFacts,
  ): void {
    // The owner is not subject to the rules.
    if (caller === 'owner') return;
    const request = new Map<string, RuleValue>([
      ['auth', authValue(caller)],
      ['time', new Date()],
      ['resource', resourceOf(after)],
    ]);
    const values = new Map<string, RuleValue>([
      ['request', request],
      ['resource', resourceOf(stored)],
    ]);
    // The name is split at its slashes, so "a/b.png" adds two parts for the match blocks. The
    // scope has no service functions: a call of `exists()` that the rules do not define themselves
    // raises a `RuleError`.
    if (!isAllowed(this.rules, operation, ['b', this.bucket, 'o', ...name.split('/')], { values }))
      throw new ServiceError('PERMISSION_DENIED', 'Permission denied.');
  }
}

/**
 * Null stands for no file: `resource` before a first upload, and `request.resource` when `after`
 * is not given.
 */
function resourceOf(file: FileFacts | undefined): RuleValue {
  if (!file) return null;
  return new Map<string, RuleValue>([
    ['contentType', file.contentType],
    ['size', file.size],
  ]);
}
