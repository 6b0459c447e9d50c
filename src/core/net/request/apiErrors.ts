import { fieldsOf, textOf } from '#/lib/readFields'
import { isPage } from './replyBody'

/** The server has answered with an error. */
export class ApiError extends Error {
  /** An earlier response to the same operation was lost, so it may have been done already. */
  isRepeated = false

  constructor(
    readonly status: number,
    readonly body: unknown,
  ) {
    super(`api ${status}`)
  }

  /** See `InvalidResponseError`. */
  get isForeign(): boolean {
    return this.status < 500 && isPage(this.body)
  }

  /** The server's error code, such as `insufficient_balance`. */
  get code(): string | null {
    return textOf(fieldsOf(this.body).error)
  }
}

/** A response that isn't the expected one: a proxy's page, or JSON without the required fields. */
export class InvalidResponseError extends Error {
  constructor(
    message: string,
    /** Somebody between the phone and the server has answered, such as the login page of a hotel's network. */
    readonly isForeign = false,
  ) {
    super(message)
  }
}

/** The phone was offline, so this request hasn't left it. */
export class UnsentError extends Error {
  /** As for `ApiError`. */
  isRepeated = false
}

/** Statuses of an expired session, a timeout, or a rate limit. They don't say that the request itself was refused. */
const RETRYABLE_STATUSES = [401, 408, 425, 429]
const TOO_LARGE = 413
const TOO_MANY_REQUESTS = 429

/**
 * Whether the server has refused the request for good. After any other error it may have been executed, perhaps in an earlier attempt whose
 * response was lost, and must be repeated with the same key.
 */
export function isRefusal(error: unknown): error is ApiError {
  if (!(error instanceof ApiError)) return false
  const { status, body } = error
  // Proxies also limit the size of requests, and answer with their own page.
  return status === TOO_LARGE || (status < 500 && !RETRYABLE_STATUSES.includes(status) && !isPage(body))
}

/** A rate limit. Only for screens that must explain it; it doesn't decide anything about the request. */
export const isRateLimited = (error: unknown): boolean =>
  error instanceof ApiError && error.status === TOO_MANY_REQUESTS && !isPage(error.body)
