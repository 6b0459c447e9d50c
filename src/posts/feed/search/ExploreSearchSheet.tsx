import { Hash, MapPin, Search, X } from 'lucide-react'
import { type KeyboardEvent, useDeferredValue, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useBackClose } from '#/core/device/backStack'
import { haptic } from '#/core/device/haptics'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { type City, cityById, searchCities } from '#/core/text/cities'
import { langAndDir } from '#/core/text/langAndDir'
import { normalizeHashtag } from '#/core/text/linkTokens'
import { matchScore, searchTokens } from '#/core/text/match'
import { compactText } from '#/core/text/normalize'
import type { Person } from '#/people/person'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { StaffShortcutCard } from '#/safety/staff/StaffShortcutCard'
import { useStaffShortcut } from '#/safety/staff/useStaffShortcut'
import { IconButton } from '#/ui/kit/IconButton'
import { InfiniteSentinel } from '#/ui/kit/InfiniteSentinel'
import { isEnter } from '#/ui/kit/isEnter'
import { layerHost } from '#/ui/kit/layerHost'
import { EASE_KV } from '#/ui/kit/motion'
import { AnimatePresence } from '#/ui/kit/moving/AnimatePresence'
import { motion } from '#/ui/kit/moving/motion'
import { OfflineState } from '#/ui/kit/OfflineState'
import { Segmented } from '#/ui/kit/Segmented'
import { Spinner } from '#/ui/kit/Spinner'
import { useFocusTrap } from '#/ui/kit/trapFocus'
import type { Post } from '../../post'
import { dedupePosts } from '../composeFeed'
import { SearchEmptyState } from './SearchEmptyState'
import { CityScopeRow, PersonResultRow, PostResultTile, SearchSectionHeader, SearchSkeleton, TagResultRow } from './SearchRows'
import { SearchStartView } from './SearchStartView'
import { type SearchHistoryEntry, useSearchHistory } from './searchHistory'
import { type FoundTag, tagQueryOf } from './searchTags'
import { useExploreSearch } from './useExploreSearch'

const FOCUS_MS = 60
const REMEMBER_MS = 900
const LOOK_AHEAD_PX = 1200
/** How many results of each kind the tab for all results shows. */
const FIRST = { people: 4, posts: 9, tags: 5, cities: 4 }
/** From this number on, a count is only followed by a plus sign. */
const MANY = 10

/** The limit of the search, shown as a chip in the field. */
type SearchScope = { kind: 'tag'; slug: string } | { kind: 'city'; id: string }
type SearchTab = 'all' | 'people' | 'posts' | 'tags'

/** The initial input of a search. A tag limits it. */
export interface SearchStart {
  words: string
}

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
  onOpenPost: (posts: readonly Post[], index: number) => unknown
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

const lettersOf = (tag: string) => normalizeHashtag(tag).replaceAll('_', '')
/** The typed text may have other spaces or letters than the tag in the list. */
const listedTag = (tags: readonly FoundTag[], typed: string) =>
  tags.find(({ slug }) => lettersOf(`#${slug}`) === lettersOf(typed))?.slug ?? normalizeHashtag(typed)

function beginningOf(start: SearchStart | null): { text: string; scope: SearchScope | null } {
  const words = start?.words.trim() ?? ''
  const slug = words.startsWith('#') ? tagQueryOf(words) : ''
  return slug ? { text: '', scope: { kind: 'tag', slug } } : { text: words, scope: null }
}

/**
 * Cities with posts in the feed, then a city that the query names in full: if the feed continues, it may still contain posts from there.
 */
function citiesToOffer(query: string, posts: readonly Post[], feedGoesOn: boolean): City[] {
  const words = compactText(query)
  const withPosts = new Set(posts.map(({ author }) => author.cityId))
  const isNamed = ({ id, name }: City) => [id, name.fa, name.en].some((one) => compactText(one) === words)
  const found = searchCities(query)
  return [
    ...found.filter(({ id }) => withPosts.has(id)),
    ...(feedGoesOn ? found.filter((city) => !withPosts.has(city.id) && isNamed(city)) : []),
  ]
}

