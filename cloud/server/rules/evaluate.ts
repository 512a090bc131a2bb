/*
 * Evaluates parsed rules against one access. `isAllowed` walks the nested match blocks, consuming
 * the path part by part, and evaluates the conditions of blocks that consume all of it. Each block
 * and each function call adds a `Scope` that links to the enclosing one, and names are looked up
 * from the inside out. Failures in a condition travel as `RuleError` and end in `isSatisfied`,
 * where they count as "not granted".
 */
import {
  asText,
  callMethod,
  contains,
  DocumentPath,
  isEqual,
  isList,
  isOfType,
  memberOf,
  RuleError,
  type RuleValue,
} from './rule-values';
import type { BinaryOperator, Expression, MatchBlock, Operation, RuleFunction } from './syntax';

/** The value of a wildcard in a query, which could match any document of the collection. */
export const anyDocument = Symbol('any document');

type PathPart = string | typeof anyDocument;
type ServiceFunction = (value: RuleValue) => RuleValue;

/** The names visible to a condition: variables, enclosing wildcards and functions, and built-ins. */
interface Scope {
  readonly outer?: Scope;
  /**
   * Holds `anyDocument` for a wildcard that a query leaves open; `lookUp` throws when a condition
   * reads it.
   */
  readonly values: ReadonlyMap<string, RuleValue | typeof anyDocument>;
  readonly functions?: ReadonlyMap<string, RuleFunction>;
  readonly serviceFunctions?: ReadonlyMap<string, ServiceFunction>;
}

/** Whether any permission in the block or its nested blocks matches the path and evaluates to true. */
export function isAllowed(
  block: MatchBlock,
  operation: Operation,
  path: readonly PathPart[],
  outer: Scope,
): boolean {
  // For databases/D/documents/users/u1, a block for /databases/{database}/documents consumes three
  // parts and leaves users and u1 to its nested blocks.
  const matched = matchPath(block, path);
  if (!matched) return false;
  const scope: Scope = { outer, values: matched.wildcards, functions: block.functions };
  // A block's own permissions count only if nothing of the path is left. Grants add up: a nested
  // block can allow more, but cannot revoke what an outer one grants.
  const isGranted =
    matched.rest.length === 0 &&
    block.permissions.some(
      ({ operations, condition }) =>
        operations.includes(operation) && isSatisfied(condition, scope),
    );
  return (
    isGranted || block.blocks.some((inner) => isAllowed(inner, operation, matched.rest, scope))
  );
}

function matchPath({ segments }: MatchBlock, path: readonly PathPart[]) {
  const wildcards = new Map<string, RuleValue | typeof anyDocument>();
  for (const [i, segment] of segments.entries()) {
    const part = path[i];
    // The path is shorter than the pattern. This check comes first, so a `=**` wildcard also needs
    // at least one part.
    if (part === undefined) return undefined;
    if (segment.kind === 'rest') {
      const rest = path.slice(i);
      // If the remainder includes the open ID of a query, the wildcard as a whole is open, as no
      // path can be written for it.
      const isKnown = rest.every((text) => typeof text === 'string');
      wildcards.set(segment.name, isKnown ? new DocumentPath(rest.join('/')) : anyDocument);
      return { wildcards, rest: [] };
    }
    if (segment.kind === 'fixed') {
      // The symbol `anyDocument` equals no text, so a block for one fixed document ID never
      // matches a query on its collection.
      if (part !== segment.text) return undefined;
    } else wildcards.set(segment.name, part);
  }
  return { wildcards, rest: path.slice(segments.length) };
}

/**
 * Only the boolean true grants. A `RuleError` fails this condition alone, and other permissions
 * can still grant the access; any other error is a fault of the program and is passed on.
 */
function isSatisfied(condition: Expression, scope: Scope): boolean {
  try {
    return evaluate(condition, scope) === true;
  } catch (error) {
    if (error instanceof RuleError) return false;
    throw error;
  }
}

function evaluate(expression: Expression, scope: Scope): RuleValue {
  const valueOf = (part: Expression) => evaluate(part, scope);
  switch (expression.kind) {
    case 'literal':
      return expression.value;
    case 'list':
      return expression.items.map(valueOf);
    case 'path':
      return new DocumentPath(expression.parts.map((part) => asText(valueOf(part))).join('/'));
    case 'name':
      return lookUp(expression.name, scope);
    case 'member':
      return memberOf(valueOf(expression.object), expression.name);
    case 'index':
      return memberOf(valueOf(expression.object), valueOf(expression.index));
    case 'call': {
      // Arguments are evaluated eagerly and before the object, so an error in any of them fails
      // the call.
      const values = expression.values.map(valueOf);
      if (expression.object) return callMethod(valueOf(expression.object), expression.name, values);
      return callFunction(expression.name, values, scope);
    }
    case 'not':
      return !asBoolean(valueOf(expression.operand));
    case 'minus':
      return -asNumber(valueOf(expression.operand));
    case 'is':
      return isOfType(valueOf(expression.operand), expression.type);
    case 'choice':
      // Only the chosen branch is evaluated, so an error in the other one does no harm.
      return valueOf(asBoolean(valueOf(expression.condition)) ? expression.yes : expression.no);
    case 'binary':
      // Handled apart from `combine`, which needs both operands evaluated beforehand.
      if (expression.operator === '||' || expression.operator === '&&')
        return evaluateLogical(
          expression.operator === '||',
          [expression.left, expression.right],
          scope,
        );
      return combine(expression.operator, valueOf(expression.left), valueOf(expression.right));
  }
}

