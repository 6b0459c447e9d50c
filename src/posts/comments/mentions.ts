import { useSearch } from '#/core/net/reading/useSearch'
import { cutText } from '#/core/text/cutText'
import { useIsBlocked } from '#/people/blocked'
import { searchPeople } from '#/people/searchPeople'
import type { CommentThread } from './commentThreads'

export const COMMENT_MAX_CHARS = 300

const MAX_HITS = 5

export interface Mentionable {
  id: number
  username: string
  name: string
  photo: string
  fallback: string
}

/** The text between the last @ and the caret; null if no mention is being typed. */
export const mentionQuery = (text: string, caret: number): string | null =>
  /(?:^|\s)@([\p{L}\w.]*)$/u.exec(text.slice(0, caret))?.[1] ?? null

/** Replaces the typed part of a mention with the whole username. Returns the new text and caret. */
export function withMention(text: string, caret: number, username: string): { text: string; caret: number } {
  const query = mentionQuery(text, caret) ?? ''
  const before = `${text.slice(0, caret - query.length - 1)}@${username} `
  const whole = cutText(before + text.slice(caret), COMMENT_MAX_CHARS)
  return { text: whole, caret: Math.min(before.length, whole.length) }
}

const NOBODY: readonly Mentionable[] = []

/** Suggestions for a mention: first people who have commented on the post, then others that the server finds by this name. */
export function useMentionHits(text: string, caret: number, { ids, by }: CommentThread): readonly Mentionable[] {
  const query = mentionQuery(text, caret)
  const isBlocked = useIsBlocked()
  const { found } = useSearch(query && query.length >= 2 ? query : null, (signal) => searchPeople(query!, signal))

  if (query === null) return NOBODY
  const start = query.toLowerCase()
  const writers = ids.flatMap((place) => {
    const line = by[place]
    if (!line || line.removed || line.mine || !line.author.username.toLowerCase().startsWith(start)) return []
    const { id, username, name, avatar, fallback } = line.author
    return { id, username, name, photo: avatar, fallback }
  })
  const others = (found?.people ?? []).map(({ id, name, photos, fallback }) => {
    return { id, username: found!.handles[id] ?? '', name, photo: photos[0] ?? '', fallback }
  })
  const known = new Map<string, Mentionable>()
  for (const person of [...writers, ...others])
    if (person.username && !isBlocked(person.id) && !known.has(person.username)) known.set(person.username, person)
  return [...known.values()].slice(0, MAX_HITS)
}
