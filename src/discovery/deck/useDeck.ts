import { useDeferredValue, useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import { useDistanceOrigin } from '#/account/distanceOrigin'
import { placeValue } from '#/account/profileValues'
import { serverMsUntil } from '#/core/clock/serverClock'
import { useReturnOrReconnect } from '#/core/net/useReturnOrReconnect'
import { useSessionStore } from '#/core/session/sessionStore'
import { useTokenStore } from '#/core/session/tokens'
import { isInBackground, onBackground, onVisibilityChange } from '#/lib/foreground'
import { useBlocksStore } from '#/people/blocksStore'
import { useSamplePeople } from '#/people/loadSamplePeople'
import { cardRefillAt } from '#/rewards/cardsLeft'
import { useWalletStore } from '#/rewards/walletStore'
import { usePendingActionStore } from '../pendingActionStore'
import { AROUND_RETRY_MS, scopeParam, useAroundDeck } from './aroundDeck'
import { dealDeck } from './dealDeck'
import { deckFiltersKey, effectiveFilters, useDeckFiltersStore } from './deckFiltersStore'
import { createDeckPlay, type DeckStage, earlierDecision } from './deckPlay'
import { type DiscoveryScope, scopeCityId, useDiscoveryStore } from './discoveryStore'
import { remainingCards } from './pile'
import { saveCards } from './restoreCards'
import { withPauses } from './withPauses'

/** The next page is requested when this many cards are left. */
const RUNS_SHORT = 5
const COUNTRY: DiscoveryScope = { mode: 'country' }

/** Only gold members can search in a city or nearby. */
export function useEffectiveScope(): DiscoveryScope {
  const gold = useWalletStore((wallet) => wallet.gold)
  const stored = useDiscoveryStore(({ scope }) => scope)
  return gold ? stored : COUNTRY
}

/** The deck of the home tab: its people, and when new ones load. Components get the top card from `play`. */
export function useDeck(stage: DeckStage) {
  const gold = useWalletStore((wallet) => wallet.gold)
  const scope = useEffectiveScope()
  const filters = useDeckFiltersStore((deck) => deck.filters)
  const blocked = useBlocksStore(({ ids }) => ids)
  const muted = useBlocksStore((blocks) => blocks.muted)
  const home = useDistanceOrigin()
  // People are also loaded again when gold membership brings back a filter.
  const filtersKey = deckFiltersKey(effectiveFilters(filters, { gold, nearby: scope.mode === 'nearby' }))
  const [play] = useState(() => createDeckPlay(stage))
  const pages = useAroundDeck(scope, filtersKey, scopeCityId(scope), { decided: play.decided, onDealt: play.restart })
  const { live, key, people, ready, failed, stalled, hasMore, more, reload, refresh } = pages
  const samples = useSamplePeople()

  const out = useStore(play.store, (game) => game.out)
  const [parked, setParked] = useState(parkedPerson)
  const deal = dealDeck({
    people: live ? people : samples,
    hidden: [...blocked, ...muted],
    live,
    scope,
    // Deferred, so that a moving slider doesn't deal cards at every step.
    filters: useDeferredValue(filters),
    gold,
    from: scope.mode === 'nearby' ? scope.at : home,
    parked,
  })
  const next = useStore(play.store, (pile) => {
    const [top] = remainingCards(deal, pile)
    return !top ? 'none' : pile.out && earlierDecision(top.person.id) ? 'free' : 'costs'
  })
  const over = next === 'none'
  const renew = () => reload({ again: true })

  // When the server has the user's new place, the people near it are loaded.
  const move = useEffectEvent(() => live && reload({ keeps: false }))
  useEffect(() => placeValue.onChange(move), [])

  const sessionId = useTokenStore((tokens) => tokens.sessionId)
  const where = scope.mode === 'city' ? scope.cityId : scope.mode
  const sampled = live ? '' : `${where} ${filtersKey}`
  // biome-ignore lint/correctness/useExhaustiveDependencies: starts over with other samples, and for another user
  useEffect(() => play.restart(), [play, sampled, sessionId])
  useEffect(() => play.watch(), [play])

  const userId = useSessionStore((session) => session.userId)
  useEffect(() => {
    const wanted = userId ? parkedPerson() : null
    if (wanted === null) return
    setParked(wanted)
    play.restart()
  }, [userId, play])

  const runsShort = useEffectEvent(() => remainingCards(deal, play.store.getState()).length <= RUNS_SHORT)
  const dealt = deal.length
  // biome-ignore lint/correctness/useExhaustiveDependencies: checks again when people have left the deck
  useEffect(() => {
    if (!live || !people.length || !hasMore) return
    const look = () => void (runsShort() && more())
    look()
    const end = play.store.subscribe(look)
    const timer = stalled ? setInterval(look, AROUND_RETRY_MS + 100) : undefined
    return () => {
      end()
      clearInterval(timer)
    }
  }, [live, people, dealt, hasMore, stalled, more, play])

  const leave = useEffectEvent(() => {
    if (!live) return
    // Until the people of a new query or city have loaded, these are still the old ones.
    const lying = ready ? remainingCards(deal, play.store.getState()) : []
    saveCards(
      key,
      lying.map(({ person }) => person),
    )
  })
  useEffect(() => onBackground(() => leave()), [])

  // Retries a failed request when the network returns.
  useReturnOrReconnect(live && failed, () => (stalled ? more(true) : reload({ keeps: true })))

  /** With increasing pauses, because a wrong clock or an empty response could trigger it again and again. */
  const refill = useEffectEvent(() => {
    useWalletStore.getState().roll()
    renew()
  })
  const [refills] = useState(() => withPauses(() => refill()))
  const askRefill = refills.ask
  useEffect(() => refills.stop, [refills])
  useEffect(() => {
    if (!out && ready && people.length) refills.calm()
  }, [out, ready, people, refills])
  useEffect(() => {
    function look(): void {
      if (isInBackground()) return
      const refillAt = cardRefillAt(useWalletStore.getState())
      if (refillAt && !serverMsUntil(refillAt)) askRefill()
      else {
        useWalletStore.getState().roll()
        refresh()
      }
    }
    look()
    return onVisibilityChange(look)
  }, [askRefill, refresh])

  const grants = useWalletStore((wallet) => wallet.grantSeq)
  const [granted, setGranted] = useState(grants)
  const takeGrant = useEffectEvent(() => {
    if (over) renew()
  })
  useEffect(() => {
    if (grants === granted) return
    setGranted(grants)
    takeGrant()
  }, [grants, granted])

  /** More people may be available. */
  const comes = failed || (hasMore && !pages.empty && people.length > 0)
  const mayCome = live && (comes || pages.empty?.reason === 'quota')
  /** The next person needs a card, and none is left. */
  const lacksCards = out && (over ? mayCome : next === 'costs')
  const waits = live ? !ready || (over && comes) : over
  return {
    ...pages,
    /** The distance filter applies. */
    nearby: (pages.scope ?? scopeParam(scope)) === 'near',
    play,
    deal,
    scope,
    filters,
    gold,
    /** The state to show instead of the cards. */
    instead: lacksCards && (ready || !live) ? ('out' as const) : waits ? ('dealing' as const) : over ? ('out' as const) : null,
    /** A guest without an account, who has only sample people. */
    signedOut: !live && samples.length > 0,
    reason: lacksCards ? 'quota' : (pages.empty?.reason ?? 'none'),
    /** The server may have more people than the dealt ones. */
    mayCome,
    failed: failed && over,
    retry: stalled ? () => more(true) : renew,
    askRefill,
  }
}

function parkedPerson(): number | null {
  const id = usePendingActionStore.getState().action?.personId
  return typeof id === 'number' ? id : null
}

export type Deck = ReturnType<typeof useDeck>
