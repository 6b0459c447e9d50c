import { Plus } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useLocation, useSearchParams } from 'react-router'
import { useCounts } from '#/account/countsStore'
import { useDistanceOrigin } from '#/account/distanceOrigin'
import { useIsMe } from '#/account/ownIdentity'
import { useProfileStore } from '#/account/profileStore'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { seekPath } from '#/games/platform/gamePaths'
import { GamePickerSheet } from '#/games/platform/hub/GamePickerSheet'
import type { Person } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { useWalletStore } from '#/rewards/walletStore'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { InfiniteSentinel } from '#/ui/kit/lists/InfiniteSentinel'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { NothingFound, QuietCity } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { PullRefresh } from '#/ui/kit/scrolling/PullRefresh'
import { leaveTo, useReplace } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useEndOnVisit } from '#/ui/navigation/visits'
import { type ExploreFilter, GOLD_FILTERS } from '../exploreTopics'
import { loadMyPosts } from '../loadMyPosts'
import { useMyPosts } from '../localPosts'
import type { ExploreBlock, Post } from '../post'
import { openPromoteSheet } from '../promoteSheetStore'
import { useUnwanted } from '../visiblePosts'
import { BentoGrid } from './BentoGrid'
import { BentoSkeleton } from './BentoSkeleton'
import { ExploreBanners } from './banners/ExploreBanners'
import { BANNER_GAMES, type BannerRun } from './banners/useExploreBanners'
import { composeFeed, MINE, postsOf, putOwnPostsFirst } from './composeFeed'
import { ExploreChips } from './ExploreChips'
import { ExploreFilterSheet } from './ExploreFilterSheet'
import { ExploreHeader } from './ExploreHeader'
import { FEED, MAX_IN_VAIN, useExploreFeed, useExploreFeedStore } from './exploreFeed'
import { activeFilterCount, useExploreSettings } from './exploreSettings'
import { MyPostsStrip } from './MyPostsStrip'
import { openPostInList } from './openPost'
import { ExploreSearchSheet } from './search/ExploreSearchSheet'
import type { SearchStart } from './search/searchScope'
import { useTrendingTags } from './search/searchTags'
import './explore.css'

const LOOK_AHEAD_PX = 1400

const { load, more, loadIfOld } = useExploreFeedStore.getState()
/** Whether the feed has more pages. */
const hasMorePages = () => !!useExploreFeedStore.getState().cursors[FEED]

