export function parseReplyBody(text: string): unknown {
  if (!text) return null
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** A page of a proxy or captive portal. The server itself always answers with JSON. */
export const isPage = (value: unknown): boolean => typeof value === 'string' && value.trimStart().startsWith('<')
