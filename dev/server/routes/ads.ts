import { serverDayStart } from '#/core/clock/serverDay'
import type { Taken } from '../fields'
import { invalidField, route } from '../route'
import type { User, World } from '../world'
import { holdingsOf } from './session'

const always = { enabled: true, chain: ['house'], hours: {}, share: 100, reward: null, params: {} }
const video = { ...always, chain: ['adivery', 'tapsell'] }

/** Slots in which the app may show its own promotions. */
const HOUSE = [
  'around.promo.slide',
  'around.deck',
  'around.dock',
  'explore.bento',
  'explore.search.results',
  'messages.list.inline',
  'missions.footer',
  'notifications.feed.inline',
  'profile.page.peers.above',
  'ranking.footer',
  'sounds.list.inline',
]

/** Slots in which a video earns a reward. */
const VIDEOS = ['deck.exhausted.rewarded', 'msg.cap.rewarded', 'wheel.result.upgrade', 'wheel.extraspin', 'missions.ad.daily']

const FREE_COINS = { dailyCap: 3, amount: 50 }

/** Another advertiser for a slot. Slots without one show the partner's ad. */
const HIKES = {
  site: 'https://gamvand.example/',
  photo: '/toys/compass.webp',
  title: { fa: 'گام‌وند، کوه‌پیمایی آخر هفته', en: 'Gamvand, weekend hikes' },
  body: { fa: 'گروه کوچک، راهنمای محلی و صبحانه در راه.', en: 'Small groups, local guides, breakfast on the way.' },
  cta: { fa: 'برنامهٔ این هفته', en: 'This week’s walks' },
}
const STUDIO = {
  site: 'https://nurak.example/',
  photo: '/toys/camera.webp',
  title: { fa: 'نورک، یک عکس خوب از شما', en: 'Nurak, one good photo of you' },
}

const slots = {
  ...Object.fromEntries(HOUSE.map((slot) => [slot, always])),
  ...Object.fromEntries(VIDEOS.map((slot) => [slot, video])),
  'around.promo.slide': { ...always, params: { advertiser: HIKES } },
  'profile.page.peers.above': { ...always, params: { advertiser: STUDIO } },
  'shop.freecoins': { ...video, reward: FREE_COINS },
  'game.exit.interstitial': { ...video, params: { minDwellSec: 60, dailyCap: 4, cooldownSec: 600, restEvery: 3 } },
}

/** Stores for which ads are counted. Any other build counts for the last one. */
const MARKETS = ['bazaar', 'myket', 'direct']

const EVENT = { slot: 'text', kind: 'text', 'network?': 'text', 'placement?': 'text', at: 'number' } as const
type AdEvent = Taken<typeof EVENT>
const eventsOf = (world: World, user: User) => {
  const all = world.dataOf('adEvents', () => new Map<number, AdEvent[]>())
  if (!all.has(user.id)) all.set(user.id, [])
  return all.get(user.id)!
}

/** Number of videos that the user has watched to the end in a slot since a time. */
export const videosWatched = (world: World, user: User, slot: string, since = 0): number =>
  eventsOf(world, user).filter((event) => event.slot === slot && event.kind === 'complete' && event.at >= since).length

/** Whether the user's last try to watch the mission's video has found none. */
export const lacksVideo = (world: World, user: User): boolean =>
  eventsOf(world, user).findLast(({ slot }) => slot === 'missions.ad.daily')?.kind === 'no_fill'

export const ads = [
  route('GET /ads/config?channel', ({ world }) => world.dataOf('ads', () => ({ slots }))),
  route('POST /ads/events', { market: 'text', platform: 'text', events: [EVENT] }, ({ world, user, body }) => {
    if (!MARKETS.includes(body.market)) throw invalidField('market', 'unknown')
    const midnight = serverDayStart(Date.now())
    const forCoins = () => Math.min(FREE_COINS.dailyCap, videosWatched(world, user, 'shop.freecoins', midnight))
    const before = forCoins()
    eventsOf(world, user).push(...body.events)
    holdingsOf(user).coins += (forCoins() - before) * FREE_COINS.amount
  }),
  route('POST /me/welcome/seen', ({ user }) => {
    delete user.me.welcome_gift
  }),
]
