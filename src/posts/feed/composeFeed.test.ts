import { expect, test } from 'vitest'
import { DEMO_ORIGIN } from '#/account/distanceOrigin'
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { cityById } from '#/core/text/cities'
import { EMPTY_PERSON, type Person } from '#/people/person'
import type { ExploreBlock, Post } from '../post'
import { demoPostById, sampleBlocks } from '../samplePosts'
import { layTiles, packBento, TILE_SPANS } from './bento'
import { composeFeed, putOwnPostsFirst, type Viewer } from './composeFeed'
import {
  activeFilterCount,
  EXPLORE_FILTER_DEFAULTS,
  filtersAtDefault,
  personPassesFilters,
  postPassesFilters,
  topicsOfPost,
} from './exploreSettings'
import { resultsIn } from './search/searchScope'

const model = demoPostById(1)!
const postBy = (id: number, author: Partial<Person>, more: Partial<Post> = {}): Post => ({
  ...model,
  ...more,
  id,
  author: { ...EMPTY_PERSON, id: id + 100, ...author },
})
const blockOf = (...posts: (Post | 'ad')[]): ExploreBlock => ({ key: 'feed', title: 'explore.feed.title', fresh: posts.length, posts })
const viewer: Viewer = { blocked: [], muted: [], hidden: [], filters: EXPLORE_FILTER_DEFAULTS, from: DEMO_ORIGIN }
const idsOf = (blocks: readonly ExploreBlock[]) => blocks.map(({ posts }) => posts.map((post) => (post === 'ad' ? 'ad' : post.id)))

/** A point this many km north of the origin for distances. */
const north = (km: number): [number, number] => [DEMO_ORIGIN[0], DEMO_ORIGIN[1] + km / 111.195]

const near = postBy(1, { at: north(4.9), online: true })
const far = postBy(2, { at: north(5.2) }, { kind: 'video' })
const nowhere = postBy(3, {}, { kind: 'photo' })
const feed = [blockOf(near, 'ad', far, nowhere)]

test.each([
  ['all', [[1, 'ad', 2, 3]]],
  ['near', [[1]]],
  ['online', [[1]]],
  ['video', [[2]]],
] as const)('the filter "%s"', (chip, ids) => {
  const photos = [blockOf({ ...near, kind: 'photo' }, 'ad', far, nowhere)]
  const composed = composeFeed(photos, chip, viewer)
  expect(idsOf(composed.blocks)).toEqual(ids)
  expect(composed.counts).toEqual({ near: 1, online: 1 })
})

test('everybody in the user’s own city is near', () => {
  const neighbour = postBy(4, { cityId: 'shiraz', at: north(20) })
  const shown = (cityId: string) => composeFeed([blockOf(neighbour)], 'near', { ...viewer, cityId }).swipeOrder.length
  expect([shown('shiraz'), shown('yazd')]).toEqual([1, 0])
})

test('a post belongs to the city that it names, and not to that of its author', () => {
  useBootstrapStore.getState().set({ cities: [{ id: 7, slug: 'yazd' }] })
  const post = postBy(5, { cityId: 'shiraz' }, { placeId: 7 })
  const isFoundIn = (id: string) => [
    postPassesFilters(post, { ...EXPLORE_FILTER_DEFAULTS, cityIds: [id] }, null),
    resultsIn(cityById(id), { people: [], posts: [post], tags: [] }, [], []).posts.length > 0,
  ]
  expect([isFoundIn('yazd'), isFoundIn('shiraz')]).toEqual([
    [true, true],
    [false, false],
  ])
})

test.each([
  ['blocked', { blocked: [101] }],
  ['muted', { muted: [101] }],
  ['hidden', { hidden: [1] }],
])('%s people and posts are left out', (_, change) => {
  expect(composeFeed(feed, 'all', { ...viewer, ...change }).swipeOrder.map(({ id }) => id)).toEqual([2, 3])
})

test('a block needs at least one post, and filters remove its advertisements', () => {
  expect(composeFeed([blockOf('ad')], 'all', viewer).blocks).toEqual([])
  const filters = { ...EXPLORE_FILTER_DEFAULTS, gender: 'w' as const }
  expect(idsOf(composeFeed(feed, 'all', { ...viewer, filters }).blocks)).toEqual([[1, 2, 3]])
})

