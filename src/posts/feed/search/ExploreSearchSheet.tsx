import { X } from 'lucide-react'
import { type KeyboardEvent, useDeferredValue, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { haptic } from '#/core/device/haptics'
import { usePick, useT } from '#/core/i18n/hooks'
import { cityById } from '#/core/text/cities'
import { searchTokens } from '#/core/text/match'
import type { Person } from '#/people/person'
import { StaffShortcutCard } from '#/safety/staff/StaffShortcutCard'
import { useStaffShortcut } from '#/safety/staff/useStaffShortcut'
import { AnimatePresence } from '#/ui/kit/animation/AnimatePresence'
import { motion } from '#/ui/kit/animation/motion'
import { EASE_KV } from '#/ui/kit/animation/transitions'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { isEnter } from '#/ui/kit/fields/isEnter'
import { InfiniteSentinel } from '#/ui/kit/lists/InfiniteSentinel'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { layerHost } from '#/ui/kit/sheets/layerHost'
import { useFocusTrap } from '#/ui/kit/sheets/trapFocus'
import { useBackClose } from '#/ui/navigation/backStack'
import type { Post } from '../../post'
import { ExploreSearchField } from './ExploreSearchField'
import { ExploreSearchResults, LOOK_AHEAD_PX, type SearchTab, useFormatCount } from './ExploreSearchResults'
import { SearchEmptyState } from './SearchEmptyState'
import { SearchSkeleton } from './SearchRows'
import { SearchStartView } from './SearchStartView'
import { type SearchHistoryEntry, useSearchHistory } from './searchHistory'
import { beginningOf, citiesToOffer, countResults, listedTag, resultsIn, type SearchScope, type SearchStart } from './searchScope'
import { tagQueryOf } from './searchTags'
import { useExploreSearch } from './useExploreSearch'

const FOCUS_MS = 60
const REMEMBER_MS = 900

interface SearchLayerProps {
  /** A new object restarts the search, even if it is already open. */
  start: SearchStart | null
  /** The posts that the feed shows now. */
  posts: readonly Post[]
  /** Loads the next page of the feed, which may have more posts from a city. Absent at the end of the feed. */
  onReadOn?: () => Promise<boolean>
  /** The feed has active filters. */
  narrowed: boolean
  onClose: () => unknown
  onOpenPost: (posts: readonly Post[], index: number, loadMore?: () => Promise<readonly number[]>) => unknown
  onOpenPerson: (person: Person) => unknown
  onOpenSettings: () => unknown
}

/** Searches people, posts and tags at once, on the whole screen. */
export function ExploreSearchSheet({ open, ...props }: SearchLayerProps & { open: boolean }) {
  const marker = useRef<HTMLSpanElement>(null)
  const [host, setHost] = useState<Element | null>(null)
  useEffect(() => {
    if (open) setHost(layerHost(marker.current!))
  }, [open])
  return (
    <>
      <span ref={marker} hidden />
      {host && createPortal(<AnimatePresence>{open && <SearchLayer {...props} />}</AnimatePresence>, host)}
    </>
  )
}

function SearchLayer({ start, posts, onReadOn, narrowed, onClose, onOpenPost, onOpenPerson, onOpenSettings }: SearchLayerProps) {
  const t = useT()
  const formatCount = useFormatCount()
  const pick = usePick()
  const layer = useRef<HTMLDivElement>(null)
  const field = useRef<HTMLInputElement>(null)
  const scroller = useRef<HTMLDivElement>(null)
  const [begun, setBegun] = useState(start)
  const [text, setText] = useState(() => beginningOf(start).text)
  const [scope, setScope] = useState(() => beginningOf(start).scope)
  const [chosenTab, setTab] = useState<SearchTab>('all')
  if (begun !== start) {
    const { text: words, scope: tagged } = beginningOf(start)
    setBegun(start)
    setText(words)
    setScope(tagged)
    setTab('all')
  }
  const addToHistory = useSearchHistory(({ add }) => add)

  const query = useDeferredValue(text).trim()
  const terms = searchTokens(query)
  const tag = scope?.kind === 'tag' ? scope.slug : null
  const city = scope?.kind === 'city' ? cityById(scope.id) : undefined
  const cityName = city ? pick(city.name) : null
  const isTagQuery = query.startsWith('#')
  const search = useExploreSearch(query, tag)
  const staff = useStaffShortcut(query)
  const searching = terms.length > 0 || !!scope

  const results = resultsIn(city, search, posts, terms)
  const total = countResults(results)
  const cities = terms.length && !scope && !isTagQuery ? citiesToOffer(query, posts, !!onReadOn) : []

  const countedTab = (value: SearchTab, label: string, { length }: readonly unknown[]) =>
    length ? [{ value, label: `${label} ${formatCount(length)}` }] : []
  const tabs = [
    { value: 'all' as SearchTab, label: t('explore.search.tab.all') },
    ...countedTab('people', t('explore.search.people'), results.people),
    ...countedTab('posts', t('explore.search.posts'), results.posts),
    ...countedTab('tags', t('explore.search.tab.tags'), results.tags),
  ]
  const withTabs = searching && !tag && total > 0 && tabs.length > 2
  const tab = withTabs && tabs.some(({ value }) => value === chosenTab) ? chosenTab : 'all'

  useFocusTrap(layer, { onEscape: onClose })
  useEffect(() => {
    const timer = setTimeout(() => field.current?.focus(), FOCUS_MS)
    return () => clearTimeout(timer)
  }, [])
  const linkedTag = start?.isLinked && tagQueryOf(start.words)
  // The first step back removes a limit that the user has set.
  useBackClose(true, () => (scope && tag !== linkedTag ? setScope(null) : onClose()))

  // Only a search with results is added to the history.
  const worthKeeping = !scope && !search.loading && terms.length > 0 && total > 0 && query.length >= 2
  useEffect(() => {
    if (!worthKeeping) return
    const timer = setTimeout(() => addToHistory({ kind: 'query', value: query, label: query }), REMEMBER_MS)
    return () => clearTimeout(timer)
  }, [worthKeeping, query, addToHistory])

  function applyScope(next: SearchScope, entry: SearchHistoryEntry): void {
    haptic('select')
    setScope(next)
    setTab('all')
    field.current?.blur()
    addToHistory(entry)
    scroller.current?.scrollTo({ top: 0 })
  }
  function pickTag(name: string): void {
    const slug = tagQueryOf(name)
    if (!slug) return
    setText('')
    applyScope({ kind: 'tag', slug }, { kind: 'tag', value: slug, label: `#${slug}` })
  }
  function pickCity(id: string): void {
    const picked = cityById(id)
    if (!picked) return
    // The text was the city's name, which few posts from there contain.
    setText('')
    applyScope({ kind: 'city', id }, { kind: 'city', value: id, label: pick(picked.name) })
  }
  function openHistoryEntry({ kind, value, label }: SearchHistoryEntry): void {
    if (kind === 'city') pickCity(value)
    else if (kind === 'query') {
      haptic('select')
      setText(value)
      field.current?.focus()
    } else pickTag(kind === 'tag' ? value : label)
  }
  function clearScope(): void {
    haptic('light')
    setScope(null)
    field.current?.focus()
  }
  function handleKeyDown(event: KeyboardEvent): void {
    if (event.key === 'Backspace' && !text && scope) clearScope()
    if (!isEnter(event)) return
    if (isTagQuery && query.length > 1) pickTag(listedTag(search.tags, query))
    // Closes the keyboard, which covers half of the results.
    else field.current?.blur()
  }

  const readsOn = city && onReadOn && <InfiniteSentinel margin={LOOK_AHEAD_PX} onMore={onReadOn} />

  const renderBody = () => {
    if (staff.card)
      return (
        <StaffShortcutCard
          card={staff.card}
          busy={staff.busy}
          done={staff.done}
          error={staff.error}
          onRun={staff.run}
          onPick={staff.pick}
          onDismiss={staff.dismiss}
        />
      )
    // A single letter only finds hashtags and cities.
    const isShort = !scope && !isTagQuery && query.length < 2 && !total && !cities.length && !search.loading && !search.failed
    if (!searching || isShort) return <SearchStartView posts={posts} onRun={openHistoryEntry} onTag={pickTag} onCity={pickCity} />
    if (!total && readsOn) return readsOn
    if (!total && (search.loading || search.failed || !cities.length))
      return search.loading ? (
        <SearchSkeleton />
      ) : search.failed ? (
        <OfflineState onRetry={search.retry} />
      ) : (
        <SearchEmptyState
          query={query || (tag ? `#${tag}` : (cityName ?? ''))}
          tag={isTagQuery || (!!tag && !query)}
          narrowed={narrowed}
          onSettings={() => {
            haptic('select')
            onOpenSettings()
          }}
        />
      )
    return (
      <ExploreSearchResults
        results={results}
        cities={cities}
        terms={terms}
        tab={tab}
        onTab={setTab}
        tag={tag}
        limited={!!scope}
        search={search}
        onTag={pickTag}
        onCity={pickCity}
        onPerson={onOpenPerson}
        // Not every further result is from the chosen city.
        onPost={(found, index) => onOpenPost(found, index, city ? undefined : search.readOn())}
      >
        {readsOn}
      </ExploreSearchResults>
    )
  }

  return (
    <motion.div
      ref={layer}
      data-layer
      role="dialog"
      aria-modal="true"
      aria-label={t('explore.search')}
      tabIndex={-1}
      initial={{ opacity: 0, y: 20 }}
      animate={{ opacity: 1, y: 0 }}
      exit={{ opacity: 0, y: 20 }}
      transition={{ duration: 0.2, ease: EASE_KV }}
      className="fixed inset-0 z-50 mx-auto flex max-w-120 flex-col bg-bg pt-[var(--kv-safe-top)] outline-none"
    >
      <div className="flex items-center gap-1.5 ps-4 pe-2 pt-2 pb-3">
        <ExploreSearchField
          ref={field}
          text={text}
          tag={tag}
          city={cityName}
          loading={search.loading}
          onType={setText}
          onKeyDown={handleKeyDown}
          onClearScope={clearScope}
        />
        <IconButton label={t('common.close')} className="size-11 rounded-full" onClick={onClose}>
          <X size={22} />
        </IconButton>
      </div>
      {withTabs && !staff.card && (
        <div className="px-4 pb-3">
          <Segmented value={tab} options={tabs} onChange={setTab} label={t('explore.search')} />
        </div>
      )}
      <div ref={scroller} className="scrollbar-none min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <div className="flex flex-col gap-5 px-4 pb-[calc(24px+var(--kv-kb)+var(--kv-safe-bottom))]">{renderBody()}</div>
      </div>
    </motion.div>
  )
}