function SearchLayer({ start, posts, onReadOn, narrowed, onClose, onOpenPost, onOpenPerson, onOpenSettings }: SearchLayerProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const layer = useRef<HTMLDivElement>(null)
  const field = useRef<HTMLInputElement>(null)
  const results = useRef<HTMLDivElement>(null)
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
  const isTagQuery = query.startsWith('#')
  const search = useExploreSearch(query, tag)
  const staff = useStaffShortcut(query)
  const searching = terms.length > 0 || !!scope

  // A city limits the results to people who live there, and adds their posts from the feed.
  const livesInCity = (person: Person) => !city || person.cityId === city.id
  const people = search.people.filter(livesInCity)
  // The server searches everywhere and sends only the first people, so some of the city may be missing.
  const elsewhere = search.people.filter((person) => !livesInCity(person))
  const fromFeed = city ? posts.filter((post) => livesInCity(post.author) && (!terms.length || matchScore([[post.caption, 1]], terms))) : []
  const found = city ? dedupePosts([...fromFeed, ...search.posts.filter(({ author }) => livesInCity(author))]) : search.posts
  const tags = city ? [] : search.tags
  const total = people.length + elsewhere.length + found.length + tags.length
  const cities = terms.length && !scope && !isTagQuery ? citiesToOffer(query, posts, !!onReadOn).slice(0, FIRST.cities) : []

  const formatCount = (value: number) => `${num(value)}${value >= MANY ? '+' : ''}`
  const tabs = [
    { value: 'all' as SearchTab, label: t('explore.search.tab.all') },
    ...(people.length ? [{ value: 'people' as SearchTab, label: `${t('explore.search.people')} ${formatCount(people.length)}` }] : []),
    ...(found.length ? [{ value: 'posts' as SearchTab, label: `${t('explore.search.posts')} ${formatCount(found.length)}` }] : []),
    ...(tags.length ? [{ value: 'tags' as SearchTab, label: `${t('explore.search.tab.tags')} ${formatCount(tags.length)}` }] : []),
  ]
  const withTabs = searching && !tag && total > 0 && tabs.length > 2
  const tab = withTabs && tabs.some(({ value }) => value === chosenTab) ? chosenTab : 'all'

  useFocusTrap(layer, { onEscape: onClose })
  useEffect(() => {
    const timer = setTimeout(() => field.current?.focus(), FOCUS_MS)
    return () => clearTimeout(timer)
  }, [])
  // The first step back removes the limit of the search.
  useBackClose(true, () => (scope ? setScope(null) : onClose()))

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
    results.current?.scrollTo({ top: 0 })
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
  const openPost = (index: number) => {
    haptic('select')
    onOpenPost(found, index)
  }
  const isSectionShown = (kind: SearchTab) => tab === 'all' || tab === kind
  const limitItems = <Item,>(items: readonly Item[], most: number) => (tab === 'all' && !scope ? items.slice(0, most) : items)
  const moreButton = (kind: SearchTab, all: number, most: number, hasMore = false) =>
    all > most || hasMore
      ? { more: hasMore ? t('explore.search.more.all') : t('explore.search.more', { n: num(all) }), onMore: () => setTab(kind) }
      : {}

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
          query={query || (tag ? `#${tag}` : city ? pick(city.name) : '')}
          tag={isTagQuery || (!!tag && !query)}
          narrowed={narrowed}
          onSettings={() => {
            haptic('select')
            onOpenSettings()
          }}
        />
      )
    return (
      <>
        {tab === 'all' && <CityScopeRow cities={cities} alone={!total} onPick={pickCity} />}
        {isSectionShown('tags') && tags.length > 0 && (
          <section>
            {tab === 'all' && <SearchSectionHeader title={t('explore.search.tab.tags')} {...moreButton('tags', tags.length, FIRST.tags)} />}
            {limitItems(tags, FIRST.tags).map((row) => (
              <TagResultRow key={row.slug} tag={row} terms={terms} onClick={() => pickTag(row.slug)} />
            ))}
          </section>
        )}
        {isSectionShown('people') && people.length > 0 && (
          <section>
            {tab === 'all' && (
              <SearchSectionHeader title={t('explore.search.people')} {...moreButton('people', people.length, FIRST.people)} />
            )}
            {limitItems(people, FIRST.people).map((person) => (
              <PersonResultRow key={person.id} person={person} terms={terms} onOpen={onOpenPerson} />
            ))}
          </section>
        )}
        {isSectionShown('people') && elsewhere.length > 0 && (
          <section>
            <SearchSectionHeader title={t('explore.search.elsewhere')} />
            <p className="small px-1 pb-2 text-ink-muted">{t('explore.search.elsewhere.sub')}</p>
            {elsewhere.map((person) => (
              <PersonResultRow key={person.id} person={person} terms={terms} onOpen={onOpenPerson} />
            ))}
          </section>
        )}
        {isSectionShown('posts') && found.length > 0 && (
          <section>
            {tag ? (
              <SearchSectionHeader
                title={t('explore.search.inTag', { tag })}
                hint={t('explore.search.results', { n: formatCount(found.length) })}
              />
            ) : (
              tab === 'all' && (
                <SearchSectionHeader
                  title={t('explore.search.posts')}
                  {...(!scope && moreButton('posts', found.length, FIRST.posts, search.hasMore))}
                />
              )
            )}
            <div className="grid grid-cols-3 gap-1.5">
              {limitItems(found, FIRST.posts).map((post, k) => (
                <PostResultTile key={post.id} post={post} onClick={() => openPost(k)} />
              ))}
            </div>
            {(scope || tab === 'posts') && search.hasMore && (
              <InfiniteSentinel margin={LOOK_AHEAD_PX} loading={search.loading} onMore={search.loadMorePosts} />
            )}
          </section>
        )}
        {isSectionShown('posts') && readsOn}
        <AdSlot slot="explore.search.results" />
      </>
    )
  }

  const scopeName = tag ? `#${tag}` : city ? pick(city.name) : null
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
        <div className="flex h-12 min-w-0 flex-1 items-center gap-2 rounded-full bg-fill ps-4 pe-1.5 inset-ring inset-ring-line shadow-fill focus-within:inset-ring-2 focus-within:inset-ring-brand">
          {search.loading ? (
            <span role="status" aria-label={t('explore.search.searching')} className="shrink-0 text-brand">
              <Spinner size={18} />
            </span>
          ) : (
            <Search aria-hidden="true" size={18} className="shrink-0 text-ink-faint" />
          )}
          {scopeName && (
            <button
              type="button"
              aria-label={t('explore.search.scope.clear', { name: scopeName })}
              className="small inline-flex min-h-8 max-w-[55%] shrink-0 items-center gap-1 rounded-full bg-brand-soft ps-2.5 pe-2 font-bold text-brand"
              onClick={clearScope}
            >
              {tag ? <Hash aria-hidden="true" size={13} /> : <MapPin aria-hidden="true" size={13} />}
              <bdi className="truncate">{tag ?? scopeName}</bdi>
              <X aria-hidden="true" size={13} />
            </button>
          )}
          <input
            ref={field}
            value={text}
            aria-label={t('explore.search')}
            placeholder={tag ? t('explore.search.inTag', { tag }) : t('explore.search.placeholder')}
            {...langAndDir(text)}
            enterKeyHint="search"
            autoComplete="off"
            autoCorrect="off"
            spellCheck={false}
            className="h-full min-w-0 flex-1 bg-transparent outline-none placeholder:text-ink-faint"
            onChange={(event) => setText(event.target.value)}
            onKeyDown={handleKeyDown}
          />
          {text && (
            <IconButton
              label={t('explore.search.clear')}
              className="size-9 rounded-full"
              onClick={() => {
                setText('')
                field.current?.focus()
              }}
            >
              <X size={16} />
            </IconButton>
          )}
        </div>
        <IconButton label={t('common.close')} className="size-11 rounded-full" onClick={onClose}>
          <X size={22} />
        </IconButton>
      </div>
      {withTabs && !staff.card && (
        <div className="px-4 pb-3">
          <Segmented value={tab} options={tabs} onChange={setTab} label={t('explore.search')} />
        </div>
      )}
      <div ref={results} className="scrollbar-none min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <div className="flex flex-col gap-5 px-4 pb-[calc(24px+var(--kv-kb)+var(--kv-safe-bottom))]">{renderBody()}</div>
      </div>
    </motion.div>
  )
}
