import { Eye, Heart, type LucideIcon, MessageCircle } from 'lucide-react'
import type { Person } from '#/account/person'
import type { Tone } from '#/ui/kit/tones'

/** What a boost brings: somebody saw the card, liked it, wants to write. */
export type BoostKind = 'view' | 'like' | 'request'

export const BOOST_KIND_ICONS: Record<BoostKind, LucideIcon> = { view: Eye, like: Heart, request: MessageCircle }
export const BOOST_KIND_TONES: Record<BoostKind, Tone> = { view: 'brand', like: 'love', request: 'success' }

export interface BoostArrival {
  person: Person | null
  face: { id: number; name: string; src: string | null }
  at: number
}

/** A running boost as its sheet follows it. */
export interface BoostLive {
  lit: boolean
  from: number | null
  until: number | null
  views: number
  likes: number
  requests: number
  /** The latest who came. */
  arrivals: BoostArrival[]
  /** What an extension brings on top, in percent. */
  extendBonusPct: number
  /** The server has answered, or failed to. */
  ready: boolean
}

export const BOOST_LIVE_EMPTY: BoostLive = {
  lit: false,
  from: null,
  until: null,
  views: 0,
  likes: 0,
  requests: 0,
  arrivals: [],
  extendBonusPct: 0,
  ready: false,
}

/** How often the open sheet asks again. */
export const BOOST_REFRESH_MS = 60_000
/** Faces that who isn't a gold member sees once the boost is over, blurred. */
export const BOOST_FACES_MAX = 5

const RADIUS = 62
/** The ring of the time that is left, in a box of `size` by `size`. */
export const BOOST_RING = { size: 152, centre: 76, radius: RADIUS, stroke: 8, length: 2 * Math.PI * RADIUS, moveMs: 900 } as const

/** The dash offset that leaves as much of the ring as there is time. */
export const boostRingOffset = (left: number): number => BOOST_RING.length * (1 - Math.min(1, Math.max(0, left)))
