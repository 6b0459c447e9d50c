import { useDeferredValue, useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import { useDistanceFromMe } from '#/account/distanceOrigin'
import { useSessionStore } from '#/core/session/sessionStore'
import { useTokenStore } from '#/core/session/tokens'
import { onBackground } from '#/lib/foreground'
import { useBlocksStore } from '#/people/blocksStore'
import { useSamplePeople } from '#/people/loadSamplePeople'
import { useWalletStore } from '#/rewards/walletStore'
import { usePendingActionStore } from '../pendingActionStore'
import { scopeParam, useAroundDeck } from './aroundDeck'
import { dealDeck } from './dealDeck'
import { deckFiltersKey, effectiveFilters, useDeckFiltersStore } from './deckFiltersStore'
import { createDeckPlay, type DeckGame, type DeckStage, earlierDecision } from './deckPlay'
import { deckStatus } from './deckStatus'
import { type DiscoveryScope, scopeCityId, useDiscoveryStore } from './discoveryStore'
import { remainingCards } from './pile'
import { saveCards } from './restoreCards'
import { useDeckLoading } from './useDeckLoading'

const COUNTRY: DiscoveryScope = { mode: 'country' }

/** Only gold members can search in a city or nearby. */
export function useEffectiveScope(): DiscoveryScope {
  const gold = useWalletStore((wallet) => wallet.gold)
  const stored = useDiscoveryStore(({ scope }) => scope)
  return gold ? stored : COUNTRY
}

/** The deck of the home tab: its people, and what to show if there are none. Components get the top card from `play`. */
export function useDeck(stage: DeckStage) {
  const gold = useWalletStore((wallet) => wallet.gold)
  const scope = useEffectiveScope()
  const filters = useDeckFiltersStore((deck) => deck.filters)
  const blocked = useBlocksStore(({ ids }) => ids)
  const muted = useBlocksStore((blocks) => blocks.muted)
  const distanceFromMe = useDistanceFromMe()
  // People are also loaded again when gold membership brings back a filter. Only the server knows whether the distance matters.
  const filtersKey = deckFiltersKey(effectiveFilters(filters, { gold, nearby: true }))
  const [play] = useState(() => createDeckPlay(stage))
  const pages = useAroundDeck(scope, filtersKey, scopeCityId(scope), { decidedIds: play.decidedPeople, onDealt: play.restartDeal })
  const { live, key, people, ready, failed, dealtAt, unlisted } = pages
  const samples = useSamplePeople()
  const parked = useParkedPerson(play)
  const deal = dealDeck({
    people: live ? people : samples,
    hidden: [...blocked, ...muted],
    live,
    scope,
    // Deferred, so that a moving slider doesn't deal cards at every step.
    filters: useDeferredValue(filters),
    gold,
    distanceTo: distanceFromMe,
    parked,
  })

  const sessionId = useTokenStore((tokens) => tokens.sessionId)
  const where = scope.mode === 'city' ? scope.cityId : scope.mode
  const sampled = live ? '' : `${where} ${filtersKey}`
  // biome-ignore lint/correctness/useExhaustiveDependencies: starts over with other samples, and for another user
  useEffect(() => play.restartDeal(), [play, sampled, sessionId])
  useEffect(() => play.startListening(), [play])

  const keepCards = useEffectEvent(() => {
    if (!live) return
    // Until the people of a new query or city have loaded, these are still the old ones.
    const left = ready ? remainingCards(deal, play.store.getState()) : []
    saveCards(
      key,
      left.flatMap(({ person }) => (person.id === unlisted ? [] : person)),
      dealtAt,
    )
  })
  useEffect(() => onBackground(() => keepCards()), [])

  const { retry, askRefill } = useDeckLoading(pages, play, deal)

  const out = useStore(play.store, (pile) => pile.out)
  const next = useStore(play.store, (pile) => {
    const [top] = remainingCards(deal, pile)
    return !top ? 'none' : pile.out && earlierDecision(top.person.id) ? 'free' : 'costs'
  })
  return {
    ...pages,
    ...deckStatus({ ...pages, next, out }),
    /** The distance filter applies. */
    nearby: (pages.scope ?? scopeParam(scope)) === 'near',
    play,
    deal,
    scope,
    filters,
    gold,
    /** A guest without an account, who has only sample people. */
    signedOut: !live && samples.length > 0,
    failed: failed && next === 'none',
    retry,
    askRefill,
  }
}

/** The person whom a guest wanted to decide on before signing in. Their card comes first. */
function useParkedPerson(play: DeckGame): number | null {
  const [parked, setParked] = useState(parkedPerson)
  const userId = useSessionStore((session) => session.userId)
  useEffect(() => {
    const wanted = userId ? parkedPerson() : null
    if (wanted === null) return
    setParked(wanted)
    play.restartDeal()
  }, [userId, play])
  return parked
}

function parkedPerson(): number | null {
  const id = usePendingActionStore.getState().action?.personId
  return typeof id === 'number' ? id : null
}

export type Deck = ReturnType<typeof useDeck>
