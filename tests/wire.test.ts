import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { forgetMatch, openMatch, play } from '../dev/server/matches/matches'
import { rulesOf } from '../dev/server/matches/rules'
import { openApp } from './app'

/** How what is left to the server is sent. Whatever its routes don't name is refused either way, and then `openApp` fails the test. */
const WAYS = [
  ['the usual way', false],
  ['the other way', true],
] as const
const LONG = 300_000

/** The app of somebody with an account, and a way to its screens. */
async function openAsSara(isOdd: boolean, town: boolean) {
  const app = await openApp({ town })
  const { page, origin } = app
  const { world } = app.standIn
  world.isOdd = isOdd
  const gold = isOdd ? { gold_until: Date.now() + 9e8 } : {}
  const me = world.addUser({ name: 'Sara', email: 'sara@example.com', me: { birth_date: '1999-04-07', gender: 'w', ...gold } })
  const { token, refresh_token } = world.issueTokens(me, 'her phone')
  const entries = {
    'kv.token': token,
    'kv.refresh': refresh_token,
    'kv.session': JSON.stringify({ state: { userId: String(me.id) }, version: 0 }),
    'kv.quickstart': '{"state":{"dismissed":true},"version":0}',
  }
  await page.evaluate((all) => Object.assign(localStorage, all), entries)
  const refused: string[] = []
  page.on('response', (reply) => {
    if (reply.status() >= 400 && reply.url().includes('/v1/')) refused.push(`${reply.status()} ${reply.url()}`)
  })
  await page.goto(origin)
  await page.getByRole('navigation').waitFor()
  const go = (path: string) =>
    page.evaluate((to) => {
      history.pushState(null, '', to)
      dispatchEvent(new PopStateEvent('popstate'))
    }, path)
  return { ...app, me, refused, go }
}

/** Each screen with something that only the server can have told. */
const SCREENS = {
  '/': /in tune/,
  '/messages': /waiting for your reply/,
  '/game': 'Your seat',
  '/me': 'Views today',
  '/notifications': 'Welcome to Kivora',
  '/missions': /\d of \d/,
  '/wheel': 'Spin for free',
  '/cup': 'Enter this cup',
  '/tournaments': 'Evening ludo cup',
  '/challenges': 'Win three games of Ludo',
  '/ranking': /\d wins/,
  '/me/gifts': /Received · [1-9]/,
  '/me/badges': /[1-9] of 53/,
  '/settings/wallet': 'Welcome gift',
  '/settings/support': 'Common questions',
  '/shop': /You own \d+ of/,
  '/style': 'Owned',
  '/games/chess': /\d ratings/,
  '/game/next': 'Hokm',
}

test.each(WAYS)('the screens show what the server has; it speaks %s', { timeout: LONG }, async (_, isOdd) => {
  const { page, refused, errors, go } = await openAsSara(isOdd, true)
  for (const [path, told] of Object.entries(SCREENS)) {
    await go(path)
    await page.getByText(told).filter({ visible: true }).first().waitFor()
  }
  await go('/explore')
  await page.locator('.bento-tile').first().waitFor()
  expect({ refused, errors }).toEqual({ refused: [], errors: [] })
})

const tap = (name: string | RegExp) => (page: Page) =>
  page.getByRole('button', { name }).filter({ visible: true }).last().tap({ force: true, timeout: 3000 })

/** Where on the board, in parts of it. */
async function spot(page: Page, selector: string, x: number, y: number): Promise<[number, number]> {
  const box = (await page.locator(selector).first().boundingBox({ timeout: 1000 }))!
  return [box.x + x * box.width, box.y + y * box.height]
}

/** For each game: its place, something to do there whenever it is the person's turn, and the word at the end. */
const GAMES = {
  quiz: { place: '/game', act: tap(/^Ready/), quit: 'quit', end: 'You won' },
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

test.each(WAYS)('one game of each kind; the server speaks %s', { timeout: LONG }, async (_, isOdd) => {
  const { page, origin, standIn, me, refused, errors } = await openAsSara(isOdd, false)
  const rival = standIn.world.addUser({ name: 'Reza' })
  /** A match in which the person is the first to do something. */
  const beginMatch = (game: string): ReturnType<typeof openMatch> => {
    const match = openMatch(standIn, game, [me, rival])
    if (match.seats.find(({ user }) => user === me.id)?.seat === rulesOf(game).turn(match.board)) return match
    forgetMatch(standIn.world, match.id)
    return beginMatch(game)
  }
  for (const [game, { place, act, quit, end }] of Object.entries(GAMES)) {
    const match = beginMatch(game)
    const before = JSON.stringify(match.board)
    await page.goto(`${origin}${place}?match=${match.id}`)
    const seat = match.seats.find(({ user }) => user === me.id)!
    const hasActed = async () => {
      await act(page).catch(() => {})
      // A turn that was missed changes the board, too.
      return JSON.stringify(match.board) !== before && !seat.missed
    }
    await expect.poll(hasActed, { interval: 700, timeout: 40_000 }).toBe(true)
    play(standIn, rival, match.id, quit, {})
    await page.getByText(end).filter({ visible: true }).first().waitFor()
  }
  expect({ refused, errors }).toEqual({ refused: [], errors: [] })
})
