import { expect, test } from 'vitest'
import { EMPTY_PERSON } from '#/people/person'
import { deckStatus } from './deckStatus'

const FULL = {
  live: true,
  people: [EMPTY_PERSON],
  ready: true,
  failed: false,
  hasMore: true,
  empty: null,
  next: 'costs',
  out: false,
} as const
const over = (reason: string) => ({ people: [], hasMore: false, next: 'none', empty: { reason, wider: 0 } }) as const

test.each([
  ['the cards', {}, null, 'none'],
  ['that the first people are loading', { ready: false, people: [], hasMore: false, next: 'none' }, 'dealing', 'none'],
  ['that the next page is loading', { next: 'none' }, 'dealing', 'none'],
  ['a failure only after the last card', { failed: true }, null, 'none'],
  ['a failure', { failed: true, next: 'none' }, 'dealing', 'none'],
  ['that nobody is left', over('filters'), 'out', 'filters'],
  ['that the user has no card for the next person', { out: true }, 'out', 'quota'],
  ['a person who costs no card', { out: true, next: 'free' }, null, 'none'],
  ['that more people need cards', { ...over('quota'), out: true }, 'out', 'quota'],
  ['that nobody is left, even to a user without cards', { ...over('filters'), out: true }, 'out', 'filters'],
  ['that the samples are loading', { live: false, people: [], ready: false, hasMore: false, next: 'none' }, 'dealing', 'none'],
] as const)('the deck shows %s', (_, change, instead, reason) => {
  expect(deckStatus({ ...FULL, ...change })).toMatchObject({ instead, reason })
})
