// What a call answers when it fails: one error type, and the body and status that each kind of failure gets.
import { create } from '@bufbuild/protobuf';
import { CommonErrorCode, ErrorCategory, ErrorSchema } from '../../src/schema/gen/common/v1/common_pb';

const kinds = {
  invalid: kind(400, ErrorCategory.INVALID_ARGUMENT, CommonErrorCode.INVALID_ARGUMENT),
  /** Only for a token that is missing, expired or revoked: the client answers it by a refresh and a repetition. */
  unauthenticated: kind(401, ErrorCategory.UNAUTHENTICATED, CommonErrorCode.UNAUTHENTICATED),
  forbidden: kind(403, ErrorCategory.PERMISSION_DENIED, CommonErrorCode.PERMISSION_DENIED),
  notFound: kind(404, ErrorCategory.NOT_FOUND, CommonErrorCode.NOT_FOUND),
  conflict: kind(409, ErrorCategory.CONFLICT, CommonErrorCode.CONFLICT),
  alreadyExists: kind(409, ErrorCategory.ALREADY_EXISTS, CommonErrorCode.ALREADY_EXISTS),
  tooLarge: kind(413, ErrorCategory.INVALID_ARGUMENT, CommonErrorCode.VALIDATION_FAILED),
  unsupportedType: kind(415, ErrorCategory.INVALID_ARGUMENT, CommonErrorCode.INVALID_ARGUMENT),
  rateLimited: kind(429, ErrorCategory.RATE_LIMITED, CommonErrorCode.RATE_LIMITED, true),
  internal: kind(500, ErrorCategory.INTERNAL, CommonErrorCode.INTERNAL_ERROR, true),
  unavailable: kind(503, ErrorCategory.UNAVAILABLE, CommonErrorCode.UNAVAILABLE, true),
};

function kind(status: number, category: ErrorCategory, commonCode: CommonErrorCode, retryable = false) {
  return { status, category, commonCode, retryable };
}

export type ErrorKind = keyof typeof kinds;

/** Raise it from a handler: the client compares `code` and shows `message` to the user. */
export class Failure extends Error {
  readonly kind: ErrorKind;
  readonly code: string;
  readonly metadata: Record<string, string>;

  constructor(kind: ErrorKind, code: string, message: string, metadata: Record<string, string> = {}) {
    super(message);
    this.kind = kind;
    this.code = code;
    this.metadata = metadata;
  }

  get status(): number {
    return kinds[this.kind].status;
  }

  /** The same failure as a message: the body of a failed call, or part of a live channel's last frame. */
  toMessage(traceId: string) {
    const { category, commonCode, retryable } = kinds[this.kind];
    return create(ErrorSchema, {
      code: this.code,
      message: this.message,
      retryable,
      category,
      commonCode,
      metadata: this.metadata,
      traceId,
    });
  }
}

export function tooSoon(waitMs: number): Failure {
  // Two at least: "1 seconds" is wrong in most languages.
  const seconds = String(Math.max(2, Math.ceil(waitMs / 1000)));
  return new Failure('rateLimited', 'RATE_LIMITED', `Please wait ${seconds} seconds and try again.`, {
    retry_after_seconds: seconds,
  });
}

/** An error that tells the person who starts the service what to do; shown without a stack. */
export class StartError extends Error {}
