import { DAY, HOUR, MINUTE, SECOND } from '#/lib/time'
import { holdingsOf } from '../server/routes/session'
import { addSanction, liftSanctions } from '../server/routes/standing'
import type { Town } from './town'

/** Causes a fault for the phone with the number `who`. `n` is a random number; an odd one ends a lasting fault. */
type Trouble = (town: Town, who: number, n: number) => unknown

const SCOPES = ['all', 'post', 'comment', 'message', 'media', 'game', 'profile_edit', 'gift', 'explore']
const OUTAGES = ['refuses', 'hangs', 'page'] as const
const lags = (n: number) => [3, 1, 6].map((shift) => ((n >> shift) % 12) * SECOND)

export const TROUBLES: Record<string, Trouble> = {
  offline: ({ phones }, who, n) => phones[who]!.setOnLine(n % 2 === 1),
  losesReplies: ({ phones }, who, n) => phones[who]!.loseReply(1 + (n % 4)),
  slowRequests: ({ phones }, who, n) => phones[who]!.delayRequests(...lags(n).map((ms): [number, number] => [ms, 0])),
  slowReplies: ({ phones }, who, n) => phones[who]!.delayRequests(...lags(n).map((ms): [number, number] => [0, ms])),
  /** Each response takes eight seconds, and each event. */
  slowNetwork: ({ phones, server }, _, n) => {
    const ms = n % 2 ? 0 : 8 * SECOND
    for (const phone of phones) phone.slowDown(ms)
    server.standIn.realtime.delayMs = ms
  },
  switchesVpn: ({ phones }, who) => phones[who]!.switchVpn(),
  /** The phone's clock is a day ahead, in 2020, or right again. */
  wrongClock: ({ phones }, who, n) => phones[who]!.setClockAhead([DAY, Date.UTC(2020, 0) - Date.now(), 0][n % 3]!),
  serverFails: ({ server }, _, n) => server.standIn.trouble({ status: 503, times: 1 + (n % 3) }),
  /** The next answers have no lists, or nothing at all. */
  emptyReplies: ({ server }, _, n) => server.standIn.trouble({ drop: n % 2 ? 'lists' : 'body', times: 1 + ((n >> 1) % 8) }),
  /** From now on, the server leaves out empty fields, or writes maps as lists. */
  otherForms: ({ server: { standIn } }, _, n) => {
    standIn.world.dialect = ([null, 'terse', 'lists'] as const)[n % 3]!
  },
  oldTokens: ({ server }) => server.standIn.world.expireTokens(),
  refusals: ({ server, wishes, ignored }, _, n) => {
    wishes.ignoreNames(/./)
    // After a refusal, a phone keeps read marks and deletions in chats, profile values that the user can correct, and settings that work
    // without the server. After a 404, it removes the photo.
    ignored.push(/unread$|^(bio|interests|values\.(theme|enterSends|photos)|chats\.\d+)$/)
    server.standIn.trouble({
      status: [403, 404, 409, 422, 429][n % 5],
      body: { error: 'refused' },
      writes: true,
      times: 1 + ((n >> 3) % 3),
    })
  },
  restrictions: ({ server: { standIn }, phones, wishes, ignored }, who, n) => {
    const { user } = phones[who]!
    // The app sends blocks and choices about conversations once the restriction has ended.
    wishes.ignoreNames(/^(?!blocked|muted|chats)/)
    // Refused settings that work without the server stay until the next start.
    ignored.push(/^values\.(theme|enterSends)$/)
    if (n % 2) liftSanctions(standIn, user)
    else addSanction(standIn, user, { scope: SCOPES[(n >> 1) % SCOPES.length]!, reason: 'spam' }, 1)
  },
  socketsBreak: ({ server }) => server.standIn.realtime.cut(),
  socketsHang: ({ server }, _, n) => {
    server.standIn.realtime.silent = n % 2 === 0
  },
  restarts: (town, who) => town.restart(who),
  /** Android ends the app while the user is in another one. */
  endsInBackground: async (town, who) => {
    town.phones[who]!.leaveApp()
    await town.advanceTime(SECOND)
    await town.restart(who)
  },
  /** Only one host fails. */
  hostFails: ({ phones }, who, n) =>
    phones[who]!.failHost(n % 2 ? null : (['api', 'photos', 'socket'] as const)[(n >> 1) % 3]!, OUTAGES[(n >> 3) % OUTAGES.length]),
  uploadsBreak: ({ server }, _, n) => server.standIn.trouble({ uploads: true, drop: 'before', times: 1 + (n % 8) }),
  sleeps: (town, _, n) => town.sleep([MINUTE, HOUR, DAY][n % 3]!),
  changesUser: (town, who) => town.handOver(who),
  guests: (town, who, n) => (n % 2 ? town.waitFor(town.phones[who]!.join()) : town.beginAsGuest(who)),
  goldEnds: ({ phones }, who, n) => {
    holdingsOf(phones[who]!.user).gold_until = Date.now() + (n % 3) * MINUTE
  },
  /** Both phones of a person do the same at the same moment. */
  together: (town, _, n) => {
    town.together = n % 2 ? null : 'person'
  },
  /** Everybody does the same at the same moment. */
  everybody: (town, _, n) => {
    town.together = n % 2 ? null : 'everybody'
  },
  /** The user opens the app, acts before anything has loaded, and changes their mind within a second. */
  hurries: async (town, who, n) => {
    town.isUndecided = n % 2 === 0
    town.phones[who]!.slowDown(n % 2 ? 0 : 2 * SECOND)
    await town.restart(who, true)
  },
  storageFull: ({ phones }, who, n) => phones[who]!.setStorageFull(n % 2 === 0),
}
