import { useMyAvatar, useMyName, useMySeal } from '#/account/ownIdentity'
import { useT } from '#/core/i18n/hooks'
import type { Seal } from '#/core/rules/seal'
import type { StyleLook } from '#/core/rules/styleCatalogue'
import type { Person } from '#/people/person'
import { levelOf, useProgressStore } from '#/rewards/level/progressStore'
import { useMyStyle } from '#/rewards/style/styleStore'
import { useWalletStore } from '#/rewards/walletStore'
import { sealOfPerson } from '#/ui/identity/someone'
import { LUDO_SEAT_COLORS, seatColor } from '../rules/ludoSeats'

/** A player as the table shows them. */
export interface LudoPlayer {
  seat: number
  name: string
  src?: string
  fallback?: string
  color: string
  seal: Seal | null
  level: number
  gold: boolean
  /** Their aura and name colour. */
  style?: StyleLook | null
  /** Null for the user, and for built-in players without a profile. */
  person: Person | null
  me: boolean
}

interface Seated {
  /** By seat number. */
  people: readonly (Person | null | undefined)[]
  /** The user's own seat; null for spectators. */
  own: number | null
  /** In a match on the server, built-in players aren't named after their colour. */
  online: boolean
}

/** By seat number. */
export function useLudoPlayers({ people, own, online }: Seated): LudoPlayer[] {
  const t = useT()
  const name = useMyName()
  const face = useMyAvatar()
  const seal = useMySeal()
  const xp = useProgressStore((progress) => progress.xp)
  const gold = useWalletStore((wallet) => wallet.gold)
  const style = useMyStyle()
  return LUDO_SEAT_COLORS.map((color, seat) => {
    const place = { seat, color: seatColor(seat) }
    if (seat === own) return { ...place, ...face, name, seal, gold, style, level: levelOf(xp).level, person: null, me: true }
    const person = people[seat] ?? null
    return {
      ...place,
      name: person?.name || t(online ? 'ludo.player.house' : `ludo.player.${color}`),
      src: person?.photos[0] || undefined,
      fallback: person?.fallback || undefined,
      seal: person && sealOfPerson(person),
      gold: person?.gold ?? false,
      style: person?.style,
      level: person?.level ?? 1,
      person,
      me: false,
    }
  })
}
