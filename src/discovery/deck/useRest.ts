import { startTransition, useEffect, useState } from 'react'
import { isCardDragged } from './cardGesture'
import type { DeckGame } from './deckPlay'

const RESTS_MS = 260

/** Which card is on top once the cards have come to rest. The map, the clouds and whatever else follows from afar never hold up a quick hand. */
export function useRest(play: DeckGame): { cursor: number } {
  const [rest, setRest] = useState(() => ({ cursor: play.store.getState().cursor }))
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    function look(): void {
      clearTimeout(timer)
      if (isCardDragged() || play.isBusy()) timer = setTimeout(look, RESTS_MS)
      // Another object each time: the air clears over everybody anew.
      else startTransition(() => setRest({ cursor: play.store.getState().cursor }))
    }
    const end = play.store.subscribe(() => {
      clearTimeout(timer)
      timer = setTimeout(look, RESTS_MS)
    })
    return () => {
      end()
      clearTimeout(timer)
    }
  }, [play])
  return rest
}
