/** The id of a match, table or invitation, for use in a request's path. It may come from a link, so anything else is refused. */
export function wireId(id: number | string): string {
  const text = String(id)
  if (!/^[1-9]\d{0,15}$/.test(text)) throw new RangeError(`no number of a match or table: ${text.slice(0, 20)}`)
  return text
}
