/*
 * Turns the text of a rules file into a tree of match blocks by recursive descent. Each parse
 * method consumes its part of the text from the shared `position` and returns a node. They all
 * build on `take`, which tries a token, and on `expect` and `need`, which fail if theirs is
 * absent. Nothing is recovered after an error: the first one throws, with the place that was
 * reached.
 */
import type {
  BinaryOperator,
  Expression,
  MatchBlock,
  Operation,
  Permission,
  RuleFunction,
  Segment,
} from './syntax';

const operationsOf: ReadonlyMap<string, readonly Operation[]> = new Map([
  ['read', ['get', 'list']],
  ['write', ['create', 'update', 'delete']],
  ['get', ['get']],
  ['list', ['list']],
  ['create', ['create']],
  ['update', ['update']],
  ['delete', ['delete']],
]);

/** From lowest to highest precedence; operators on one line have the same precedence. */
const operators: readonly (readonly BinaryOperator[])[] = [
  ['||'],
  ['&&'],
  ['==', '!=', '<=', '>=', '<', '>', 'in'],
  ['+', '-'],
  ['*', '/', '%'],
];

/**
 * `null` is itself a value here, so a lookup must be compared with undefined.
 */
const constants: ReadonlyMap<string, null | boolean> = new Map([
  ['true', true],
  ['false', false],
  ['null', null],
]);

/**
 * Sticky patterns match only at `lastIndex`, which must be set before each use, as the parsers
 * share these objects.
 */
const blank = /(?:\s+|\/\/.*|\/\*[\s\S]*?\*\/)*/y;
const word = /[A-Za-z_]\w*/y;

/** Parses a rules file. Syntax errors include the file, line and column. */
export function parseRules(text: string, file: string): MatchBlock {
  return new Parser(text, file).parse();
}

class Parser {
  private position = 0;

  constructor(
    private readonly text: string,
    private readonly file: string,
  ) {}

  parse(): MatchBlock {
    for (const part of ['rules_version', '=', "'2'", ';', 'service']) this.expect(part);
    if (!this.take('firebase.storage')) this.expect('cloud.firestore');
    // The root block has no segments, so it consumes nothing of a path and passes all of it to its
    // nested blocks.
    const root = this.parseBlock([]);
    this.skipBlank();
    if (this.position < this.text.length) this.fail('the end of the file');
    return root;
  }

  private fail(expected: string): never {
    // Counts from 1. With the text "ab", a line break and "cd", position 4 lies after the "c" and
    // is reported as 2:2.
    const lines = this.text.slice(0, this.position).split('\n');
    const column = (lines.at(-1)?.length ?? 0) + 1;
    throw new Error(`${this.file}:${lines.length}:${column}: expected ${expected}`);
  }

  private skipBlank(): void {
    blank.lastIndex = this.position;
    this.position += blank.exec(this.text)?.[0].length ?? 0;
  }

  /**
   * Blanks are skipped even if the pattern then fails, so an error points at the unexpected token
   * and not at the space before it.
   */
  private match(pattern: RegExp): string | undefined {
    this.skipBlank();
    pattern.lastIndex = this.position;
    const found = pattern.exec(this.text)?.[0];
    this.position += found?.length ?? 0;
    return found;
  }

  private need(pattern: RegExp, expected: string): string {
    return this.match(pattern) ?? this.fail(expected);
  }

  /** Consumes the token if it comes next. A keyword must end at a word boundary. */
  private take(token: string): boolean {
    this.skipBlank();
    const end = this.position + token.length;
    // Without this, `in` would be taken from the start of a name such as `index`.
    const continues = /\w$/.test(token) && /\w/.test(this.text.charAt(end));
    if (!this.text.startsWith(token, this.position) || continues) return false;
    this.position = end;
    return true;
  }

  private expect(token: string): void {
    if (!this.take(token)) this.fail(token);
  }

  private parseBlock(segments: readonly Segment[]): MatchBlock {
    const permissions: Permission[] = [];
    const functions = new Map<string, RuleFunction>();
    const blocks: MatchBlock[] = [];
    this.expect('{');
    while (!this.take('}')) {
      if (this.take('match')) blocks.push(this.parseBlock(this.parseMatchPath()));
      else if (this.take('allow')) permissions.push(this.parsePermission());
      else if (this.take('function')) {
        const definition = this.parseFunction();
        // A later function of the same name in the block replaces the earlier one.
        functions.set(definition.name, definition);
      } else this.fail('match, allow, function or }');
    }
    return { segments, permissions, functions, blocks };
  }

  private parseMatchPath(): readonly Segment[] {
    // Read as one token, so a path cannot contain spaces. "/users/{uid}" gives the fixed part
    // `users` and the wildcard `uid`; "{document=**}" gives a wildcard for all that remains.
    const path = this.need(/(?:\/(?:\{\w+(?:=\*\*)?\}|[^\s/{}]+))+/y, 'a path');
    return path
      .slice(1)
      .split('/')
      .map((part): Segment => {
        const [, name, rest] = /^\{(\w+)(=\*\*)?\}$/.exec(part) ?? [];
        if (name === undefined) return { kind: 'fixed', text: part };
        return { kind: rest ? 'rest' : 'one', name };
      });
  }

