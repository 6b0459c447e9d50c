import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { DAY, MINUTE } from '#/lib/time'
import { gameSettings, matchesWith } from '../dev/server/matches/matches'
import { openRoom, roomsOf, takeSeat } from '../dev/server/matches/rooms'
import { chatBetween, sendMessage } from '../dev/server/routes/chats'
import { createInvite } from '../dev/server/routes/invites'
import { actorOf, notifyUser } from '../dev/server/routes/notifications'
import type { User } from '../dev/server/world'
import { asGuest, openApp } from './app'

/** A user with two chess games that have lasted for days, and with invitations to three more games. */
async function openInvited() {
  const app = await openApp({ before: asGuest })
  const { page, standIn } = app
  const { world } = standIn
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kv.token')), { timeout: MINUTE }).toBeTruthy()
  const me = world.findUser(({ guest }) => guest)!
  // They stay online, however long the test takes.
  const people = ['Sara', 'Mina', 'Reza', 'Omid'].map((name) => world.addUser({ name, seenAt: Date.now() + DAY }))
  const [sara, mina, reza, omid] = people as [User, User, User, User]
  gameSettings(world, me, 'chess').tc = 'daily'
  const daily = [sara, mina].map((other) => {
    const room = openRoom(standIn, me, 'chess', { isPrivate: true })
    room.expiresAt -= 2 * DAY
    return takeSeat(standIn, room, other)!.id
  })
  const asks = (from: User, game: string, called = game) => {
    const { id } = createInvite(standIn, from, me, game)
    const chat = chatBetween(world, from, me)
    sendMessage(standIn, chat, from, { kind: 'game', payload: { game: called, state: 'invite', invite_id: id } })
    return { id, chat: `/messages/${chat.id}`, from }
  }
  return { ...app, me, mina, daily, chess: asks(reza, 'chess'), ludo: asks(omid, 'monch', 'ludo'), duel: asks(mina, 'monch2') }
}

/** Waits until the match has opened. Otherwise, it would still call its player after a restart. */
const hasOpened = (page: Page) => page.getByRole('button', { name: 'Settings' }).filter({ visible: true }).first().waitFor()

async function isAt(page: Page, match: number): Promise<void> {
  await expect.poll(() => new URL(page.url()).searchParams.get('match'), { timeout: MINUTE }).toBe(String(match))
  await hasOpened(page)
}

test('each way into a game opens that game, even if the app was closed', { timeout: 10 * MINUTE }, async () => {
  const { page, standIn, origin, me, mina, daily, chess, ludo, duel } = await openInvited()
  /** Starts the app anew, at an address or with a link. */
  const start = (place: string) => page.goto(origin + (place.startsWith('/') ? place : `/?dl=${encodeURIComponent(place)}`))
  await page.addInitScript(() => {
    // A row is highlighted only for a moment.
    const rows = new Set<string | null>()
    const note = (target: Node) => rows.add((target as Element).getAttribute('data-row'))
    new MutationObserver((changes) => changes.forEach(({ target }) => void note(target))).observe(document, {
      subtree: true,
      attributeFilter: ['data-flash'],
    })
    Object.assign(window, { wasLit: (row: string) => rows.has(row) })
  })
  const lit = (invitation: number) => page.waitForFunction((row) => Reflect.get(window, 'wasLit')(row), `invite-${invitation}`)

  for (const id of daily) {
    await start(`kivora://game/turn/${id}`)
    await isAt(page, id)
  }
  notifyUser(standIn, me, 'turn.yours', { actor: actorOf(mina), matchId: daily[1], game: 'chess', deadline: Date.now() + DAY })
  await start('/notifications')
  await page.getByRole('article').getByRole('button', { name: 'Mina' }).first().tap()
  await isAt(page, daily[1]!)

  await start(`kivora://game/invite/${ludo.id}/monch`)
  await lit(ludo.id)
  await start(`https://kivora.app/game/invite/${ludo.from.id}/ludo`)
  await lit(ludo.id)

  const begun = async ({ from }: { from: User }) => {
    const find = () => matchesWith(standIn, me).find(({ id, seats }) => !daily.includes(id) && seats.some(({ user }) => user === from.id))
    await expect.poll(find, { timeout: MINUTE }).toBeDefined()
    return find()!.id
  }
  // Matches that last for days can wait, so the list of games stays open.
  await start('/game')
  await page.locator(`[data-row="invite-${duel.id}"]`).getByRole('button', { name: 'Accept' }).tap()
  await isAt(page, await begun(duel))
  for (const invitation of [chess, ludo]) {
    await start(invitation.chat)
    await page.getByRole('button', { name: 'Accept' }).tap()
    await isAt(page, await begun(invitation))
  }
  // Returning to the games opens a match that is running.
  await start('/game')
  await page.waitForURL(/match=/)
  await hasOpened(page)
  expect(roomsOf(standIn).filter(({ state }) => state === 'open')).toEqual([])
})
