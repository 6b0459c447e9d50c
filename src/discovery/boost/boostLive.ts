import { Eye, Heart, type LucideIcon, MessageCircle } from 'lucide-react'
import { serverNow } from '#/core/clock/serverClock'
import { useLoad } from '#/core/net/reading/useLoad'
import { apiRequest } from '#/core/net/request/apiClient'
import { useHasSession } from '#/core/session/tokens'
import { clamp } from '#/lib/clamp'
import { fieldsOf, numberOf, optionalList } from '#/lib/readFields'
import { HOUR, MINUTE } from '#/lib/time'
import { isBlocked } from '#/people/blocked'
import { type ApiUser, type Person, toPerson } from '#/people/person'
import type { Tone } from '#/ui/kit/tones'

const REFRESH_MS = MINUTE

/** The results of a boost: someone saw the card, liked it, or wants to write. */
export type BoostKind = 'view' | 'like' | 'request'

export const BOOST_KIND_ICONS: Record<BoostKind, LucideIcon> = { view: Eye, like: Heart, request: MessageCircle }
export const BOOST_KIND_TONES: Record<BoostKind, Tone> = { view: 'brand', like: 'love', request: 'success' }

/** A person who has seen the user's card during a boost. */
export interface BoostArrival {
  person: Person
  at: number
}

/** A boost's data for its sheet. */
interface BoostLive {
  from: number | null
  until: number | null
  views: number
  likes: number
  requests: number
  /** Newest first. */
  arrivals: readonly BoostArrival[]
  ready: boolean
}

const EMPTY: BoostLive = { from: null, until: null, views: 0, likes: 0, requests: 0, arrivals: [], ready: false }

export function parseBoost(response: unknown): BoostLive {
  const { from, until, views, likes, requests, faces } = fieldsOf(response)
  return {
    from: numberOf(from),
    until: numberOf(until),
    views: numberOf(views) ?? 0,
    likes: numberOf(likes) ?? 0,
    requests: numberOf(requests) ?? 0,
    arrivals: optionalList<{ user?: unknown; at?: unknown }>(faces, 'object').flatMap(({ user, at }) => {
      const someone = fieldsOf(user) as unknown as ApiUser
      return numberOf(someone.id) === null || numberOf(at) === null || isBlocked(someone.id)
        ? []
        : [{ person: toPerson(someone), at: at as number }]
    }),
    ready: true,
  }
}

/** The user's boost, requested every minute while its sheet is open. When the sheet reopens, it first shows the previous data. */
export function useBoostLive(open: boolean) {
  const signedIn = useHasSession()
  const {
    data,
    failed,
    reload: again,
  } = useLoad(open && signedIn && (async () => parseBoost(await apiRequest('/me/boost', { reads: ['wallet'] }))), [], {
    every: REFRESH_MS,
  })
  return { ...(data ?? EMPTY), failed, again }
}

/** The elapsed time and the duration of a boost, in ms. Without an end, returns fixed values for the display. */
export function boostProgress(from: number | null, until: number | null, now = serverNow()): { elapsed: number; span: number } {
  if (until === null) return { elapsed: 22 * MINUTE, span: HOUR }
  const start = from ?? until - HOUR
  const span = Math.max(MINUTE, until - start)
  return { elapsed: clamp(now - start, 0, span), span }
}

/** The sheet updates a few times soon after the start, and then every 18 s. */
const FIRST_TICKS = [2500, 8000, 14_000]
const CALM = 18_000
const MIN_PAUSE_MS = 400

export function msToNextTick(elapsed: number): number {
  const last = FIRST_TICKS.at(-1)!
  const next = FIRST_TICKS.find((tick) => tick > elapsed) ?? last + (Math.floor((elapsed - last) / CALM) + 1) * CALM
  return Math.max(MIN_PAUSE_MS, next - elapsed)
}
