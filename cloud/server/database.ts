import { rmSync } from 'node:fs';

export type SqlValue = string | number | null;

/** One SQLite file, held by this process alone. */
export interface Database {
  run(sql: string, ...values: SqlValue[]): void;
  /** The rows that a statement selects; the caller names their type as the statement lists its columns. */
  all<Row>(sql: string, ...values: SqlValue[]): Row[];
  /** All that `work` writes is stored, or nothing of it. */
  transaction<Result>(work: () => Result): Result;
  close(): void;
}

interface Statement {
  run(values: SqlValue[]): void;
  all(values: SqlValue[]): unknown[];
  finalize(): void;
}

interface Connection {
  exec(sql: string): void;
  prepare(sql: string): Statement;
  close(): void;
}

export async function openDatabase(file: string): Promise<Database> {
  const connection = openBuiltIn(file) ?? (await openWebAssembly(file));
  // A commit is on the disk before it is acknowledged. The journal without shared memory is the only kind that both
  // drivers know, and it asks for a single owner.
  connection.exec(
    'PRAGMA locking_mode=EXCLUSIVE; PRAGMA journal_mode=WAL; PRAGMA synchronous=FULL;',
  );
  return withStatements(connection);
}

function withStatements(connection: Connection): Database {
  const statements = new Map<string, Statement>();
  const prepared = (sql: string): Statement => {
    const statement = statements.get(sql) ?? connection.prepare(sql);
    statements.set(sql, statement);
    return statement;
  };
  return {
    run: (sql, ...values) => prepared(sql).run(values),
    all: <Row>(sql: string, ...values: SqlValue[]) => prepared(sql).all(values) as Row[],
    transaction(work) {
      connection.exec('BEGIN IMMEDIATE');
      try {
        const result = work();
        connection.exec('COMMIT');
        return result;
      } catch (error) {
        connection.exec('ROLLBACK');
        throw error;
      }
    },
    close() {
      for (const statement of statements.values()) statement.finalize();
      connection.close();
    },
  };
}

interface BuiltInStatement {
  run(...values: SqlValue[]): unknown;
  all(...values: SqlValue[]): unknown[];
}

interface BuiltInSqlite {
  DatabaseSync: new (file: string) => {
    exec(sql: string): void;
    prepare(sql: string): BuiltInStatement;
    close(): void;
  };
}

/** The driver of newer Nodes, or undefined where Node has none. */
function openBuiltIn(file: string): Connection | undefined {
  const sqlite = process.getBuiltinModule('node:sqlite') as unknown as BuiltInSqlite | undefined;
  if (!sqlite) return undefined;
  const database = new sqlite.DatabaseSync(file);
  return {
    exec: (sql) => database.exec(sql),
    prepare(sql) {
      const statement = database.prepare(sql);
      return {
        run: (values) => void statement.run(...values),
        all: (values) => statement.all(...values),
        finalize() {},
      };
    },
    close: () => database.close(),
  };
}

async function openWebAssembly(file: string): Promise<Connection> {
  const { default: sqlite } = await import('node-sqlite3-wasm');
  // This driver locks with a folder, which outlives a killed process. The program runs once for each user-data
  // folder, so whatever lies there at start is stale.
  rmSync(`${file}.lock`, { recursive: true, force: true });
  const database = new sqlite.Database(file);
  return {
    exec: (sql) => database.exec(sql),
    prepare(sql) {
      const statement = database.prepare(sql);
      return {
        run: (values) => void statement.run(values),
        all: (values) => statement.all(values),
        finalize: () => statement.finalize(),
      };
    },
    close: () => database.close(),
  };
}
