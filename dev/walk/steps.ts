import { mulberry32 } from '#/lib/mulberry32'
import { SECOND } from '#/lib/time'
import { AREAS, DEEDS } from './deeds'
import { openScreens, type Phone } from './phone'
import type { Town } from './town'
import { TROUBLES } from './troubles'

export interface Step {
  /** The number of a phone. */
  who: number
  /** A deed, a trouble, or one of the pauses below. */
  what: string
  /** A random number, with which the step chooses among what is there at that moment. */
  n: number
  /** Pause after the step, in ms. With 0, the next step comes before any response. */
  wait: number
}

const PAUSES: Record<string, (town: Town, who: number) => unknown> = {
  looksAround: ({ phones }, who) => void openScreens(phones[who]!),
  arrives: (town) => town.waitUntilSettled(),
}

const WAITS = [0, 0, SECOND / 4, SECOND, SECOND, 5 * SECOND]

/**
 * Random steps with only a few kinds of deeds and troubles, so that these often coincide. The same seed gives the same steps. `trouble`: one
 * that must be among them.
 */
export function createWay(seed: number, length: number, trouble?: string): Step[] {
  const random = mulberry32(seed)
  const number = (below: number) => Math.floor(random() * below)
  const pick = <T>(list: readonly T[]): T => list[number(list.length)]!
  const area = Object.keys(pick(AREAS))
  const deeds = Array.from({ length: 2 + number(3) }, () => pick(number(3) ? area : Object.keys(DEEDS)))
  const troubles = Array.from({ length: 1 + number(2) }, () => pick(Object.keys(TROUBLES)))
  if (trouble) troubles[0] = trouble
  const kinds = [deeds, deeds, deeds, troubles, Object.keys(PAUSES)]
  return Array.from({ length }, () => ({ who: number(3), what: pick(pick(kinds)), n: number(1 << 16), wait: pick(WAITS) }))
}

export async function takeStep(town: Town, { who, what, n, wait }: Step): Promise<void> {
  const deed = DEEDS[what]
  const isActing = ({ user }: Phone, at: number) =>
    at === who || town.together === 'everybody' || (town.together === 'person' && user === town.phones[who]!.user)
  if (!deed) await (TROUBLES[what] ?? PAUSES[what])!(town, who, n)
  else
    for (let times = town.isUndecided ? 2 : 1; times; times--) {
      for (const [at, phone] of town.phones.entries()) {
        if (!isActing(phone, at)) continue
        const note = town.wishes.recordTap(at, phone)
        town.runInBackground(
          phone.runOnPhone(() => deed(phone, n, town)),
          (wished) => note(wished ?? {}),
        )
      }
      if (times > 1) await town.advanceTime(SECOND / 2)
    }
  await town.advanceTime(wait)
  town.blocks.checkPhones(town.phones)
}
