import { useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import { placeValue } from '#/account/profileValues'
import { serverMsUntil } from '#/core/clock/serverClock'
import { useReturnOrReconnect } from '#/core/net/connection/useReturnOrReconnect'
import { isInBackground, onVisibilityChange } from '#/lib/foreground'
import { SECOND } from '#/lib/time'
import { cardRefillAt } from '#/rewards/cardsLeft'
import { useWalletStore } from '#/rewards/walletStore'
import type { AroundDeck } from './aroundDeck'
import type { PersonCard } from './dealDeck'
import type { DeckGame } from './deckPlay'
import { remainingCards } from './pile'
import { withPauses } from './withPauses'

/** The next page is requested when this many cards are left. */
const RUNS_SHORT = 5

/**
 * Loads more people for the deck:
 *
 * | when | what |
 * |---|---|
 * | few cards are left | the next page |
 * | everybody was seen | the first page, which says whether filters hide more people |
 * | a request has failed, and the network or the user returns | the same again |
 * | the user's place has changed | other people |
 * | the user returns, and the people are old | the first page, below the current cards |
 * | the user's cards were refilled, or they got some after the last person | the first page |
 */
export function useDeckLoading(pages: AroundDeck, play: DeckGame, deal: readonly PersonCard[]) {
  const { live, people, ready, failed, stalled, hasMore, empty, more, reload, refresh, lookForNewcomers } = pages
  const countCards = () => remainingCards(deal, play.store.getState()).length
  const reloadDeck = () => reload({ again: true })

  const isRunningShort = useEffectEvent(() => countCards() <= RUNS_SHORT)
  const dealt = deal.length
  // biome-ignore lint/correctness/useExhaustiveDependencies: checks again when people have left the deck
  useEffect(() => {
    if (!live || !people.length || !hasMore) return
    const loadIfShort = () => void (isRunningShort() && more())
    loadIfShort()
    const stop = play.store.subscribe(loadIfShort)
    // After a failure, `more` itself waits for some seconds.
    const timer = stalled ? setInterval(loadIfShort, SECOND) : undefined
    return () => {
      stop()
      clearInterval(timer)
    }
  }, [live, people, dealt, hasMore, stalled, more, play])

  const isOver = useStore(play.store, (pile) => !remainingCards(deal, pile).length)
  // Quietly, because the cards of this run can be shown again meanwhile.
  const askForMore = useEffectEvent(() => void (live && people.length && !hasMore && !empty && lookForNewcomers()))
  useEffect(() => {
    if (isOver) askForMore()
  }, [isOver])

  useReturnOrReconnect(live && failed, () => (stalled ? more(true) : reload({ keeps: true })))

  const reloadPlace = useEffectEvent(() => live && reload({ keeps: false }))
  useEffect(() => placeValue.onChange(reloadPlace), [])

  const reloadIfEmpty = useEffectEvent(() => {
    if (!countCards()) reloadDeck()
  })
  useEffect(() => useWalletStore.subscribe(({ grantSeq }, before) => grantSeq !== before.grantSeq && reloadIfEmpty()), [])

  const refillCards = useEffectEvent(() => {
    useWalletStore.getState().roll()
    reloadDeck()
  })
  /** With increasing pauses, because a wrong clock or an empty response could trigger it again and again. */
  const [refills] = useState(() => withPauses(() => refillCards()))
  const out = useStore(play.store, (pile) => pile.out)
  useEffect(() => {
    if (!out && ready && people.length) refills.resetPause()
  }, [out, ready, people, refills])
  useEffect(() => {
    function checkRefill(): void {
      if (isInBackground()) return
      const refillAt = cardRefillAt(useWalletStore.getState())
      if (refillAt && !serverMsUntil(refillAt)) refills.schedule()
      else {
        useWalletStore.getState().roll()
        refresh()
      }
    }
    checkRefill()
    return onVisibilityChange(checkRefill)
  }, [refills, refresh])
  useEffect(() => refills.stop, [refills])

  return { retry: stalled ? () => more(true) : reloadDeck, askRefill: refills.schedule }
}
