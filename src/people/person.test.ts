import { beforeEach, expect, test } from 'vitest'
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { serverCityId } from './citySlug'
import { type ApiUser, toPeople, toPerson } from './person'

const both = (text: string) => ({ fa: text, en: text })
const person = (fields: Partial<ApiUser>) => toPerson({ id: 7, username: 'sara', ...fields })

beforeEach(() => {
  useBootstrapStore.getState().set({ cities: [{ id: 3, slug: 'isfahan' }] })
})

test('a record with nothing but an id becomes a person that can be shown', () => {
  expect(toPerson({ id: 7 })).toMatchObject({
    name: '',
    age: 0,
    gender: null,
    photos: [''],
    at: null,
    lastSeenMin: null,
    education: 'diploma',
  })
})

test.each([
  ['a name of only spaces', { name: '   ' }, { name: 'sara' }],
  ['a name with spaces around it', { name: ' سارا ' }, { name: 'سارا' }],
  ['a name that nobody can see', { name: '\u3164\u200b\u2800' }, { name: 'sara' }],
  ['a name that turns the sentence around', { name: '\u202eSara\u2066' }, { name: 'Sara' }],
  ['a name with a half-space', { name: 'علی\u200cرضا' }, { name: 'علی\u200cرضا' }],
  ['a name of emoji', { name: '👩🏽‍🚀❤️' }, { name: '👩🏽‍🚀❤️' }],
  ['another gender', { gender: 'o' }, { gender: null }],
  ['photos', { photos: [{ url: '/a.webp' }, { url: '/b.webp' }], avatar: '/c.webp' }, { photos: ['/a.webp', '/b.webp'] }],
  ['an avatar, but no photos', { photos: [], avatar: '/c.webp' }, { photos: ['/c.webp'] }],
  ['a verified photo, but no seal', { flags: { photo_verified: true } }, { photoVerified: true, seal: undefined }],
  ['two reasons for a seal', { flags: { staff: true, official: true } }, { seal: 'account' }],
  ['a city with the server’s own id', { city: { id: 3, name: { fa: 'اصفهان', en: 'Isfahan' } } }, { cityId: 'isfahan' }],
  ['an unknown city', { city: { id: 9, name: both('?') } }, { cityId: undefined }],
  ['a place', { place: { lng: 51, lat: 35, m: 700, src: 'device' } }, { at: [51, 35], placeM: 700 }],
  ['an incomplete place', { place: { lng: 51 } as ApiUser['place'] }, { at: null }],
  ['some counters', { counts: { followers: 4, likes: 2 } }, { counts: { followers: 4, following: 0, posts: 0, likes: 2 } }],
  [
    'an interest that is newer than the app',
    { interests: ['books', 'skydiving'] },
    { interests: [{ fa: 'کتاب', en: 'Books' }, both('skydiving')] },
  ],
  ['a phone whose clock is behind', { last_seen_at: Date.now() + 90_000 }, { lastSeenMin: 0 }],
] satisfies [string, Partial<ApiUser>, object][])('%s', (_, sent, drawn) => {
  expect(person(sent)).toMatchObject(drawn)
})

test('an invalid entry of a list is left out, but something that isn’t a list is an error', () => {
  expect(toPeople([{ id: 1 }, null, 'x', { name: 'nobody' }, { id: 2, name: 5, photos: [null] }]).map(({ id }) => id)).toEqual([1, 2])
  expect(() => toPeople(null)).toThrow()
})

test('cities have the ids of the latest start-up data', () => {
  expect(person({ city: { id: 3, name: both('') } }).cityId).toBe('isfahan')
  useBootstrapStore.getState().set({ cities: [{ id: 3, slug: 'rasht' }] })
  expect(person({ city: { id: 3, name: both('') } }).cityId).toBe('rasht')
  expect(serverCityId('rasht')).toBe(3)
})
