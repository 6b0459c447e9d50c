import { expect, test } from 'vitest'
import { loadTexts } from '#/core/i18n/dictionaries'
import { findGameLinks } from '#/core/rules/gameLinks'
import { agoLabel, lastSeenLabel } from '#/core/text/durations'
import { HOUR, MINUTE } from '#/lib/time'
import { bigEmojiOf } from './bigEmoji'
import { dayLabel } from './timeLabels'

await loadTexts()
const MORNING = new Date(2026, 11, 23, 9).getTime()

test.each([
  ['now', -5000],
  ['now', MINUTE - 1],
  ['1 min', MINUTE],
  ['23 h', 24 * HOUR - MINUTE],
  ['yesterday', 24 * HOUR],
  ['2 d', 47 * HOUR],
  ['6 d', 6 * 24 * HOUR + HOUR],
  ['1 w', 7 * 24 * HOUR],
])('%s', (label, age) => {
  expect(agoLabel(MORNING - age, MORNING, 'en')).toBe(label)
})

test('day labels follow the calendar, not the last 24 hours', () => {
  const soonAfterMidnight = new Date(2026, 11, 23, 0, 5).getTime()
  expect(dayLabel(soonAfterMidnight - 6 * MINUTE, soonAfterMidnight, 'en')).toBe('Yesterday')
  expect(dayLabel(soonAfterMidnight - 25 * HOUR, soonAfterMidnight, 'en')).toBe('December 21')
  expect(dayLabel(soonAfterMidnight - 25 * HOUR, soonAfterMidnight, 'fa')).toBe('۳۰ آذر')
  expect(lastSeenLabel(90, 'en')).toBe('2 h ago')
  expect(dayLabel(new Date(2025, 11, 30).getTime(), soonAfterMidnight, 'en')).toBe('30 December 2025')
  expect(dayLabel(new Date(2026, 2, 10).getTime(), soonAfterMidnight, 'fa')).toBe('۱۹ اسفند ۱۴۰۴')
})

test.each([
  ['🙂 🙂', 2],
  ['🇮🇷', 1],
  ['👨‍👩‍👧‍👦👍🏽', 2],
  ['🙂🙂🙂🙂', null],
  ['1️⃣', null],
  ['hi 🙂', null],
  ['  ', null],
])('the number of large emoji in %s is %s', (text, count) => {
  expect(bigEmojiOf(text)?.length ?? null).toBe(count)
})

test('a link to a game table with little other text becomes a card', async () => {
  const { gameLinkOf } = await import('./gameLinkOf')
  const text = 'Come! https://kivora.app/g/012345'
  expect(gameLinkOf(text, findGameLinks(text))).toEqual({ link: { kind: 'room', code: '012345' }, rest: 'Come!' })
  const long = `${'word '.repeat(12)}https://kivora.app/g/012345`
  expect(gameLinkOf(long, findGameLinks(long))).toBeNull()
  const twoGames = `${text} https://kivora.app/g/654321`
  expect(gameLinkOf(twoGames, findGameLinks(twoGames))).toBeNull()
})
