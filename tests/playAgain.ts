import type { Page } from 'playwright'
import { expect, test, vi } from 'vitest'
import { seatsFor } from '#/games/platform/gameCatalogue'
import { seekPath } from '#/games/platform/gamePaths'
import { GAMES } from '#/games/platform/games'
import { HOUR, MINUTE, SECOND } from '#/lib/time'
import { type Match, matchById, matchesWith } from '../dev/server/matches/matches'
import { placesAt, roomsOf, takeSeat } from '../dev/server/matches/rooms'
import type { StandIn } from '../dev/server/standIn'
import type { User } from '../dev/server/world'
import { asGuest, openApp } from './app'

const NEIGHBOUR: User['ways'] = { lang: 'en', quick: true, onlyLikes: false, plays: true, owl: false }
const again = (page: Page) => page.getByRole('button', { name: 'Play again' })
/**
 * Pressed by key, like all buttons here, because a tap waits until the page is drawn. On a busy machine, two phones in one browser delay each
 * other's drawing.
 */
const playOn = (page: Page) => again(page).press('Enter')

/** A user with an account who looks for an opponent. */
async function seeker(game: string, beside?: Awaited<ReturnType<typeof openApp>>) {
  const phone = await openApp({ before: asGuest, path: '/game', beside })
  const { page, standIn, origin } = phone
  await page.addLocatorHandler(page.getByRole('dialog', { name: 'Checkmate' }), (poster) => poster.getByRole('button').press('Enter'))
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kv.token')), { timeout: MINUTE }).toBeTruthy()
  const asked = () => standIn.calls.filter(({ method, path }) => method === 'POST' && /^\/games\/(rooms|\w+\/queue)/.test(path)).length
  const before = asked()
  await page.goto(origin + seekPath(game))
  await page.getByRole('dialog').getByRole('button', { name: 'Play', exact: true }).press('Enter', { timeout: MINUTE })
  await expect.poll(asked, { timeout: MINUTE }).toBeGreaterThan(before)
  return phone
}

/** Returns the match between the two users, with residents in the other seats, when both phones are subscribed to it. */
async function together(standIn: StandIn, two: readonly User[], before?: Match): Promise<Match> {
  const find = () => {
    const room = roomsOf(standIn).find(({ state, players }) => state === 'open' && two.every(({ id }) => players.includes(id)))
    while (room && placesAt(room) > 0) takeSeat(standIn, room, standIn.world.addUser({ ways: NEIGHBOUR }))
    const [match] = matchesWith(standIn, two[0]!).filter(({ state, id }) => state === 'playing' && id !== before?.id)
    return match?.seats.some(({ user }) => user === two[1]!.id) ? match : undefined
  }
  await expect.poll(find, { timeout: MINUTE }).toBeDefined()
  const match = find()!
  await expect.poll(() => standIn.realtime.subscribers(`private-match.${match.id}`), { timeout: MINUTE }).toBe(2)
  return match
}

/** Ends the match as if both users had put their phones away and the server had played for them. */
function playOut(standIn: StandIn, two: readonly User[], { id }: Match): void {
  for (const user of two) user.ways = NEIGHBOUR
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + HOUR })
  expect(matchById(standIn, id).state).toBe('done')
  vi.useRealTimers()
  for (const user of two) user.ways = undefined
}

/** Every second game. Two test files share the games and run side by side. */
export const playEveryOther = (first: 0 | 1) =>
  test.each(GAMES.flatMap(({ id }, place) => (place % 2 === first ? id : [])))(
    'two people find each other in %s, continue after a lost connection, and play again',
    { timeout: 10 * MINUTE },
    playAgain,
  )

async function playAgain(game: string): Promise<void> {
  const first = await seeker(game)
  const { standIn } = first
  const second = await seeker(game, first)
  const pages = [first.page, second.page]
  const two = [...standIn.world.users.values()].filter(({ guest }) => guest)
  const match = await together(standIn, two)

  // One phone loses its connection, and the server plays for users who are slow.
  for (const user of two) user.ways = NEIGHBOUR
  await first.context.setOffline(true)
  standIn.realtime.cut()
  await first.page.waitForTimeout(10 * SECOND)
  await expect.poll(() => matchById(standIn, match.id).version, { timeout: MINUTE }).toBeGreaterThan(2)
  await first.context.setOffline(false)
  playOut(standIn, two, match)

  for (const page of pages) await again(page).waitFor({ timeout: 2 * MINUTE })
  await Promise.all(pages.map(playOn))
  const next = await together(standIn, two, match)
  // The next match may open on the same page, and screen readers have to hear about it.
  for (const page of pages)
    await expect.poll(() => page.evaluate(() => document.activeElement?.tagName), { message: game }).not.toBe('BODY')
  playOut(standIn, two, next)

  for (const page of pages) await again(page).waitFor({ timeout: 2 * MINUTE })
  await playOn(first.page)
  await second.page.getByText('wants another game').waitFor()
  // After a while, a table for more than two players is open to everyone.
  if (seatsFor(game) === 2) expect(roomsOf(standIn).filter(({ state, private: isPrivate }) => state === 'open' && !isPrivate)).toEqual([])
  await playOn(second.page)
  await together(standIn, two, next)
  expect([first.errors, second.errors]).toEqual([[], []])
}
