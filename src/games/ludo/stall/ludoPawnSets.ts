import { LUDO_SEAT_COLORS } from '../rules/ludoSeats'

/** The look of a player's pawns. */
export interface LudoPawnSet {
  id: string
  /** The folder with an image for each colour. */
  base: string
  /** Vertical position of the pawn's base, as a fraction of the image's height. */
  foot: number
  price: number
}

/** Width divided by height, for all pawn images. */
export const PAWN_RATIO = 308 / 512

const pawnSet = (id: string, foot: number, price: number): LudoPawnSet => ({ id, base: `/game/ludo/pawns/${id}`, foot, price })

/** In the shop's order. */
export const LUDO_PAWN_LIST: readonly LudoPawnSet[] = [
  { id: 'classic', base: '/game/ludo/sprites', foot: 0.729, price: 0 },
  pawnSet('crystal', 0.8667, 700),
  pawnSet('king', 0.8969, 900),
  pawnSet('astronaut', 0.8559, 1100),
  pawnSet('ninja', 0.8799, 1200),
  pawnSet('golden', 0.832, 1400),
]

export const pawnSetOf = (id: string): LudoPawnSet => LUDO_PAWN_LIST.find((pawns) => pawns.id === id) ?? LUDO_PAWN_LIST[0]!

export const pawnArt = ({ base }: LudoPawnSet, seat: number): string => `${base}/pawn_${LUDO_SEAT_COLORS[seat]}.webp`