/** The explore tab: a feed of posts, with a search and filters. */
export function ExploreTab({ active }: { active: boolean }) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const scroller = useRef<HTMLDivElement>(null)

  const [chosenChip, setChip] = useState<ExploreFilter>('all')
  /** The initial input of the search; null while it is closed. */
  const [search, setSearch] = useState<SearchStart | null>(null)
  const [filtering, setFiltering] = useState(false)
  const [playing, setPlaying] = useState(false)

  const { blocks: source, loaded, state } = useExploreFeed()
  const cursors = useExploreFeedStore((feed) => feed.cursors)
  const isPaging = useExploreFeedStore(({ paging }) => !!paging[FEED])
  const ownPosts = useMyPosts()
  const isMe = useIsMe()
  const unwanted = useUnwanted()
  const blocks = putOwnPostsFirst(source, ownPosts, isMe, unwanted)

  const gold = useWalletStore((wallet) => wallet.gold)
  const chip = gold || !GOLD_FILTERS.includes(chosenChip) ? chosenChip : 'all'
  const from = useDistanceOrigin()
  const cityId = useProfileStore(({ place }) => place.cityId)
  const needsCity = chip === 'near' && !from
  const settings = useExploreSettings()
  const narrowed = activeFilterCount(settings)
  const feed = composeFeed(blocks, chip, {
    ...unwanted,
    filters: settings,
    from,
    cityId,
  })
  const ownCount = Math.max(useCounts().posts, ownPosts.length)
  const tags = useTrendingTags(active)

  /** The post to which the user has swiped since they left the feed. */
  const reached = useRef<number>(null)
  useEffect(() => {
    // The grid has just scrolled to it.
    if (active) reached.current = null
  }, [active])

  useEffect(() => {
    if (active) useBadgeStore.getState().setAt('explore.open', 1)
  }, [active])
  useLoad(active && loadMyPosts, [], { refreshes: true })
  // Refreshes only at the top, so that nothing moves while the user is further down.
  const isAtTop = () => scroller.current?.scrollTop === 0
  useLoad(active && (async () => void (isAtTop() && (await loadIfOld(isAtTop)))), [], { refreshes: true })
  useUrlRequest(active, blocks, setSearch)

  const swipeOrder = useRef(feed.swipeOrder)
  useEffect(() => {
    swipeOrder.current = feed.swipeOrder
  })
  const loadMorePosts = async () => {
    const known = swipeOrder.current.length
    for (let pages = 0; pages < MAX_IN_VAIN && hasMorePages() && swipeOrder.current.length === known; pages++) {
      if (!(await more(FEED))) break
      // By then, the feed has rendered with the new page.
      await new Promise(requestAnimationFrame)
    }
    return swipeOrder.current.map(({ id }) => id)
  }
  const openFeedPost = (post: Post) => {
    const place = feed.swipeOrder.findIndex(({ id }) => id === post.id)
    const handleReached = (id: number) => {
      reached.current = id === post.id ? null : id
    }
    if (place >= 0) openPostInList(navigate, feed.swipeOrder, place, loaded ? loadMorePosts : undefined, handleReached)
  }
  const closeSearch = () => {
    if (search?.isLinked) leaveTo(navigate, '/explore')
    setSearch(null)
  }
  const openPerson = (person: Person) => {
    if (isMe(person.id)) navigate('/me')
    else openPersonSheet(person)
  }
  const runBanner = (what: BannerRun) => {
    if (what === 'views') navigate('/me')
    else setPlaying(true)
  }

  return (
    <>
      <h1 className="sr-only">{t('tab.explore')}</h1>
      <div
        ref={scroller}
        data-tab-scroller={active ? '' : undefined}
        onScroll={() => active && isAtTop() && void loadIfOld(isAtTop)}
        className="absolute inset-0 scrollbar-none overflow-y-auto overscroll-contain"
      >
        <div className="relative mx-auto min-h-full max-w-xl pb-[calc(112px+var(--kv-safe-bottom))]">
          <div aria-hidden="true" className="explore-dusk" />
          <PullRefresh scroller={scroller} onRefresh={load} enabled={loaded && search === null} />
          <ExploreHeader
            active={active}
            filters={narrowed}
            tags={tags.map(({ slug }) => `#${slug}`)}
            onBell={() => navigate('/notifications')}
            onSearch={() => setSearch({ words: '' })}
            onFilter={() => setFiltering(true)}
          />
          <ExploreBanners active={active} onRun={runBanner} />
          <div className="pt-2 pb-4">
            <ExploreChips chip={chip} counts={feed.counts} gold={gold} onChange={setChip} />
          </div>
          <div className="flex flex-col gap-6 px-4">
            {state === 'loading' && <BentoSkeleton />}
            {state === 'offline' && <OfflineState onRetry={load} />}
            {feed.blocks.map((block) => (
              <section key={block.key}>
                <SectionHeader
                  title={t(block.title)}
                  hint={block.hint && t(block.hint, { n: num(block.key === MINE ? ownCount : block.fresh) })}
                  onAll={block.key === MINE ? () => navigate('/me') : undefined}
                />
                {block.key === MINE ? (
                  <MyPostsStrip posts={postsOf([block])} onNew={() => navigate('/post/new')} onOpen={openFeedPost} />
                ) : (
                  <BentoGrid posts={block.posts} reached={reached} onOpen={openFeedPost} />
                )}
              </section>
            ))}
            {needsCity && (
              <EmptyState
                small
                drawing={<QuietCity />}
                title={t('explore.near.city')}
                action={{ label: t('explore.near.city.go'), onPress: () => navigate('/setup?step=place') }}
              />
            )}
            {/* The user's own posts don't count, because they are always shown. */}
            {feed.blocks.every(({ key }) => key === MINE) && state === 'ready' && !cursors[FEED] && !needsCity && (
              <EmptyState
                small
                drawing={<NothingFound />}
                title={t(narrowed ? 'explore.empty.narrow' : chip === 'all' ? 'explore.empty.yet' : 'explore.empty')}
                action={
                  narrowed > 0
                    ? { label: t('explore.set.title'), onPress: () => setFiltering(true) }
                    : chip === 'all'
                      ? undefined
                      : { label: t('explore.empty.all'), onPress: () => setChip('all') }
                }
              />
            )}
            {/* Also needed if the filters hide everything that has loaded so far. */}
            {loaded && cursors[FEED] && !needsCity && (
              <InfiniteSentinel margin={LOOK_AHEAD_PX} loading={isPaging || !active} onMore={() => more(FEED)} />
            )}
            {loaded && !cursors[FEED] && feed.blocks.some(({ key }) => key !== MINE) && (
              <div className="flex flex-col items-center gap-3 py-2">
                <p className="small text-ink-muted">{t('explore.end')}</p>
                <Button
                  size="sm"
                  onClick={() => {
                    scroller.current!.scrollTo({ top: 0, behavior: scrollBehavior() })
                    void load()
                  }}
                >
                  {t('explore.end.newest')}
                </Button>
              </div>
            )}
          </div>
        </div>
      </div>
      <PlainButton
        aria-label={t('explore.new')}
        className="absolute end-4.5 bottom-[calc(104px+var(--kv-safe-bottom))] z-10 grid size-14 place-items-center rounded-[20px] bg-cosmic text-white inset-shadow-lit shadow-glow-brand transition-transform duration-150 ease-kv active:scale-95"
        feel="select"
        onClick={() => navigate('/post/new')}
      >
        <Plus aria-hidden="true" size={26} strokeWidth={2.4} />
      </PlainButton>

      <ExploreSearchSheet
        open={search !== null}
        start={search}
        posts={feed.all}
        onReadOn={loaded && cursors[FEED] ? () => more(FEED) : undefined}
        narrowed={narrowed > 0}
        onClose={closeSearch}
        onOpenPost={(posts, index, loadMore) => openPostInList(navigate, posts, index, loadMore)}
        onOpenPerson={openPerson}
        onOpenSettings={() => setFiltering(true)}
      />
      <ExploreFilterSheet
        open={filtering}
        onClose={() => setFiltering(false)}
        posts={state === 'ready' ? feed.others : undefined}
        more={loaded && !!cursors[FEED]}
      />
      <GamePickerSheet
        open={playing}
        reason="pick"
        only={BANNER_GAMES}
        onClose={() => setPlaying(false)}
        onOpen={(game) => {
          setPlaying(false)
          // Joins players who are already waiting, if there are any.
          navigate(seekPath(game))
        }}
      />
    </>
  )
}

/** Does what the URL asks for, once: search for something, or promote a post. */
function useUrlRequest(active: boolean, blocks: readonly ExploreBlock[], onSearch: (start: SearchStart | null) => void): void {
  const [query] = useSearchParams()
  const replace = useReplace()
  const words = active ? query.get('q') : null
  const promote = active ? query.get('promote') : null
  const ownPosts = useMyPosts()
  const { key } = useLocation()
  const used = useRef<string | null>(null)
  // Closes a search that was left open, unless the URL contains another one.
  useEndOnVisit(active, () => words === null && onSearch(null))
  useEffect(() => {
    // The URL stays for a moment after it was used.
    if ((words === null && promote === null) || used.current === key) return
    const id = Number(promote ?? Number.NaN)
    const post = [...postsOf(blocks), ...ownPosts].find((candidate) => candidate.id === id)
    // The post may still arrive with the feed.
    if (promote !== null && !post && Number.isFinite(id) && !blocks.length) return
    used.current = key
    if (!replace('/explore')) return
    if (words !== null) onSearch({ words, isLinked: true })
    if (post) openPromoteSheet(post)
  }, [words, promote, key, blocks, ownPosts, onSearch, replace])
}
