import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { playAction } from '../dev/server/matches/matches'
import { beginMatch } from './beginMatch'
import { eachScreen, openAsSara } from './sara'

/**
 * Servers differ in how they send some values, and these are the two ways. In both, the stand-in server refuses requests that no route
 * accepts, and then `openApp` fails the test.
 */
const WAYS = [
  ['the usual way', false],
  ['the other way', true],
] as const
const LONG = 300_000

test.each(WAYS)('the screens show the server’s data, sent in %s', { timeout: LONG }, async (_, isOdd) => {
  const app = await openAsSara({ isOdd, town: true })
  await eachScreen(app)
  const { refused, errors } = app
  expect({ refused, errors }).toEqual({ refused: [], errors: [] })
})

const tap = (name: string | RegExp) => (page: Page) =>
  page.getByRole('button', { name }).filter({ visible: true }).last().tap({ force: true, timeout: 3000 })

/** The position of a point on the board, given as fractions of its size. */
async function spot(page: Page, selector: string, x: number, y: number): Promise<[number, number]> {
  const box = (await page.locator(selector).first().boundingBox({ timeout: 1000 }))!
  return [box.x + x * box.width, box.y + y * box.height]
}

/** For each game: its path, an action for the user's turn, the move with which the opponent leaves, and the text at the end. */
const GAMES = {
  quiz: { place: '/game', act: tap(/^Ready/), quit: 'quit', end: 'The match didn’t begin' },
  monch2: { place: '/ludo', act: tap('Roll'), quit: 'leave', end: 'First place' },
  chess: {
    place: '/chess',
    async act(page: Page) {
      for (const y of [6.5, 4.5]) await page.touchscreen.tap(...(await spot(page, '[role=img][aria-label=Chess]', 4.5 / 8, y / 8)))
    },
    quit: 'leave',
    end: 'You won',
  },
  football: {
    place: '/football',
    async act(page: Page) {
      const [x, y] = await spot(page, 'canvas', 0.5, 0.75)
      await page.mouse.move(x, y)
      await page.mouse.down()
      await page.mouse.move(x, y + 60, { steps: 4 })
      await page.mouse.up()
    },
    quit: 'leave',
    end: 'You won',
  },
  nard: {
    place: '/nard',
    async act(page: Page) {
      for (const lit of ['.is-movable', '.nard-target']) await page.touchscreen.tap(...(await spot(page, lit, 0.5, 0.5)))
    },
    quit: 'leave',
    end: 'You won the match',
  },
  yahtzee: { place: '/yahtzee', act: tap('Roll the dice'), quit: 'leave', end: 'Your opponent left the game' },
}

test.each(WAYS)('one game of each kind can be played, with data sent in %s', { timeout: LONG }, async (_, isOdd) => {
  const { page, origin, standIn, me, refused, errors } = await openAsSara({ isOdd })
  const rival = standIn.world.addUser({ name: 'Reza' })
  for (const [game, { place, act, quit, end }] of Object.entries(GAMES)) {
    const match = beginMatch(standIn, game, me, rival)
    const before = JSON.stringify(match.board)
    await page.goto(`${origin}${place}?match=${match.id}`)
    const seat = match.seats.find(({ user }) => user === me.id)!
    const hasActed = async () => {
      await act(page).catch(() => {})
      // A missed turn changes the board too.
      return JSON.stringify(match.board) !== before && !seat.missed
    }
    await expect.poll(hasActed, { interval: 700 }).toBe(true)
    playAction(standIn, rival, match.id, quit, {})
    await page.getByText(end).filter({ visible: true }).first().waitFor()
  }
  expect({ refused, errors }).toEqual({ refused: [], errors: [] })
})
