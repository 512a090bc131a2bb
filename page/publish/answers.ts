import { membersOf } from '#model/json';

/** Reads a text from a service's answer, and throws if it is missing. */
export function requiredText(answer: unknown, name: string, service: string): string {
  const value = membersOf(answer)[name];
  if (typeof value === 'string' && value) return value;
  throw new Error(`The answer of ${service} has no "${name}".`);
}