/** Evaluates `||` or `&&`. An error in one operand is ignored if the other determines the result. */
function evaluateLogical(
  shortCircuitOn: boolean,
  sides: readonly Expression[],
  scope: Scope,
): boolean {
  // With an error on the left, `||` gives true if the right side is true, and throws if it is
  // false. `&&` likewise gives false if the right side is false, and otherwise throws. If both
  // sides fail, the error of the second is thrown.
  let operandError: RuleError | undefined;
  for (const side of sides) {
    try {
      if (asBoolean(evaluate(side, scope)) === shortCircuitOn) return shortCircuitOn;
    } catch (error) {
      if (!(error instanceof RuleError)) throw error;
      operandError = error;
    }
  }
  if (operandError) throw operandError;
  // Neither side decided, so for `||` both were false and for `&&` both were true.
  return !shortCircuitOn;
}

function combine(
  operator: Exclude<BinaryOperator, '||' | '&&'>,
  left: RuleValue,
  right: RuleValue,
): RuleValue {
  switch (operator) {
    case '==':
      return isEqual(left, right);
    case '!=':
      return !isEqual(left, right);
    case 'in':
      if (isList(right)) return contains(right, left);
      // On the pinned fields of a query, `has` throws for an unpinned name instead of returning
      // false.
      if (right instanceof Map) return right.has(left);
      throw new RuleError('"in" needs a list or a map.');
    case '<':
      return order(left, right) < 0;
    case '<=':
      return order(left, right) <= 0;
    case '>':
      return order(left, right) > 0;
    case '>=':
      return order(left, right) >= 0;
    case '+':
      // The left operand decides: text on the left appends the right side as text, while a number
      // on the left requires a number on the right.
      if (typeof left === 'string') return left + asText(right);
      return asNumber(left) + asNumber(right);
    case '-':
      return asNumber(left) - asNumber(right);
    case '*':
      return asNumber(left) * asNumber(right);
    case '/':
      return asNumber(left) / asNumber(right);
    case '%':
      return asNumber(left) % asNumber(right);
  }
}

/**
 * Returns a negative number, 0 or a positive number. Two texts or two times can be compared; any
 * other pair must be numbers, so a text against a number throws.
 */
function order(left: RuleValue, right: RuleValue): number {
  if (typeof left === 'string' && typeof right === 'string')
    return left < right ? -1 : Number(left > right);
  if (left instanceof Date && right instanceof Date) return left.getTime() - right.getTime();
  return asNumber(left) - asNumber(right);
}

function lookUp(name: string, scope: Scope | undefined): RuleValue {
  if (!scope) throw new RuleError(`"${name}" is not defined.`);
  const value = scope.values.get(name);
  // Only undefined means "not here". A variable that holds null is found and hides an outer one of
  // the same name.
  if (value === undefined) return lookUp(name, scope.outer);
  if (value === anyDocument) throw new RuleError(`"${name}" is open in a query.`);
  return value;
}

function callFunction(
  name: string,
  values: readonly RuleValue[],
  scope: Scope | undefined,
): RuleValue {
  if (!scope) throw new RuleError(`There is no function "${name}".`);
  const provided = scope.serviceFunctions?.get(name);
  // Functions of the service take one argument; a missing one is passed as null.
  if (provided) return provided(values[0] ?? null);
  const defined = scope.functions?.get(name);
  if (!defined) return callFunction(name, values, scope.outer);
  // Missing arguments become null, and surplus ones are ignored.
  const variables = new Map<string, RuleValue>(
    defined.parameters.map((parameter, i) => [parameter, values[i] ?? null]),
  );
  // The parent is the scope that defines the function, not the caller's, so the body cannot see
  // the caller's variables. `inner` shares the `variables` map, which lets each `let` use the ones
  // before it.
  const inner: Scope = { outer: scope, values: variables };
  for (const variable of defined.variables)
    variables.set(variable.name, evaluate(variable.value, inner));
  return evaluate(defined.result, inner);
}

function asBoolean(value: RuleValue): boolean {
  if (typeof value !== 'boolean') throw new RuleError('A condition is neither true nor false.');
  return value;
}

function asNumber(value: RuleValue): number {
  if (typeof value !== 'number') throw new RuleError('A number is expected.');
  return value;
}
