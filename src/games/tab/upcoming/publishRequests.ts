import type { TextKey } from '#/core/i18n/translate'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { ApiError } from '#/core/net/request/apiErrors'
import { failureText } from '#/core/net/request/failure'
import { type Fields, fieldsOf, numberOf, readList, textOf } from '#/lib/readFields'

/** The kinds of games that users can offer, in display order. */
export const PUBLISH_KINDS = ['duel', 'group', 'solo', 'board', 'sport', 'puzzle'] as const
export type PublishKind = (typeof PUBLISH_KINDS)[number]

export interface PublishWish {
  title: string
  maker: string
  kind: PublishKind
  /** Where the game can be played. */
  url: string | null
  about: string
}

/** The state of a game that a user has offered. */
export interface PublishRequest {
  id: number
  title: string
  state: 'pending' | 'accepted' | 'rejected'
  reason: string | null
}

const readRequest = (value: unknown): PublishRequest => {
  const { id, title, state, reason } = fieldsOf(value)
  return {
    id: numberOf(id) ?? 0,
    title: textOf(title) ?? '',
    state: state === 'accepted' || state === 'rejected' ? state : 'pending',
    reason: textOf(reason),
  }
}

/** Throws the errors of `apiRequest`. */
export async function sendPublishRequest(wish: PublishWish): Promise<PublishRequest> {
  const call = { method: 'POST', changes: ['games'], json: wish, once: true, isValidResponse: hasFields } as const
  return readRequest(fieldsOf(await apiRequest('/games/publish-requests', call)).data)
}

/** The user's own requests, the newest first. */
export const fetchPublishRequests = async (): Promise<PublishRequest[]> =>
  readList<Fields>(fieldsOf(await apiRequest('/games/publish-requests', { reads: ['games'] })).data, 'object').map(readRequest)

/** The raw input of the form. */
type Typed = Record<'title' | 'maker' | 'url' | 'about', string> & Pick<PublishWish, 'kind'>

export const MIN_ABOUT_LENGTH = 20

/** Most people type an address without `https://`. */
const withScheme = (url: string) => (url && !/^[a-z]+:/i.test(url) ? `https://${url}` : url)

/** Converts the input to a request. `wish` is null until it is complete. */
export function toPublishWish({ title, maker, kind, url, about }: Typed): { wish: PublishWish | null; isLinkWrong: boolean } {
  const wish = { title: title.trim(), maker: maker.trim(), kind, url: withScheme(url.trim()) || null, about: about.trim() }
  const isLinkWrong = wish.url !== null && !/^https:\/\/\S+\.\S/.test(wish.url)
  const complete = wish.title.length >= 2 && wish.maker.length >= 2 && wish.about.length >= MIN_ABOUT_LENGTH
  return { wish: complete && !isLinkWrong ? wish : null, isLinkWrong }
}

/** The message after a failed request. */
export function publishError(error: unknown): TextKey {
  if (error instanceof ApiError && error.code === 'pending_limit') return 'games.publish.limit'
  return error instanceof ApiError && error.status === 422 ? 'games.publish.invalid' : failureText(error)
}
