import { startTransition, useEffect, useState } from 'react'
import { isCardDragged } from './cardGesture'
import type { DeckGame } from './deckPlay'
import type { Pile } from './pile'

const RESTS_MS = 200
/** Who decides on one card after the other is followed when they pause. */
const LEAFING = { within: 1200, restsMs: 650 }

/** How the cards lie once they have come to rest. The map, the clouds and whatever else follows from afar never hold up a quick hand. */
export function useRest(play: DeckGame): Pile {
  const [rest, setRest] = useState<Pile>(play.store.getState)
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    let changedAt = Number.NEGATIVE_INFINITY
    function look(): void {
      clearTimeout(timer)
      if (isCardDragged() || play.isBusy()) timer = setTimeout(look, RESTS_MS)
      // Another object each time: the air clears over everybody anew.
      else startTransition(() => setRest({ ...play.store.getState() }))
    }
    const end = play.store.subscribe(() => {
      const now = performance.now()
      clearTimeout(timer)
      timer = setTimeout(look, now - changedAt < LEAFING.within ? LEAFING.restsMs : RESTS_MS)
      changedAt = now
    })
    return () => {
      end()
      clearTimeout(timer)
    }
  }, [play])
  return rest
}
