import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { matchPath } from '#/games/platform/gamePaths'
import type { AnyGameId } from '#/games/platform/games'
import { QUESTION_BANK } from '#/games/quiz/rules/questionBank'
import { openMatch } from '../dev/server/matches/matches'
import type { QuizBoard } from '../dev/server/matches/quiz'
import { chatBetween, sendMessage } from '../dev/server/routes/chats'
import { playedBefore } from '../dev/server/routes/ranking'
import { asGuest, openApp, sheetsHaveGone } from './app'
import { allCanBePressed } from './covered'
import { openAsSara } from './sara'

/** A phone of 360 × 640, without the system's bars. */
const SMALL = { width: 360, height: 568 }
const LETTERS = [1, 1.3]

/**
 * Playwright refuses to tap a locator that matches several elements, so this takes the first
 * visible one. A plain string matches any part of a button's name, in upper or lower case.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).filter({ visible: true }).first()

/** Each game, with a button that only its open table has. */
const TABLES: Record<AnyGameId, string | RegExp> = {
  quiz: /^Ready/,
  monch: 'Settings',
  monch2: 'Settings',
  football: 'Settings',
  chess: 'Settings',
  yahtzee: /^Roll the dice/,
  nard: 'Settings',
}

const lengths = QUESTION_BANK.map((question) => JSON.stringify(question).length)
/**
 * An index into the bank, not the question itself. Lengths of 80, 120 and 120 give 1, the first of
 * the longest.
 */
const MAX_QUESTION = lengths.indexOf(Math.max(...lengths))

test.each(LETTERS)('at the games’ tables, every button can be pressed (letters × %d)', async (letters) => {
  const { page, standIn, origin, me } = await openAsSara({ size: SMALL, letters })
  const mina = standIn.world.addUser({ name: 'Mina' })
  for (const [game, name] of Object.entries(TABLES)) {
    const match = openMatch(standIn, game, [me, mina])
    // With the longest question in every place of every seat, it doesn't matter which one the
    // table shows. This has to happen before the page loads the match.
    if (game === 'quiz') for (const { questions } of (match.board as QuizBoard).seats) questions.fill(MAX_QUESTION)
    await page.goto(origin + matchPath(game, match.id))
    await button(page, name).waitFor()
    await allCanBePressed(page, game)
    if (game !== 'quiz') continue
    await button(page, name).tap()
    // The tap only starts the change to the question. Without this wait, the check could measure
    // the screen before it a second time.
    await page.locator('button[aria-pressed]:not([data-disabled])').filter({ visible: true }).first().waitFor()
    await allCanBePressed(page, 'a question of the quiz')
  }
})

test('a player who owns all reactions can press every button while they wait for others in ludo', async () => {
  const { page, go } = await openAsSara({ town: true, who: 'everything', size: SMALL })
  await go('/ludo/lobby')
  await button(page, 'Enter a code').waitFor()
  await allCanBePressed(page, 'the lobby of ludo')
})

/** The main sheets: their page, and the button that opens them. */
const SHEETS: readonly (readonly [path: string, opener: string | RegExp])[] = [
  ['/', 'Filter'],
  ['/', /^Search area/],
  ['/', 'More options'],
  ['/explore', 'Explore settings'],
  ['/me', 'Invite your friends'],
  ['/me', /^Get coins/],
  ['/me', 'My card'],
  ['/me', 'Profile photo'],
  ['/wheel', 'Odds'],
  ['/ranking', /rizes down to/],
  ['/tournaments', 'Rules'],
  ['/settings/support', /message|request/i],
  ['/football/lobby', 'Football: game page'],
]

test.each(LETTERS)('in the main sheets, every button can be pressed (letters × %d)', async (letters) => {
  const {
    page,
    go,
    standIn: { world },
  } = await openAsSara({ town: true, size: SMALL, letters })
  // The leaderboard explains its prizes only if it has a fourth place. On the first day of a week, hardly anybody has played.
  for (const name of ['Mina', 'Reza', 'Nima'])
    playedBefore(world, world.addUser({ name })).push({ game: 'quiz', at: Date.now(), won: true })
  for (const [path, opener] of SHEETS) {
    await go(path)
    await button(page, opener).tap()
    await page.getByRole('dialog').waitFor()
    await allCanBePressed(page, `${path}, ${opener}`)
    await page.keyboard.press('Escape')
    // The next round waits for any dialog, so a sheet that is still closing would pass for the new
    // one.
    await sheetsHaveGone(page)
  }
})

test('with very large letters, the whole menu of a message is on the screen', async () => {
  const { page, standIn, me, go } = await openAsSara({ lang: 'fa', size: SMALL, letters: 2 })
  const mina = standIn.world.addUser({ name: 'Mina' })
  const chat = chatBetween(standIn.world, me, mina)
  sendMessage(standIn, chat, mina, { text: 'Good morning' })
  await go(`/messages/${chat.id}`)
  await page.locator('.msg').filter({ hasText: 'Good morning' }).press('Enter')
  // Persian runs from right to left, so a menu that is too wide leaves the screen at the left
  // edge, where `x` falls below 0.
  const remove = await page.getByRole('menuitem', { name: 'حذف' }).boundingBox()
  expect(remove!.x).toBeGreaterThan(0)
})

test('widths that hold text grow with larger letters', async () => {
  const { page } = await openApp({ letters: 1.5, before: asGuest })
  await page.getByRole('navigation').waitFor()
  const width = await page.evaluate(() => {
    const column = document.body.appendChild(document.createElement('div'))
    column.style.width = '10rem'
    return column.offsetWidth
  })
  // A `rem` is 16 pixels by default, so 10 of them are 160, and 240 with letters × 1.5.
  expect(width).toBe(1.5 * 160)
})