test('an archived post appears neither in the feed nor in the block of own posts', () => {
  const archived = { ...near, archived: true as const }
  expect([composeFeed([blockOf(archived, far)], 'all', viewer).swipeOrder, putOwnPostsFirst([], [archived], () => false, viewer)]).toEqual([
    [far],
    [],
  ])
})

test('own posts come first, in a block of three, and nowhere else', () => {
  const ownPosts = [11, 12, 13, 14, 15].map((id) => postBy(id, { id: 7 }))
  const [mine, others] = putOwnPostsFirst([blockOf(near, ...ownPosts)], ownPosts, (id) => id === 7, viewer)
  expect([idsOf([mine!, others!]), mine!.fresh]).toEqual([[[11, 12, 13], [1]], 3])
  const { counts } = composeFeed([{ ...mine!, posts: [{ ...near, id: 11 }] }, others!], 'all', viewer)
  expect(counts).toEqual({ near: 1, online: 1 })
})

test.each([
  ['an unknown age passes', { age: 0 }, {}, true],
  ['an age above the limit doesn’t pass', { age: 41 }, { ageTo: 40 }, false],
  ['the last age includes everybody who is older', { age: 75 }, {}, true],
  ['an unknown gender passes only for everyone', { gender: null }, { gender: 'm' as const }, false],
  ['a distance just within the radius passes', { at: north(24.9) }, { radiusKm: 25 }, true],
  ['a distance beyond the radius doesn’t pass', { at: north(25.2) }, { radiusKm: 25 }, false],
  ['an unknown place passes', { at: null }, { radiusKm: 25 }, true],
  ['another city', { cityId: 'yazd' }, { cityIds: ['tehran'] }, false],
  ['no city', { cityId: '' }, { cityIds: ['tehran'] }, false],
  ['an unverified person doesn’t pass', {}, { verifiedOnly: true }, false],
])('filters: %s', (_, person, filters, passes) => {
  expect(personPassesFilters({ ...EMPTY_PERSON, ...person }, { ...EXPLORE_FILTER_DEFAULTS, ...filters }, DEMO_ORIGIN)).toBe(passes)
})

test('autoplay is a setting, but doesn’t count as a filter', () => {
  const still = { ...EXPLORE_FILTER_DEFAULTS, autoplay: false }
  expect([activeFilterCount(still), filtersAtDefault(still)]).toEqual([0, false])
  expect(activeFilterCount({ ...EXPLORE_FILTER_DEFAULTS, ageFrom: 20, ageTo: 30 })).toBe(1)
})

test('topics are recognized by their tags, in both languages and any spelling', () => {
  expect(topicsOfPost(demoPostById(7)!)).toEqual(['travel', 'hiking'])
  expect(topicsOfPost({ hashtags: ['Music', 'كتاب'] })).toEqual(['music', 'books'])
})

test('the first post is large, whatever was filtered out before it, and advertisements don’t change the other tiles', () => {
  const sizes = (posts: (Post | 'ad')[]) => layTiles(posts).tiles.flatMap(({ post, size }) => (post ? [[post.id, size]] : []))
  expect(sizes([near, far, nowhere])).toEqual([
    [1, 'hero'],
    [2, 'small'],
    [3, 'small'],
  ])
  expect(sizes(['ad', far, 'ad', nowhere])).toEqual([
    [2, 'hero'],
    [3, 'small'],
  ])
})

test('tiles fill gaps, and never overlap', () => {
  const { places, rows } = packBento([TILE_SPANS.hero, TILE_SPANS.wide, TILE_SPANS.small, TILE_SPANS.tall])
  expect(places.map(({ row, column }) => [row, column])).toEqual([
    [0, 0],
    [2, 0],
    [0, 2],
    [1, 2],
  ])
  expect(rows).toBe(4)
  const entries = sampleBlocks('en').flatMap(({ posts }) => posts)
  const long = layTiles(Array.from({ length: 40 }, () => entries).flat())
  const cells = long.tiles.flatMap(({ row, column, rows: down, columns }) =>
    Array.from({ length: down * columns }, (_, k) => `${row + Math.floor(k / columns)} ${column + (k % columns)}`),
  )
  expect(new Set(cells).size).toBe(cells.length)
})
