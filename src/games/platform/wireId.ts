import { ApiError } from '#/core/net/request/apiErrors'

/** The id of a match, table or invitation, for use in a request's path. It may come from a link, and anything else doesn't exist. */
export function wireId(id: number | string): string {
  const text = String(id)
  if (!/^[1-9]\d{0,15}$/.test(text)) throw new ApiError(404, null)
  return text
}
