import type { App, Phone } from '../phone'
import type { Picture } from '../pictures'
import { type Deeds, pickNth, unblockedPeople } from './deed'

type Table = InstanceType<App['OnlineYahtzeeTable']>

/** The table that each phone shows. */
const tables = new WeakMap<App, Table>()

/** The user's match, opened if it isn't on the screen yet. */
async function openTable({ app }: Phone): Promise<Table | undefined> {
  const open = tables.get(app)
  if (open?.get().state === 'playing') return open
  open?.dispose()
  tables.delete(app)
  const running = app.useGamesHub.getState().active?.find(({ game }) => game === 'yahtzee')
  const match = await (running ? app.fetchYahtzeeMatch(running.id) : app.joinQueue('yahtzee')).catch(() => null)
  if (!match) return
  const table = new app.OnlineYahtzeeTable(match, false)
  tables.set(app, table)
  return table
}

/** The filled boxes that a phone shows for its latest match. */
export function cardOn({ app }: Phone): Picture {
  const { matchId = null, me } = tables.get(app)?.get() ?? {}
  return matchId === null ? {} : { [matchId]: me!.card }
}

export const inGames: Deeds = {
  invitesToGame: async (phone, n) => {
    const id = pickNth(unblockedPeople(phone), n)
    if (id) await phone.app.sendGameInvite(id, 'yahtzee')
  },
  answersInvitation: async ({ app }, n) => {
    const invitation = pickNth(app.useGamesHub.getState().invites, n)
    if (invitation) await (n % 4 ? app.acceptGameInvite(invitation.id) : app.declineGameInvite(invitation.id))
  },
  opensTable: async ({ app }, n) => {
    await app.createRoom('yahtzee', null, n % 2 === 0)
  },
  joinsTable: async ({ app }, n) => {
    const room = pickNth(app.useGamesHub.getState().rooms ?? [], n)
    if (room) await app.joinRoom(room.id)
  },
  leavesTables: async ({ app, user }) => {
    for (const { id, players, state } of Object.values(app.useGamesHub.getState().roomsWire))
      if (state === 'open' && players.some((player) => player.user.id === user.id)) await app.leaveRoom(id)
  },
  throwsDice: async (phone, n) => {
    const table = await openTable(phone)
    await table?.roll([0, 1, 2, 3, 4].map((die) => ((n >> die) & 1) === 1))
  },
  fillsBox: async (phone, n) => {
    const table = await openTable(phone)
    if (!table) return
    const { me, matchId } = table.get()
    const box = pickNth(
      phone.app.YAHTZEE_BOXES.filter((name) => me.card[name] === undefined),
      n,
    )
    if (box && (await table.score(box))) return { [`cards.${matchId}.${box}`]: table.get().me.card[box] }
  },
  resigns: async ({ app }, n) => {
    if (n % 4 === 0) await tables.get(app)?.leave()
  },
}
