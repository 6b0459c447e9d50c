/*
 * Checks the deck filters at their limits: who matches, which filters count as active, and what
 * survives the conversion to and from the server's fields. The last two tests cover the notice
 * about Gold ending. They work on shared stores and the one current alert, so state left by one
 * test can reach the next.
 */
import { expect, test } from 'vitest'
import { ACCESS_OPEN, useAccessStore } from '#/core/access/accessStore'
import { changeOwner } from '#/core/storage/persistedStore'
import { pause, SECOND } from '#/lib/time'
import { filterNameOf, INTERESTS } from '#/people/interests'
import { EMPTY_PERSON, type Person } from '#/people/person'
import { useWalletStore } from '#/rewards/walletStore'
import { logScale } from '#/ui/kit/fields/sliderScale'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import {
  countActiveFilters,
  DEFAULT_DECK_FILTERS,
  type DeckFilters,
  deckFiltersKey,
  FILTER_INTERESTS,
  fromServerFilters,
  KM,
  matchesDeckFilters,
  toServerFilters,
  useDeckFiltersStore,
} from './deckFiltersStore'
import { watchGoldFilters } from './goldFilters'

/**
 * The profile label is longer than the filter's id 'فیلم', so a match depends on `filterNameOf`.
 */
const film = { fa: 'فیلم و سریال', en: 'Film & TV' }
/**
 * An unknown distance passes a limit, but an unknown last visit fails every presence except 'all'.
 */
const cases: [what: string, filters: Partial<DeckFilters>, person: Partial<Person>, km: number | null, passes: boolean][] = [
  ['exactly the oldest', { ageTo: 40 }, { age: 40 }, null, true],
  ['too old', { ageTo: 40 }, { age: 41 }, null, false],
  ['older than the last age', {}, { age: 75 }, null, true],
  ['any distance', {}, {}, 500, true],
  ['no known distance', { maxKm: 10 }, {}, null, true],
  ['too far', { maxKm: 10 }, {}, 10.5, false],
  ['far away, with the slider almost at its end', { maxKm: 29.995 }, {}, 500, true],
  ['here a minute ago, wanted now', { presence: 'now' }, { lastSeenMin: 1 }, null, false],
  ['here an hour ago', { presence: 'recent' }, { lastSeenMin: 60 }, null, true],
  ['here more than an hour ago', { presence: 'recent' }, { lastSeenMin: 61 }, null, false],
  ['never seen', { presence: 'today' }, { lastSeenMin: null }, null, false],
  ['an interest whose name is longer in profiles', { interests: ['فیلم'] }, { interests: [film] }, null, true],
  ['another interest', { interests: ['سفر'] }, { interests: [film] }, null, false],
]
test.each(cases)('%s', (_, filters, person, km, passes) => {
  // Age 30 lies within the default range, so each case fails or passes only by what it sets
  // itself.
  expect(matchesDeckFilters({ ...EMPTY_PERSON, age: 30, ...person }, km, { ...DEFAULT_DECK_FILTERS, ...filters })).toBe(passes)
})

test('equal filters have the same key, and survive the conversion for the server', () => {
  // The interest at index 7 contains a zero-width non-joiner, which has to survive the round trip
  // too.
  const filters: DeckFilters = { ...DEFAULT_DECK_FILTERS, maxKm: 6, ageFrom: 23, gender: 'w', interests: [FILTER_INTERESTS[7]!.id, 'سفر'] }
  expect(deckFiltersKey(DEFAULT_DECK_FILTERS)).toBe('all|18|60|any|-|all|')
  // The key sorts the interests, so the order in which they were picked doesn't matter.
  expect(deckFiltersKey({ ...filters, interests: [...filters.interests].reverse() })).toBe(deckFiltersKey(filters))
  expect(fromServerFilters(toServerFilters(filters))).toEqual(filters)
  // Distance, age, gender and interests make four; two interests still count as one filter.
  expect(countActiveFilters(filters)).toBe(4)
})

test('each interest is one of those in profiles, also if an earlier version has stored its old name', () => {
  const names = INTERESTS.map(({ label }) => filterNameOf(label.fa))
  // Comparing with an empty list makes a failure show the ids that don't fit.
  expect(FILTER_INTERESTS.filter(({ id }) => !names.includes(id))).toEqual([])
  expect(fromServerFilters({ interests: ['فیلم و سریال', 'نقاشی و هنر', 'سفر'] }).interests).toEqual(['فیلم', 'نقاشی', 'سفر'])
})

test('a distance slider that is back at its end is no filter', () => {
  // The conversion through the scale may end slightly below 30, which the threshold of 29.99
  // absorbs.
  const { fromRaw, max } = logScale(KM.from, KM.to)
  expect(countActiveFilters({ ...DEFAULT_DECK_FILTERS, maxKm: fromRaw(max) })).toBe(0)
})

test('values out of range are corrected', () => {
  expect(toServerFilters({ ...DEFAULT_DECK_FILTERS, maxKm: 29.995 }).radiusKm).toBeNull()
  // 0.4 rounds to 0 and is then raised to the smallest radius, 1.
  expect(toServerFilters({ ...DEFAULT_DECK_FILTERS, maxKm: 0.4 }).radiusKm).toBe(1)
  expect([59, 60].map((ageTo) => toServerFilters({ ...DEFAULT_DECK_FILTERS, ageTo }).ageMax)).toEqual([59, 99])
  // 45 km becomes 30, the ages 16 and 70 become 18 and 60, and the unknown gender and the
  // interests that aren't a list fall back to their defaults.
  expect(fromServerFilters({ radiusKm: 45, ageMin: 16, ageMax: 70, gender: 'x', interests: 'film' })).toEqual(DEFAULT_DECK_FILTERS)
})

test('the next user of the phone doesn’t read that Gold has ended', async () => {
  changeOwner('1')
  watchGoldFilters()
  useWalletStore.setState({ gold: true })
  useDeckFiltersStore.getState().set({ ...DEFAULT_DECK_FILTERS, gender: 'w' })
  changeOwner('2')
  // Waits because the alert would come with a delay; checking at once would prove nothing.
  await pause(SECOND)
  expect(currentAlert()).toBeNull()
})

test('the user is told when filters that need Gold end with it, but not about others, and not without cards', async () => {
  const endGoldWith = (filters: Partial<DeckFilters>) => {
    // Gold has to be on first, so that `endGold` really is a change.
    useWalletStore.setState({ gold: true })
    useDeckFiltersStore.getState().set({ ...DEFAULT_DECK_FILTERS, ...filters })
    useWalletStore.getState().endGold()
  }
  watchGoldFilters()
  const { setPhone } = useAccessStore.getState()
  // Age filters apply without Gold as well, so nothing is lost here.
  endGoldWith({ ageTo: 40 })
  setPhone({ ...ACCESS_OPEN, around: 'off' })
  endGoldWith({ gender: 'w' })
  // One wait covers both endings above.
  await pause(50)
  expect(currentAlert()).toBeNull()
  setPhone(null)
  endGoldWith({ gender: 'w' })
  await expect.poll(() => currentAlert()?.id).toBe('gold-filters')
})
