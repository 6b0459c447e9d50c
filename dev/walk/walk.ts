import { MINUTE, pause, SECOND } from '#/lib/time'
import { ownedOf } from '../server/routes/market'
import type { User } from '../server/world'
import { lookAround, tryAgain } from './phone'
import { heldFor, shownOn } from './pictures'
import { type Step, take } from './steps'
import { startTown, type Town } from './town'

/** What phones show and the server doesn't hold, or the other way round. */
async function differences(town: Town): Promise<string[]> {
  const found = await Promise.all(
    town.phones.map(async (phone, who) => {
      const [held, shown] = [await heldFor(town, phone), shownOn(phone)]
      return Object.keys(held).flatMap((name) => {
        const [there, here] = [held, shown].map((picture) => JSON.stringify(picture[name]))
        return here === there ? [] : `${name} of ${phone.user.name}, phone ${who}\n  shown: ${here}\n  held:  ${there}`
      })
    }),
  )
  return found.flat()
}

/** Names of what phones still have to send. Drafts wait for their user. */
async function unsent({ phones }: Town): Promise<string[]> {
  const left = await Promise.all(phones.map(({ on, app }) => on(() => app.sendBeforeLeaving())))
  return left.flatMap((all, who) =>
    all.flatMap(({ called, n }) => (called === 'leave.chats' ? [] : `unsent on phone ${who}: ${called} ${n}`)),
  )
}

/** Payments without a tap. Dice and reactions are sold once, so their lists count them. */
async function paidTwice({ server: { standIn }, ask, tapsOf }: Town, user: User): Promise<string[]> {
  async function countPayments(purse: string, cursor: unknown = 0): Promise<number> {
    const reply = await ask(user, `GET /me/wallet/history?currency=${purse}&cursor=${cursor}`)
    const { data, meta } = reply as { data: { kind: string; amount: number }[]; meta: { cursor: unknown } }
    const paid = data.filter(({ kind, amount }) => amount < 0 && (kind === 'exchange' || kind === 'purchase'))
    return paid.length + (meta.cursor ? await countPayments(purse, meta.cursor) : 0)
  }
  const sold = ['dice', 'reaction'].flatMap((kind) => ownedOf(standIn.world, user, kind))
  const { meta } = (await ask(user, 'GET /me/gifts/sent')) as { meta: { total: number } }
  const times = (await countPayments('coins')) + (await countPayments('diamonds')) - sold.length + meta.total
  return times > tapsOf(user) ? [`${user.name} has paid ${times} times with ${tapsOf(user)} taps`] : []
}

/** Some minutes later, everybody opens the app again. Returns all that is wrong. */
async function comeBack(town: Town): Promise<string[]> {
  await town.quiet()
  town.pass(10 * MINUTE)
  for (const phone of town.phones) phone.comeBack()
  await Promise.all(town.phones.map(lookAround))
  town.phones.forEach(tryAgain)
  const waiting = await unsent(town)
  const payments = await Promise.all([...new Set(town.phones.map(({ user }) => user))].map((user) => paidTwice(town, user)))
  return [...waiting, ...payments.flat(), ...(await differences(town))]
}

/** Takes all steps, restores the network, and returns the faults that remain after at most `patience` ms. */
export async function walk(way: readonly Step[], patience: number): Promise<string[]> {
  const town = await startTown()
  try {
    for (const step of way) await take(town, step)
    town.server.standIn.calm()
    for (const phone of town.phones) {
      phone.loseReply(0)
      phone.setOnLine(true)
    }
    const end = performance.now() + patience
    for (;;) {
      const wrong = await comeBack(town)
      if (!wrong.length || performance.now() > end) return wrong
      await pause(SECOND / 2)
    }
  } finally {
    await town.stop()
  }
}
