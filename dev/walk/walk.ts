import { HOUR, MINUTE, SECOND } from '#/lib/time'
import { ownedOf } from '../server/routes/market'
import { liftSanctions } from '../server/routes/standing'
import type { User } from '../server/world'
import { openScreens, type Phone, retryFailed, sendUnsent } from './phone'
import { findDifferences, type Picture, readPhonePicture, readServerPicture } from './pictures'
import { type Step, takeStep } from './steps'
import { type Kind, startTown, type Town } from './town'
import { markOf } from './wishes'

/** Compares the phone's view with the server's data, and describes each difference. */
function describeDifferences({ ignored }: Town, phone: Phone, held: Picture): string[] {
  const shown = readPhonePicture(phone)
  const common = Object.fromEntries(Object.keys(shown).map((name) => [name, held[name]]))
  const found = findDifferences(shown, common).filter(([place]) => !ignored.some((names) => names.test(place)))
  return found.map(
    ([place, here, there]) =>
      `${place.replace(/\d+/g, '…')} differs\n  ${place}, shown to ${phone.user.name}: ${here}\n  held by the server: ${there}`,
  )
}

/** Deleted texts that a phone still has anywhere. */
function findLeftovers({ wishes }: Town, { user, storedEntries }: Phone, held: Picture): string[] {
  // Only the user sees these: their activity log, and their drafts, to which the app adds the text of a refused edit.
  const own = ['kv.activity', 'kv.chat.drafts']
  const places = [...storedEntries().filter(([name]) => !own.includes(name)), ['the server', JSON.stringify(held)] as const]
  // The server may have refused to delete a text.
  const gone = wishes.deleted.filter((mark) => !(held.texts as Picture)[mark])
  return gone.flatMap((mark) => {
    const where = places.filter(([, text]) => new RegExp(`\\b${mark}\\b`).test(text)).map(([name]) => name)
    return where.length ? `a deleted text is still in ${where.join(', ')}\n  ${mark}, for ${user.name}` : []
  })
}

/** Payments without a tap. Dice, reactions and faces are sold once, so their lists count them. */
async function findDoublePayments({ server: { standIn }, callAs, tapsOf }: Town, user: User): Promise<string[]> {
  async function countPayments(purse: string, cursor: unknown = 0): Promise<number> {
    const reply = await callAs(user, `GET /me/wallet/history?currency=${purse}&cursor=${cursor}`)
    const { data, meta } = reply as { data: { kind: string; amount: number }[]; meta: { cursor: unknown } }
    const paid = data.filter(({ kind, amount }) => amount < 0 && (kind === 'exchange' || kind === 'purchase'))
    return paid.length + (meta.cursor ? await countPayments(purse, meta.cursor) : 0)
  }
  const sold = ['dice', 'reaction', 'avatar'].flatMap((kind) => ownedOf(standIn.world, user, kind))
  const { meta } = (await callAs(user, 'GET /me/gifts/sent')) as { meta: { total: number } }
  const times = (await countPayments('coins')) + (await countPayments('diamonds')) - sold.length + meta.total
  return times > tapsOf(user) ? [`payments without a tap\n  ${user.name} has paid ${times} times with ${tapsOf(user)} taps`] : []
}

async function findFaults(town: Town, phone: Phone): Promise<string[]> {
  const held = await readServerPicture(town, phone)
  return [
    ...describeDifferences(town, phone, held),
    ...town.wishes.findBroken(phone, held),
    ...findLeftovers(town, phone, held),
    ...(await findDoublePayments(town, phone.user)),
  ]
}

/** The first line of a fault has no names and numbers, so that it is the same in similar walks. */
export const titleOf = (fault = ''): string => fault.split('\n')[0]!

/** Everybody opens the app again, after so long that it reads everything anew. Returns one fault of each kind. */
async function reopenApps(town: Town): Promise<string[]> {
  const { phones, waitFor, wishes } = town
  town.sleep(2 * HOUR)
  for (const phone of phones) phone.returnToApp()
  await town.advanceTime(SECOND)
  await waitFor(Promise.all(phones.map(openScreens)))
  for (const text of phones.flatMap(retryFailed)) wishes.giveUp(`texts.${markOf(text)}`)
  await town.waitUntilSettled()
  const waiting = (await waitFor(Promise.all(phones.map(sendUnsent)))).flat().map((what) => `${what} still waits`)
  const faults = await waitFor(Promise.all(phones.map((phone) => findFaults(town, phone))))
  return [...new Map([...waiting, ...town.blocks.faults(), ...faults.flat()].map((fault) => [titleOf(fault), fault])).values()]
}

/** How often the phones may try to correct themselves before a fault counts. */
const ROUNDS = 4

/** Takes all steps, ends all troubles, and returns the faults that remain. */
export async function walk(way: readonly Step[], kind?: Kind): Promise<string[]> {
  const town = await startTown(['Sara', 'Reza', 'Sara'], kind)
  try {
    for (const step of way) await takeStep(town, step)
    const { standIn } = town.server
    town.endCrowd()
    standIn.endTroubles()
    standIn.world.dialect = null
    for (const user of standIn.world.users.values()) liftSanctions(standIn, user)
    for (const phone of town.phones) {
      phone.loseReply(0)
      phone.delayRequests()
      phone.slowDown(0)
      phone.failHost(null)
      phone.setStorageFull(false)
      phone.setOnLine(true)
      await town.waitFor(phone.join())
    }
    for (let round = 1; ; round++) {
      const wrong = await reopenApps(town)
      if (!wrong.length || round === ROUNDS) return wrong
      // Failed requests may be retried only after a minute.
      await town.advanceTime(MINUTE)
    }
  } finally {
    await town.stop()
  }
}
