import { sampleId } from '#/core/net/request/sampleIds'
import type { Person } from '#/people/person'

/** By seat number. The names of pawn images and of the CSS variables `--kv-seat-…` contain these colours. */
export const LUDO_SEAT_COLORS = ['red', 'green', 'yellow', 'blue'] as const

export const seatColor = (seat: number): string => `var(--kv-seat-${LUDO_SEAT_COLORS[seat]})`

/** The user's default seat. The board is rotated so that their corner is at the bottom left. */
export const OWN_SEAT = 3

/** The seats in turn order. */
export const LUDO_SEAT_ORDER = { two: [OWN_SEAT, 1], four: [OWN_SEAT, 0, 1, 2] } as const

const BOT_PEOPLE = [9, 1, 4].map(sampleId)

/** The sample people who play as built-in opponents, by seat number. Others stand in for those who are missing. */
export function botsAt(samples: readonly Person[]): Person[] {
  const bots = BOT_PEOPLE.flatMap((id) => samples.find((person) => person.id === id) ?? [])
  return [...bots, ...samples.filter((person) => !bots.includes(person))]
}

/** Number of quarter turns that bring a seat to the bottom left corner. */
export const spinFor = (seat: number): number => (OWN_SEAT - seat + 4) % 4

/** The corners of the screen, clockwise from the top left. */
const LUDO_CORNERS = ['top-left', 'top-right', 'bottom-right', 'bottom-left'] as const
export type LudoCorner = (typeof LUDO_CORNERS)[number]
export const cornerOf = (seat: number, spin: number): LudoCorner => LUDO_CORNERS[(seat + spin) % 4]!

const COINS = { two: [100, 25], four: [100, 45, 18, 6] }
const XP = [80, 45, 25, 15]

/** Rewards for a game against the built-in opponents. */
export const ludoEndCoins = (seats: number, place: number): number => COINS[seats === 2 ? 'two' : 'four'][place - 1] ?? 0
export const ludoEndXp = (place: number): number => XP[place - 1] ?? 0
