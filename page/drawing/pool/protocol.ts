/** Functions that a worker runs, by name. Inputs and results must survive structured cloning. */
export type TaskTable = Readonly<Record<string, (input: never) => unknown>>;

export type TaskInput<Task> = Task extends (input: infer Input) => unknown ? Input : never;
export type TaskResult<Task> = Task extends (input: never) => infer Result
  ? Awaited<Result>
  : never;

export interface TaskRequest {
  readonly name: string;
  readonly input: unknown;
}

export type TaskResponse = { readonly result: unknown } | { readonly error: unknown };