  private parsePermission(): Permission {
    const operations: Operation[] = [];
    do {
      const start = this.position;
      const named = operationsOf.get(this.need(word, 'an operation'));
      if (!named) {
        // `need` has already moved past the unknown word. Going back to its start makes "allow
        // reed" report 4:11 and not 4:15.
        this.position = start;
        this.skipBlank();
        this.fail('an operation');
      }
      // `read` and `write` are stored as the operations they cover, so evaluation compares only
      // single operations.
      operations.push(...named);
    } while (this.take(','));
    this.expect(':');
    this.expect('if');
    const condition = this.parseExpression();
    this.expect(';');
    return { operations, condition };
  }

  private parseFunction(): RuleFunction {
    const name = this.need(word, 'a name');
    const parameters: string[] = [];
    this.expect('(');
    while (!this.take(')')) {
      parameters.push(this.need(word, 'a parameter'));
      this.take(',');
    }
    const variables: { name: string; value: Expression }[] = [];
    this.expect('{');
    // All `let` lines come before the one `return`, which is required.
    while (this.take('let')) {
      const variable = this.need(word, 'a name');
      this.expect('=');
      variables.push({ name: variable, value: this.parseExpression() });
      this.expect(';');
    }
    this.expect('return');
    const result = this.parseExpression();
    this.expect(';');
    this.expect('}');
    return { name, parameters, variables, result };
  }

  private parseExpression(): Expression {
    const condition = this.parseBinary(0);
    if (!this.take('?')) return condition;
    const yes = this.parseExpression();
    this.expect(':');
    // The last branch is again a full expression, so `a ? b : c ? d : e` groups as `a ? b : (c ? d
    // : e)`.
    return { kind: 'choice', condition, yes, no: this.parseExpression() };
  }

  /**
   * Each level reads its operands from the next higher one, and past the last level come the unary
   * operators. In `1 + 2 * 3`, the level of `+` gets `2 * 3` as its right operand. The loop groups
   * to the left: `8 - 3 - 2` is `(8 - 3) - 2`, which is 3.
   */
  private parseBinary(level: number): Expression {
    const choices = operators[level];
    if (!choices) return this.parseUnary();
    let left = this.parseBinary(level + 1);
    for (;;) {
      // `is` has the precedence of the comparisons, but a type name follows it instead of an
      // operand.
      if (choices.includes('==') && this.take('is')) {
        left = { kind: 'is', operand: left, type: this.need(word, 'a type') };
        continue;
      }
      // Takes the first choice that fits, so `<=` must be listed before `<`; otherwise `<` would
      // match and leave the `=` behind.
      const operator = choices.find((choice) => this.take(choice));
      if (!operator) return left;
      left = { kind: 'binary', operator, left, right: this.parseBinary(level + 1) };
    }
  }

  private parseUnary(): Expression {
    // The operand includes its members and calls, so `!a.b` negates `a.b`, while `!a == b`
    // compares `!a` with `b`.
    if (this.take('!')) return { kind: 'not', operand: this.parseUnary() };
    if (this.take('-')) return { kind: 'minus', operand: this.parseUnary() };
    let expression = this.parsePrimary();
    // Suffixes wrap what was read so far, so `a.b(c)[0]` is an index of a call on `a`.
    for (;;) {
      if (this.take('.')) {
        const name = this.need(word, 'a member');
        expression = this.take('(')
          ? { kind: 'call', object: expression, name, values: this.parseList(')') }
          : { kind: 'member', object: expression, name };
      } else if (this.take('[')) {
        expression = { kind: 'index', object: expression, index: this.parseExpression() };
        this.expect(']');
      } else return expression;
    }
  }

  private parseList(end: ')' | ']'): readonly Expression[] {
    const items: Expression[] = [];
    while (!this.take(end)) {
      // A comma must be followed by another item, so `[]` is valid and `[1,]` is not.
      if (items.length > 0) this.expect(',');
      items.push(this.parseExpression());
    }
    return items;
  }

  private parsePrimary(): Expression {
    if (this.take('(')) {
      const expression = this.parseExpression();
      this.expect(')');
      return expression;
    }
    if (this.take('[')) return { kind: 'list', items: this.parseList(']') };
    // A slash where an operand is due starts a path. After an operand, `parseBinary` takes it as a
    // division.
    if (this.take('/')) return this.parsePath();
    const quoted = this.match(/'(?:[^'\\]|\\.)*'|"(?:[^"\\]|\\.)*"/y);
    // The match still has its quotes, so even an empty text passes the check. The backslash of an
    // escape is dropped: 'it\'s' becomes it's.
    if (quoted) return { kind: 'literal', value: quoted.slice(1, -1).replaceAll(/\\(.)/g, '$1') };
    const digits = this.match(/\d+(?:\.\d+)?/y);
    if (digits) return { kind: 'literal', value: Number(digits) };
    const name = this.need(word, 'an expression');
    const constant = constants.get(name);
    if (constant !== undefined) return { kind: 'literal', value: constant };
    // A call without an object is looked up by name in the scopes, unlike the method calls that
    // `parseUnary` builds.
    if (this.take('(')) return { kind: 'call', name, values: this.parseList(')') };
    return { kind: 'name', name };
  }

  /** A path ends at the first segment that is not directly followed by a slash. */
  private parsePath(): Expression {
    const parts: Expression[] = [];
    do {
      if (this.take('$(')) {
        // The expression between `$(` and `)` is evaluated later and inserted as text, so
        // `/users/$(request.auth.uid)` gives "users/u1" for the caller u1.
        parts.push(this.parseExpression());
        this.expect(')');
      } else {
        parts.push({
          kind: 'literal',
          value: this.need(/\(default\)|[\w.-]+/y, 'a part of a path'),
        });
      }
    } while (this.text.charAt(this.position) === '/' && this.take('/'));
    return { kind: 'path', parts };
  }
}
