/** The syntax tree for the supported subset of the rules language. */

export type Operation = 'get' | 'list' | 'create' | 'update' | 'delete';

export type BinaryOperator =
  '||' | '&&' | '==' | '!=' | '<' | '<=' | '>' | '>=' | 'in' | '+' | '-' | '*' | '/' | '%';

export type Expression =
  | { readonly kind: 'literal'; readonly value: null | boolean | number | string }
  | { readonly kind: 'list'; readonly items: readonly Expression[] }
  /** "/databases/$(database)/documents/users": literal parts and expressions. */
  | { readonly kind: 'path'; readonly parts: readonly Expression[] }
  | { readonly kind: 'name'; readonly name: string }
  | { readonly kind: 'member'; readonly object: Expression; readonly name: string }
  | { readonly kind: 'index'; readonly object: Expression; readonly index: Expression }
  /** Without an object, a call to a user-defined or built-in function. */
  | {
      readonly kind: 'call';
      readonly object?: Expression;
      readonly name: string;
      readonly values: readonly Expression[];
    }
  | { readonly kind: 'not' | 'minus'; readonly operand: Expression }
  | { readonly kind: 'is'; readonly operand: Expression; readonly type: string }
  | {
      readonly kind: 'binary';
      readonly operator: BinaryOperator;
      readonly left: Expression;
      readonly right: Expression;
    }
  | {
      readonly kind: 'choice';
      readonly condition: Expression;
      readonly yes: Expression;
      readonly no: Expression;
    };

export interface RuleFunction {
  readonly name: string;
  readonly parameters: readonly string[];
  readonly variables: readonly { readonly name: string; readonly value: Expression }[];
  readonly result: Expression;
}

export interface Permission {
  readonly operations: readonly Operation[];
  readonly condition: Expression;
}

/** A segment of a `match` path: a literal, or a wildcard for one segment or for all remaining ones. */
export type Segment =
  | { readonly kind: 'fixed'; readonly text: string }
  | { readonly kind: 'one' | 'rest'; readonly name: string };

export interface MatchBlock {
  readonly segments: readonly Segment[];
  readonly permissions: readonly Permission[];
  readonly functions: ReadonlyMap<string, RuleFunction>;
  readonly blocks: readonly MatchBlock[];
}
