import { bestBox, holdOptions } from '../advice/yahtzeeAdvice'
import type { YahtzeeBox } from '../rules/yahtzeeScore'
import { THROWS, type YahtzeeSeat } from '../rules/yahtzeeSeat'

/** The built-in opponent's next move: a box to fill, or the dice to hold while it throws the others. */
type BotMove = { box: YahtzeeBox } | { held: readonly boolean[] }

/** With less skill, it passes over the best dice to hold more often. It always chooses the best box. */
export function botMove({ player: { card, rolls }, dice }: YahtzeeSeat, skill: number, random: () => number): BotMove {
  if (!dice) return { held: [] }
  if (rolls < THROWS) {
    const options = holdOptions(card, dice, THROWS - rolls)
    let chosen = 0
    while (chosen < Math.min(3, options.length - 1) && random() > skill) chosen++
    const { held } = options[chosen]!
    if (!held.every(Boolean)) return { held }
  }
  return { box: bestBox(card, dice) }
}
