import { rmSync } from 'node:fs';

export type SqlValue = string | number | null;

/** An SQLite file, opened exclusively by this process. */
export interface Database {
  run(sql: string, ...values: SqlValue[]): void;
  /** Returns the selected rows. The caller supplies a row type that matches the columns. */
  all<Row>(sql: string, ...values: SqlValue[]): Row[];
  /** Runs `work` atomically, rolling back if it throws. */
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
  // Commits reach the disk before they are acknowledged. WAL without shared memory is the only mode that both
  // drivers support, and it requires exclusive locking.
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
        try {
          connection.exec('ROLLBACK');
        } catch {
          // On a full disk SQLite has rolled back already.
        }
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

/** Opens the file with `node:sqlite`. Returns undefined on Node versions without it. */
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
  // This driver's lock is a folder, which survives a killed process. Only one instance runs per user-data
  // folder, so any lock found at startup is stale.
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
