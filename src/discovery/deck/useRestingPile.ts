import { startTransition, useEffect, useState } from 'react'
import { isCardDragged } from './cardGesture'
import type { DeckGame } from './deckPlay'
import type { Pile } from './pile'

const RESTS_MS = 200
/** After quick decisions in a row, the update waits for a longer pause. In ms. */
const LEAFING = { within: 1200, restsMs: 650 }

/**
 * The pile once it has come to rest. The map, the clouds and other things that only follow the cards use it, so that they never slow down
 * quick swipes.
 */
export function useRestingPile(play: DeckGame): Pile {
  const [rest, setRest] = useState<Pile>(play.store.getState)
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    let changedAt = Number.NEGATIVE_INFINITY
    function checkRest(): void {
      clearTimeout(timer)
      if (isCardDragged() || play.isBusy()) timer = setTimeout(checkRest, RESTS_MS)
      // Always a new object, so that the clouds clear for each person.
      else startTransition(() => setRest({ ...play.store.getState() }))
    }
    const end = play.store.subscribe(() => {
      const now = performance.now()
      clearTimeout(timer)
      timer = setTimeout(checkRest, now - changedAt < LEAFING.within ? LEAFING.restsMs : RESTS_MS)
      changedAt = now
    })
    return () => {
      end()
      clearTimeout(timer)
    }
  }, [play])
  return rest
}
