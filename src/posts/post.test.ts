import { beforeEach, expect, test } from 'vitest'
import { translate } from '#/core/i18n/translate'
import { type ApiPost, normalizePost, toPosts } from './post'
import { cachedPosts, cachePosts, keepOwnPictures } from './postRecords'
import {
  defaultPromotePlan,
  isPromoLive,
  promoEndFor,
  promoProgress,
  promotePlanById,
  setPromotePlans,
  usePromotedPosts,
} from './promoteStore'
import { promoSpanShort, promoteSpanText } from './promoteTexts'

const HOUR = 3_600_000
const city = { id: 1, name: { fa: 'اصفهان', en: 'Isfahan' } }
const post = (more: Partial<ApiPost> = {}): ApiPost => ({ id: 7, author: { id: 1, name: 'Sara', city }, ...more })
const photo = { id: 5, kind: 'photo', src: '/a.webp' }
const video = { id: '6', kind: 'video', src: '/a.mp4', poster: '/a.webp', srcset: 'x', duration_ms: 1499, w: 0, h: 640 }

test('a post with nothing but an id and an author can be rendered', () => {
  expect(normalizePost(post())).toMatchObject({
    kind: 'photo',
    src: '',
    caption: '',
    views: 0,
    likes: 0,
    liked: false,
    allowComments: true,
    top: [],
    mediaIds: [],
    media: undefined,
    vote: undefined,
    tags: undefined,
    hashtags: undefined,
  })
})

test('the first frame represents the whole post', () => {
  const one = normalizePost(post({ media: [video] }))
  expect(one).toMatchObject({ kind: 'video', video: '/a.mp4', src: '/a.webp', duration: 1, h: 640, mediaIds: [6] })
  expect([one.srcset, one.w, one.media]).toEqual([undefined, undefined, undefined])
  expect(normalizePost(post({ media: [{ ...video, poster: null, duration_ms: 1500 }] }))).toMatchObject({ src: '/a.mp4', duration: 2 })

  const several = normalizePost(post({ media: [photo, { ...video, id: 'x' }] }))
  expect(several).toMatchObject({ kind: 'photo', src: '/a.webp', mediaIds: [5] })
  expect(several.media?.map((frame) => frame.video)).toEqual([undefined, '/a.mp4'])
  expect(several.duration).toBeUndefined()
})

test('a post without place data shows the author’s city; a place of null shows none', () => {
  expect(normalizePost(post())).toMatchObject({ place: city.name, placeId: null })
  expect(normalizePost(post({ place: null })).place).toBeUndefined()
  expect(normalizePost(post({ place: { id: 3, name: city.name } }))).toMatchObject({ place: city.name, placeId: 3 })
})

test('line breaks are the same on this phone and from the server, which gets them from a form', () => {
  expect(normalizePost(post({ caption: 'Sea\r\nor hills?' })).caption).toBe('Sea\nor hills?')
})

test('a poll without a question uses the caption as its question', () => {
  const { vote } = normalizePost(post({ caption: 'Sea or hills?', vote: { question: null, options: ['Sea', 'Hills'], counts: [4] } }))
  expect(vote?.ask).toBe('Sea or hills?')
  expect(vote?.options.map(({ votes }) => votes)).toEqual([4, 0])
})

test('invalid entries and fields don’t break a list of posts', () => {
  expect(toPosts([post(), null, { id: 8 }, post({ id: 9 })]).map(({ id }) => id)).toEqual([7, 9])
  expect(toPosts({ error: 'x' })).toEqual([])
  const odd = { ...post(), media: [null, photo], vote: { question: 'Sea?', options: null }, likers: [null], tags: 'sea' }
  expect(toPosts([odd, post({ id: 9 })])).toMatchObject([
    { src: '/a.webp', vote: undefined, likerFaces: [], hashtags: undefined },
    { id: 9 },
  ])
})

test('a photo or clip without an address doesn’t break a list, nor get the picture of another post', () => {
  const posts = toPosts([photo, video].map((file, id) => ({ ...post({ id: id + 20 }), media: [{ ...file, src: null, poster: null }] })))
  keepOwnPictures(posts[0]!, { ...posts[0]!, src: 'data:own' })
  expect(cachedPosts(cachePosts(posts, 0))).toMatchObject(posts.map(({ art }) => ({ src: '', art })))
})

beforeEach(() => usePromotedPosts.setState({ promos: {} }))

test('promotions follow the server’s data of each post', () => {
  const until = Date.now() + 10 * HOUR
  const promo = () => usePromotedPosts.getState().promos[7]
  const cachePromotion = (promoted_until: number | null) => cachePosts([normalizePost(post({ promoted_until }))], 0)
  cachePromotion(until)
  expect(promo()).toMatchObject({ plan: 'd1', at: until - 24 * HOUR, until })

  usePromotedPosts.getState().hydrate(7, { plan: 'd3', at: 5, until, since: { views: 1, likes: 0, comments: 0 } })
  cachePromotion(until + 1)
  expect(promo()).toEqual({ plan: 'd3', at: 5, until: until + 1, since: { views: 1, likes: 0, comments: 0 } })

  cachePromotion(null)
  expect(promo()).toBeUndefined()
})

test('a longer plan keeps the start of a running promotion', () => {
  const now = 100 * HOUR
  const running = { plan: 'd1', at: now - 2 * HOUR, until: now + 22 * HOUR }
  expect(promoEndFor(promotePlanById('d7'), running, now)).toBe(now + 166 * HOUR)
  expect(promoEndFor(promotePlanById('d7'), { ...running, until: now }, now)).toBe(now + 168 * HOUR)
  expect([promoProgress(null, now), promoProgress(running, now), promoProgress({ ...running, at: running.until }, now)]).toEqual([
    0,
    2 / 24,
    1,
  ])
  expect([isPromoLive(running, running.until), isPromoLive(running, running.until - 1)]).toEqual([false, true])
})

test('an empty list of plans is ignored, and an unknown id yields the second plan', () => {
  setPromotePlans([])
  expect([defaultPromotePlan(), promotePlanById('x').id]).toEqual(['d1', 'd1'])
  setPromotePlans([{ id: 'only', hours: 1 }])
  expect([defaultPromotePlan(), promotePlanById('x').id]).toEqual(['only', 'only'])
})

test.each([
  [0, '0 min', '0 min'],
  [90_000, '1 min', '1 min'],
  [HOUR, '59 min', '59 min'],
  [HOUR + 1000, '1 hour', '1 hour'],
  [1.5 * HOUR, '1 h 29 min', '1 hour'],
  [25 * HOUR + 61_000, '1 d 1 h', '1 day'],
])('%i ms of a promotion show as %s', (ms, long, short) => {
  const t = ((key: never, values: never) => translate('en', key, values)) as never
  expect([promoteSpanText(ms, String, t), promoSpanShort(ms, String, t)]).toEqual([long, short])
})
