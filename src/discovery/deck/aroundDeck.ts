import { startTransition, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react'
import { createStore, type StoreApi } from 'zustand'
import { useProfileStore } from '#/account/profileStore'
import { ensureSettingSent, flushSettingsSave } from '#/account/settingsSync'
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { apiRequest } from '#/core/net/request/apiClient'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { mayLack } from '#/core/net/request/topics'
import { hasSession, useHasSession, useTokenStore } from '#/core/session/tokens'
import { fieldsOf, idOf, numberOf, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { MINUTE } from '#/lib/time'
import { likeWrites } from '#/people/likesStore'
import { passWrites } from '#/people/passesStore'
import { type Person, toPeople } from '#/people/person'
import { quotaOf } from '#/rewards/cardQuota'
import { useWalletStore } from '#/rewards/walletStore'
import type { DiscoveryScope } from './discoveryStore'
import { restoreCards } from './restoreCards'

const PAGE = 30
/** Pause after a failed page, in ms. */
const AROUND_RETRY_MS = 4000
/** After this time, too many people have gone offline, or hidden their profile. */
const OLD_MS = 30 * MINUTE

/** Why there are no people, and how many a wider search would find. */
interface EmptyReason {
  reason: string
  wider: number
}

export interface DeckPages {
  people: readonly Person[]
  /** The first page has loaded or failed. */
  ready: boolean
  failed: boolean
  /** A further page has failed. The current cards stay. */
  stalled: boolean
  hasMore: boolean
  empty: EmptyReason | null
  /** The scope that the server has applied. */
  scope: string | null
  /** When the first page was last loaded. 0 while only stored cards are here. */
  dealtAt: number
  /** The person of the top card, if that page lacked them. They are further down, or have hidden their profile. */
  unlisted: number | null
}

const NO_PAGES: DeckPages = {
  people: [],
  ready: false,
  failed: false,
  stalled: false,
  hasMore: false,
  empty: null,
  scope: null,
  dealtAt: 0,
  unlisted: null,
}

/** Query parameters of the next request for cards. */
export interface DeckAsk {
  scope: DiscoveryScope
  /** The server's id of a city, or its slug. Replaces the scope's own city. */
  cityId?: string | number | null
}

export const scopeParam = ({ mode }: DiscoveryScope): string => (mode === 'nearby' ? 'near' : mode === 'city' ? 'city' : 'everywhere')

export function cityIdParam(city: string | number | null | undefined): string | null {
  if (city == null || city === '') return null
  if (/^\d+$/.test(String(city))) return String(city)
  const id = useBootstrapStore.getState().data?.cities?.find(({ slug }) => slug === city)?.id
  return id == null ? null : String(id)
}

function queryOf({ scope, cityId }: DeckAsk, cursor: string | null): URLSearchParams {
  const name = scopeParam(scope)
  const query = new URLSearchParams({ limit: String(PAGE), scope: name, with_place: '1' })
  if (cursor) query.set('cursor', cursor)
  const city = name === 'city' && (cityIdParam(cityId) ?? cityIdParam(scope.mode === 'city' ? scope.cityId : null))
  if (city) query.set('city_id', city)
  return query
}

function readEmptyReason(value: unknown): EmptyReason | null {
  const { reason, wider } = fieldsOf(value)
  return textOf(reason) ? { reason: reason as string, wider: numberOf(wider) ?? 0 } : null
}

/**
 * Puts the first page below the top card, which the user may be about to swipe. It stays even if the page lacks this person, who is often
 * only further down. If they are gone, the server refuses a like, and the card leaves when the user returns later.
 */
function insertBelowTop(
  lying: readonly Person[],
  page: readonly Person[],
  decided: readonly number[],
): Pick<DeckPages, 'people' | 'unlisted'> {
  const top = lying.find(({ id }) => !decided.includes(id))
  if (!top) return { people: page, unlisted: null }
  const listed = page.find(({ id }) => id === top.id)
  return { people: [listed ?? top, ...page.filter((person) => person !== listed)], unlisted: listed ? null : top.id }
}

/** People whom the user has liked or passed since the request, so the response may still contain them. */
const decidedSince = (requestedAt: number) => [
  ...passWrites.newerThan(requestedAt).flatMap(({ data: { id, passed } }) => (passed ? id : [])),
  ...likeWrites.newerThan(requestedAt).flatMap(({ data: { id, liked } }) => (liked ? id : [])),
]

interface DeckStart {
  /** Stored cards that show before the first response. */
  laid?: readonly Person[]
  /** Ids of people decided on since the cards were dealt. */
  decidedIds?: () => readonly number[]
  /** New cards have replaced the old ones. */
  onDealt?: (deal: { isSameQuery: boolean }) => void
}

/** Loads the people of the deck page by page. `ask` is called before every request. */
export function createAroundDeck(ask: () => DeckAsk, { laid = [], decidedIds = () => [], onDealt }: DeckStart = {}) {
  const store = createStore<DeckPages>(() => ({ ...NO_PAGES, people: laid, ready: laid.length > 0 }))
  /** True until the first load, which keeps the stored cards. */
  let untouched = laid.length > 0
  /** Increases with every reload, so that older responses are ignored. */
  let generation = 0
  let cursor: string | null = null
  let loading = false
  let failedAt = 0

  async function loadPage(first: boolean, { keeps = false, again = false, isQuiet = false } = {}): Promise<void> {
    const loadGeneration = generation
    const isOld = () => loadGeneration !== generation
    loading = true
    const requestedCursor = cursor
    try {
      // Sends changed filters first, because the server applies the ones that it knows. If that fails, it is tried once more.
      if (first) await flushSettingsSave()
      if (first) await ensureSettingSent({ server: 'discovery' })
      // Only a page without the last people tells why nobody is left.
      else if (!requestedCursor) await Promise.all([likeWrites.send(), passWrites.send()])
      if (isOld()) return
      const usedBefore = useWalletStore.getState().used
      const response = fieldsOf(await apiRequest(`/around?${queryOf(ask(), requestedCursor)}`, { reads: [] }))
      if (isOld()) return
      const requestedAt = requestTimeOf(response)
      const meta = fieldsOf(response.meta)
      const known = new Set([...decidedIds(), ...decidedSince(requestedAt)])
      const sent = toPeople(response.data)
      const page = sent.filter(({ id }) => !known.has(id) && known.add(id))
      cursor = idOf(meta.cursor)
      failedAt = 0
      // The user has decided on everyone on this page, but there are more pages.
      if (!page.length && sent.length && cursor) return await loadPage(first, { keeps, again, isQuiet })
      const quota = quotaOf(meta)
      // It may lack extra cards, whose own response brings the new quota.
      if (quota && !mayLack(['wallet'], requestedAt)) useWalletStore.getState().hydrateQuota(quota, usedBefore)
      store.setState(({ people }) => ({
        ...(keeps
          ? insertBelowTop(people, page, decidedIds())
          : first
            ? { people: page, unlisted: null }
            : { people: [...people, ...page.filter(({ id }) => !people.some((person) => person.id === id))] }),
        ...(first && { dealtAt: serverNow() }),
        ready: true,
        failed: false,
        stalled: false,
        hasMore: cursor !== null,
        empty: page.length ? null : readEmptyReason(meta.empty),
        scope: textOf(meta.scope),
      }))
      if (first && !keeps) onDealt?.({ isSameQuery: again })
    } catch (error) {
      rethrowBug(error)
      if (isOld()) return
      if (isQuiet) {
        // The next attempt begins at the first page again.
        cursor = null
        return
      }
      failedAt = serverNow()
      store.setState(({ people }) => ({
        // After another query, the old people don't belong here.
        people: first && !keeps && !again ? [] : people,
        ready: true,
        failed: true,
        stalled: !first || requestedCursor !== null,
      }))
    } finally {
      if (loadGeneration === generation) loading = false
    }
  }

  /** Loads again from the first page. `keeps`: the current cards can still be swiped meanwhile. `again`: the query is the same as before. */
  function reload({ keeps = untouched, again = false } = {}): void {
    if (!hasSession()) return
    untouched = false
    generation++
    cursor = null
    failedAt = 0
    const lie = keeps && store.getState().people.length > 0
    store.setState({ ready: lie, failed: false, stalled: false, hasMore: lie, empty: null })
    void loadPage(true, { keeps: lie, again })
  }

  return {
    store,
    reload,
    /** Loads the people again if they are old. Called when the user returns, so the top card may still change. */
    reloadIfOld(): void {
      const { dealtAt, people, unlisted } = store.getState()
      if (!dealtAt || elapsedSince(dealtAt) <= OLD_MS) return
      if (unlisted !== null) store.setState({ people: people.filter(({ id }) => id !== unlisted), unlisted: null })
      reload({ keeps: true, again: true })
    },
    /**
     * Loads the next page, unless one is loading or none is left. After a failure it pauses. `tapped`: doesn't pause, and after the last page
     * asks for new people.
     */
    loadMore(tapped = false): void {
      if (loading || (!tapped && (!cursor || store.getState().empty || elapsedSince(failedAt) < AROUND_RETRY_MS))) return
      void loadPage(false)
      // Hides the error, so that the user sees the retry.
      if (tapped) store.setState({ failed: false, stalled: false, hasMore: true })
    },
    /** Asks for people who have come since the last page. The user sees nothing of it, unless there are some. */
    lookForNewcomers: (): void => void (loading || cursor || loadPage(false, { isQuiet: true })),
    clear(): void {
      generation++
      cursor = null
      loading = false
      untouched = false
      store.setState(NO_PAGES, true)
    },
  }
}

/** Renders further pages in a transition, so that they don't interrupt the cards' animations. */
function usePages(store: StoreApi<DeckPages>): DeckPages {
  const [pages, setPages] = useState(store.getState)
  useLayoutEffect(() => {
    setPages(store.getState())
    return store.subscribe((now, before) => {
      const [top] = now.people
      if (top && top.id === before.people[0]?.id) return startTransition(() => setPages(now))
      // Loads the first picture before its card renders. It would wait behind all requests that the app sends meanwhile.
      const src = top?.photos[0]
      if (src) Object.assign(new Image(), { fetchPriority: 'high', src })
      setPages(now)
    })
  }, [store])
  return pages
}

function openDeck(ask: DeckAsk, start: DeckStart) {
  let now = ask
  const deck = createAroundDeck(() => now, start)
  const changeQuery = (next: DeckAsk) => {
    now = next
    deck.reload()
  }
  return { deck, changeQuery }
}

/** The people of a scope. They are loaded again when the scope, the filters or the user changes. */
export function useAroundDeck(
  scope: DiscoveryScope,
  dealKey = '',
  cityId?: string | number | null,
  followed: Pick<DeckStart, 'decidedIds' | 'onDealt'> = {},
) {
  const live = useHasSession()
  const sessionId = useTokenStore((tokens) => tokens.sessionId)
  const key = [scopeParam(scope), cityId ?? (scope.mode === 'city' ? scope.cityId : ''), dealKey].join('|')
  const owner = useProfileStore(({ forUser }) => forUser)
  const [request, setRequest] = useState({ key, owner, turn: 0 })
  // `turn` counts the changes after which other people are loaded. The account's filters that a new phone reads at first don't count,
  // because the server has already applied them.
  if (request.key !== key || request.owner !== owner) setRequest({ key, owner, turn: request.turn + Number(request.owner === owner) })
  const [{ deck, changeQuery }] = useState(() => openDeck({ scope, cityId }, { ...followed, laid: live ? restoreCards(key) : [] }))
  const pages = usePages(deck.store)

  const loadDeck = useEffectEvent(() => changeQuery({ scope, cityId }))
  // biome-ignore lint/correctness/useExhaustiveDependencies: clears the people when another user signs in
  useEffect(() => () => deck.clear(), [deck, sessionId])
  // biome-ignore lint/correctness/useExhaustiveDependencies: `turn` changes with the request
  useEffect(() => {
    if (live) loadDeck()
  }, [live, sessionId, request.turn])
  return {
    ...pages,
    live,
    key,
    more: deck.loadMore,
    reload: deck.reload,
    refresh: deck.reloadIfOld,
    lookForNewcomers: deck.lookForNewcomers,
  }
}

export type AroundDeck = ReturnType<typeof useAroundDeck>
