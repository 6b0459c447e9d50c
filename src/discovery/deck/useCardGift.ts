import { useEffect, useState } from 'react'
import type { GiftDef } from '#/core/rules/giftTiers'
import type { Person } from '#/people/person'
import { CARD_GIFT_HINTS, giftById, giftsFor } from '#/rewards/gifts/gifts'
import { isAtPath } from '#/ui/navigation/navigation'
import { isCardDragged } from './cardGesture'

const STEP_MS = 3600
/** After these steps, it stays on the first gift. */
const STEPS = 4

/** Suggests gifts for the person on top, a different one every few seconds. */
export function useCardGift(person: Person | null): GiftDef | null {
  const [shown, setShown] = useState({ id: person?.id, step: 0 })
  if (shown.id !== person?.id) setShown({ id: person?.id, step: 0 })
  const id = person?.id
  useEffect(() => {
    if (id === undefined) return
    let step = 0
    const timer = setInterval(() => {
      // On a hidden tab, each new picture would request frames for a second.
      if (isCardDragged() || document.hidden || !isAtPath('/')) return
      step += 1
      setShown({ id, step })
      if (step === STEPS) clearInterval(timer)
    }, STEP_MS)
    return () => clearInterval(timer)
  }, [id])
  if (!person) return null
  const gifts = giftsFor(CARD_GIFT_HINTS, person.gender)
  return giftById(gifts[shown.step % STEPS]) ?? null
}
