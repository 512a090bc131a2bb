/** The service's statuses, each with its RPC code and HTTP status. */
const statuses = {
  INVALID_ARGUMENT: { code: 3, http: 400 },
  NOT_FOUND: { code: 5, http: 404 },
  ALREADY_EXISTS: { code: 6, http: 409 },
  PERMISSION_DENIED: { code: 7, http: 403 },
  FAILED_PRECONDITION: { code: 9, http: 400 },
  UNIMPLEMENTED: { code: 12, http: 501 },
  INTERNAL: { code: 13, http: 500 },
  UNAUTHENTICATED: { code: 16, http: 401 },
} as const;

export type Status = keyof typeof statuses;

/** A failed request, in the error format that the clients understand. */
export class ServiceError extends Error {
  constructor(
    readonly status: Status,
    message: string,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }

  get http(): number {
    return statuses[this.status].http;
  }

  get code(): number {
    return statuses[this.status].code;
  }

  /** The response body, or the message on a stream. */
  get body() {
    return { error: { code: this.code, message: this.message, status: this.status } };
  }
}

export type Log = (message: string) => void;

/** Converts any error for the client. Unexpected errors are logged and reported only as INTERNAL. */
export function toServiceError(error: unknown, log: Log): ServiceError {
  if (error instanceof ServiceError) return error;
  log(`Embedded cloud: ${error instanceof Error ? (error.stack ?? error.message) : String(error)}`);
  return new ServiceError('INTERNAL', 'The request could not be handled.', { cause: error });
}
