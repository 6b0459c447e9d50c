import type { ReactNode } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import type { City } from '#/core/text/cities'
import { findNamesakes } from '#/people/findPeople'
import type { Person } from '#/people/person'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { InfiniteSentinel } from '#/ui/kit/lists/InfiniteSentinel'
import type { Post } from '../../post'
import { CityScopeRow, PersonResultRow, PostResultTile, SearchSectionHeader, TagResultRow } from './SearchRows'
import { countResults, type SearchResults } from './searchScope'
import type { useExploreSearch } from './useExploreSearch'

/** How many results of each kind the tab for all results shows. */
const FIRST = { people: 4, posts: 9, tags: 5, cities: 4 }
/** How far below the screen the next results are loaded. */
export const LOOK_AHEAD_PX = 1200
/** From this number on, a count is only followed by a plus sign. */
const MANY = 10

export type SearchTab = 'all' | 'people' | 'posts' | 'tags'

export function useFormatCount(): (value: number) => string {
  const num = useNum()
  return (value) => `${num(value)}${value >= MANY ? '+' : ''}`
}

interface ExploreSearchResultsProps {
  results: SearchResults
  cities: readonly City[]
  /** What the user searches for. */
  terms: readonly string[]
  tab: SearchTab
  onTab: (tab: SearchTab) => unknown
  /** The tag to which the search is limited. */
  tag: string | null
  /** The search is limited to a tag or a city, whose results are all shown at once. */
  limited: boolean
  search: Pick<ReturnType<typeof useExploreSearch>, 'hasMore' | 'loading' | 'loadMorePosts'>
  onTag: (slug: string) => unknown
  onCity: (id: string) => unknown
  onPerson: (person: Person) => unknown
  onPost: (posts: readonly Post[], index: number) => unknown
  /** Below the posts. */
  children?: ReactNode
}

/** What was found, one section for each kind. */
export function ExploreSearchResults(props: ExploreSearchResultsProps) {
  const { results, cities, terms, tab, onTab, tag, limited, search, onTag, onCity, onPerson, onPost, children } = props
  const { people, elsewhere, posts, tags } = results
  const t = useT()
  const num = useNum()
  const formatCount = useFormatCount()
  const isSectionShown = (kind: SearchTab) => tab === 'all' || tab === kind
  const limitItems = <Item,>(items: readonly Item[], most: number) => (tab === 'all' && !limited ? items.slice(0, most) : items)
  const moreButton = (kind: SearchTab, all: number, most: number, hasMore = false) =>
    all > most || hasMore
      ? { more: hasMore ? t('explore.search.more.all') : t('explore.search.more', { n: num(all) }), onMore: () => onTab(kind) }
      : {}
  const hasNamesake = findNamesakes([...people, ...elsewhere])
  const renderPerson = (person: Person) => (
    <PersonResultRow key={person.id} person={person} hasNamesake={hasNamesake(person)} terms={terms} onOpen={onPerson} />
  )
  return (
    <>
      {tab === 'all' && <CityScopeRow cities={cities.slice(0, FIRST.cities)} alone={!countResults(results)} onPick={onCity} />}
      {isSectionShown('tags') && tags.length > 0 && (
        <section>
          {tab === 'all' && <SearchSectionHeader title={t('explore.search.tab.tags')} {...moreButton('tags', tags.length, FIRST.tags)} />}
          {limitItems(tags, FIRST.tags).map((row) => (
            <TagResultRow key={row.slug} tag={row} terms={terms} onClick={() => onTag(row.slug)} />
          ))}
        </section>
      )}
      {isSectionShown('people') && people.length > 0 && (
        <section>
          {tab === 'all' && (
            <SearchSectionHeader title={t('explore.search.people')} {...moreButton('people', people.length, FIRST.people)} />
          )}
          {limitItems(people, FIRST.people).map(renderPerson)}
        </section>
      )}
      {isSectionShown('people') && elsewhere.length > 0 && (
        <section>
          <SearchSectionHeader title={t('explore.search.elsewhere')} />
          <p className="small px-1 pb-2 text-ink-muted">{t('explore.search.elsewhere.sub')}</p>
          {elsewhere.map(renderPerson)}
        </section>
      )}
      {isSectionShown('posts') && posts.length > 0 && (
        <section>
          {tag ? (
            <SearchSectionHeader
              title={t('explore.search.inTag', { tag })}
              hint={t('explore.search.results', { n: formatCount(posts.length) })}
            />
          ) : (
            tab === 'all' && (
              <SearchSectionHeader
                title={t('explore.search.posts')}
                {...(!limited && moreButton('posts', posts.length, FIRST.posts, search.hasMore))}
              />
            )
          )}
          <div className="grid grid-cols-3 gap-1.5">
            {limitItems(posts, FIRST.posts).map((post, k) => (
              <PostResultTile
                key={post.id}
                post={post}
                onClick={() => {
                  haptic('select')
                  onPost(posts, k)
                }}
              />
            ))}
          </div>
          {(limited || tab === 'posts') && search.hasMore && (
            <InfiniteSentinel margin={LOOK_AHEAD_PX} loading={search.loading} onMore={search.loadMorePosts} />
          )}
        </section>
      )}
      {isSectionShown('posts') && children}
      <AdSlot slot="explore.search.results" />
    </>
  )
}
