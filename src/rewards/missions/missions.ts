import type { DistributionChannel } from '#/core/device/distribution'
import { isNative } from '#/core/device/nativeShell'
import type { Bilingual } from '#/core/i18n/locale'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText } from '#/core/storage/storedText'
import { fnv1a } from '#/lib/fnv1a'
import { HOUR } from '#/lib/time'
import { STORE_LINKS } from '#/updates/stores'
import { adSettings } from '../ads/adSettings'
import type { Reward } from '../reward'

/**
 * How the server learns that a mission is done. `auto`: it counts by itself. `code`: the user enters a code found elsewhere. `partner`: a
 * partner's code. `inbox`: a code from an e-mail. `member`: it asks Telegram. `issued`: the user gives our code to a partner. `manual`: a
 * person reviews it.
 */
export type Verification = 'auto' | 'code' | 'partner' | 'inbox' | 'member' | 'issued' | 'manual'

export interface Mission {
  id: string
  group: 'today' | 'cooldown' | 'once'
  /** The category from which the daily selection picks it. A mission that costs something has none, because the chest must be free. */
  weight?: 'easy' | 'core' | 'game'
  /** Only while the user has an unread message. */
  needsUnread?: boolean
  /** Only for accounts with an e-mail address. */
  needsEmail?: boolean
  title: Bilingual
  /** The label of the button that starts it. */
  cta?: Bilingual
  note?: Bilingual
  /** The name of its icon. */
  icon: string
  reward: readonly Reward[]
  verification: Verification
  /** A page outside the app. `{code}` in its address is replaced by the user's code. */
  action?: { label: Bilingual; short?: Bilingual; url: string }
  /** The path of the screen where it is done. */
  go?: string
  input?: 'code' | 'text'
  inputLabel?: Bilingual
  /** The link opens the app's page in the store from which it was installed. */
  open?: 'store'
  minLevel?: number
  target: number
  cooldownMs?: number
  /** The distribution channels that offer it; all if missing. */
  channels?: readonly string[]
  enabled: boolean
}

const coins = (amount: number): Reward => ({ kind: 'coin', amount })
const gems = (amount: number): Reward => ({ kind: 'gem', amount })
const text = (fa: string, en: string): Bilingual => ({ fa, en })

type Daily = Pick<Mission, 'id' | 'weight' | 'target' | 'go' | 'icon' | 'title' | 'cta'> & { pays: number; needsUnread?: boolean }
const daily = ({ pays, ...mission }: Daily): Mission => ({
  ...mission,
  group: 'today',
  reward: [coins(pays)],
  verification: 'auto',
  enabled: true,
})

/** The missions from which each day's selection is made. */
export const DAILY_MISSIONS: readonly Mission[] = [
  daily({
    id: 'swipe.10',
    weight: 'easy',
    target: 10,
    pays: 50,
    go: '/',
    icon: 'Layers',
    title: text('۱۰ کارت را مرور کنید', 'Flip through 10 cards'),
    cta: text('مرور کارت‌ها', 'Flip cards'),
  }),
  daily({
    id: 'profile.open',
    weight: 'easy',
    target: 3,
    pays: 40,
    go: '/',
    icon: 'IdCard',
    title: text('۳ پروفایل را کامل ببینید', 'Read 3 profiles properly'),
    cta: text('دیدن پروفایل‌ها', 'Open profiles'),
  }),
  daily({
    id: 'explore.browse',
    weight: 'easy',
    target: 5,
    pays: 30,
    go: '/explore',
    icon: 'LayoutGrid',
    title: text('۵ پست را در کاوش باز کنید', 'Open 5 posts in Explore'),
    cta: text('رفتن به کاوش', 'Go to Explore'),
  }),
  daily({
    id: 'quiz.play',
    weight: 'core',
    target: 2,
    pays: 70,
    go: '/game',
    icon: 'Brain',
    title: text('۲ دست کوییز بازی کنید', 'Play 2 rounds of the quiz'),
    cta: text('شروع کوییز', 'Start the quiz'),
  }),
  daily({
    id: 'ludo.finish',
    weight: 'game',
    target: 1,
    pays: 90,
    go: '/ludo',
    icon: 'Dices',
    title: text('یک دست منچ را تا پایان بازی کنید', 'Play a Ludo match to the end'),
    cta: text('شروع منچ', 'Start Ludo'),
  }),
  daily({
    id: 'radar.open',
    weight: 'easy',
    target: 1,
    pays: 30,
    go: '/radar',
    icon: 'Radar',
    title: text('از همین‌جا به «اطراف» بروید', 'Go to Around from here'),
    cta: text('رفتن به اطراف', 'Go to Around'),
  }),
  daily({
    id: 'wheel.spin',
    weight: 'easy',
    target: 1,
    pays: 40,
    go: '/wheel',
    icon: 'Disc3',
    title: text('گردونه را بچرخانید', 'Give the wheel a spin'),
    cta: text('چرخاندن گردونه', 'Spin the wheel'),
  }),
  daily({
    id: 'post.create',
    weight: 'core',
    target: 1,
    pays: 80,
    go: '/post/new',
    icon: 'ImagePlus',
    title: text('یک پست منتشر کنید', 'Put up a post'),
    cta: text('ساخت پست', 'Make a post'),
  }),
  daily({
    id: 'board.buy',
    target: 1,
    pays: 70,
    go: '/shop',
    icon: 'Grid2x2',
    title: text('یک تختهٔ جدید بخرید', 'Buy a new board'),
    cta: text('دیدن تخته‌ها', 'See the boards'),
  }),
  daily({
    id: 'reply.thread',
    weight: 'core',
    target: 1,
    pays: 60,
    go: '/messages',
    icon: 'MessageCircle',
    needsUnread: true,
    title: text('به یک پیام بی‌جواب پاسخ دهید', 'Reply to someone waiting'),
    cta: text('رفتن به پیام‌ها', 'Go to messages'),
  }),
]

/** Available again some time after they were completed. */
export const COOLDOWN_MISSIONS: readonly Mission[] = [
  {
    id: 'ad.watch',
    group: 'cooldown',
    target: 1,
    reward: [coins(60)],
    verification: 'auto',
    enabled: true,
    icon: 'Play',
    cooldownMs: 12 * HOUR,
    title: text('یک ویدیو تماشا کنید', 'Watch a short video'),
    cta: text('تماشای ویدیو', 'Watch the video'),
    note: text('هر ۱۲ ساعت یک بار', 'Once every 12 hours'),
  },
]

/** Kivora's pages on other networks. */
const LINKS = {
  youtube: 'https://www.youtube.com/@kivora_app',
  instagram: 'https://www.instagram.com/kivora.app',
  telegram: 'https://t.me/kivora_app',
  site: 'https://kivora.app/',
}
const partnerLink = () => {
  const url = new URL(adSettings.partnerSite)
  url.search = 'utm_source=kivora&utm_medium=kv-{code}&utm_campaign=fendra.site&kv={code}'
  return url.href
}

const once = (mission: Omit<Mission, 'group' | 'enabled' | 'target'> & { target?: number; enabled?: boolean }): Mission => ({
  target: 1,
  enabled: true,
  ...mission,
  group: 'once',
})

const review = (store: 'bazaar' | 'myket', name: Bilingual): Mission =>
  once({
    id: `${store}.review`,
    verification: 'manual',
    input: 'text',
    open: 'store',
    icon: 'Star',
    reward: [{ kind: 'goldDays', amount: 5 }, gems(50)],
    channels: [store, 'direct'],
    title: text(`نظر خود را دربارهٔ کیورا در ${name.fa} بنویسید`, `Review Kivora on ${name.en}`),
    note: text('سپس نامی که با آن نظر گذاشته‌اید را برای ما بفرستید', 'Then send us the name you left it under'),
    action: { label: text(`رفتن به ${name.fa}`, `Open ${name.en}`), short: name, url: STORE_LINKS[store]!.web },
    inputLabel: text(`نام کاربری شما در ${name.fa}`, `Your name on ${name.en}`),
  })

/** Available once per account. */
export const ONCE_MISSIONS: readonly Mission[] = [
  once({
    id: 'profile.complete',
    reward: [coins(300), gems(5)],
    verification: 'auto',
    go: '/complete',
    icon: 'UserCheck',
    title: text('پروفایل خود را کامل کنید', 'Finish your profile'),
    note: text('عکس، معرفی، شهر و علاقه‌مندی‌ها', 'Photo, intro, city, interests'),
  }),
  once({
    id: 'notif.enable',
    reward: [coins(200), gems(3)],
    verification: 'auto',
    go: '/settings/notifications',
    icon: 'BellRing',
    title: text('اعلان‌ها را روشن کنید', 'Turn notifications on'),
    note: text('تا از پاسخ‌ها باخبر شوید', 'So you know when someone answers'),
  }),
  once({
    id: 'invite.3',
    target: 3,
    reward: [coins(600), gems(10)],
    verification: 'auto',
    go: '/me',
    icon: 'Gift',
    title: text('۳ نفر را با کد خود دعوت کنید', 'Bring 3 people with your code'),
  }),
  once({
    id: 'yt.clip',
    reward: [coins(200), gems(3)],
    verification: 'code',
    input: 'code',
    enabled: false,
    icon: 'Youtube',
    title: text('کلیپ کیورا را در یوتیوب ببینید', 'Watch our clip on YouTube'),
    note: text('کد در انتهای ویدیو است', 'The code’s at the end of the video'),
    action: { label: text('مشاهدهٔ ویدیو', 'Go watch it'), url: LINKS.youtube },
  }),
  once({
    id: 'ig.follow',
    reward: [coins(200), gems(3)],
    verification: 'code',
    input: 'code',
    icon: 'Instagram',
    title: text('صفحهٔ کیورا را دنبال کنید', 'Follow Kivora on Instagram'),
    note: text('کد در متن پست سنجاق‌شده است', 'The code’s in the pinned post'),
    action: { label: text('رفتن به صفحه', 'Open the page'), url: LINKS.instagram },
  }),
  once({
    id: 'tg.join',
    reward: [coins(200), gems(3)],
    verification: 'member',
    enabled: false,
    icon: 'Send',
    channels: ['direct', 'web', 'telegram'],
    title: text('در کانال تلگرام کیورا عضو شوید', 'Join us on Telegram'),
    note: text('تأیید خودکار است؛ کدی در کار نیست', 'Checked automatically — no code to type'),
    action: { label: text('رفتن به کانال', 'Open the channel'), url: LINKS.telegram },
  }),
  once({
    id: 'yt.subscribe',
    reward: [coins(200), gems(3)],
    verification: 'code',
    input: 'code',
    enabled: false,
    icon: 'Youtube',
    title: text('کانال یوتیوب کیورا را دنبال کنید', 'Subscribe on YouTube'),
    note: text('کد در توضیحات کانال است', 'The code’s in the channel description'),
    action: { label: text('رفتن به کانال', 'Open the channel'), url: LINKS.youtube },
  }),
  once({
    id: 'partner.code',
    reward: [coins(400), gems(6)],
    verification: 'partner',
    input: 'text',
    enabled: false,
    icon: 'Handshake',
    title: text('کد دعوت برنامهٔ همکار را اینجا وارد کنید', 'Bring a partner app’s code here'),
    note: text('کد آن‌ها را دریافت و همین‌جا وارد کنید', 'Grab their code and type it in here'),
    action: { label: text('دریافت کد', 'Go get the code'), url: LINKS.site },
    inputLabel: text('کد برنامهٔ همکار', 'The partner app’s code'),
  }),
  once({
    id: 'mail.inbox',
    reward: [coins(200), gems(10)],
    verification: 'inbox',
    input: 'code',
    needsEmail: true,
    icon: 'MailCheck',
    title: text('ایمیل کیورا را از هرزنامه بیرون بیاورید', 'Move our email out of your spam folder'),
    note: text('یک ایمیل می‌فرستیم؛ کد داخل آن را اینجا وارد کنید', 'We send one message; bring the code inside it back here'),
  }),
  once({
    id: 'partner.give',
    reward: [coins(400), gems(6)],
    verification: 'issued',
    enabled: false,
    icon: 'Ticket',
    title: text('کد کیورا را در برنامهٔ همکار وارد کنید', 'Use your Kivora code in the partner app'),
    note: text('کد را همین‌جا بردارید؛ پس از ثبت، جایزه اضافه می‌شود', 'Take the code from here; the reward lands once it is used'),
    action: { label: text('رفتن به برنامهٔ همکار', 'Open the partner app'), url: LINKS.site },
  }),
  once({
    id: 'fendra.site',
    reward: [coins(400), gems(18)],
    verification: 'issued',
    enabled: false,
    icon: 'Rocket',
    title: text('با فندرا اولین سایت خود را بسازید', 'Build your first site with Fendra'),
    note: text('جایزه پس از ساخت سایت، خودکار اضافه می‌شود', 'The reward is added once the site is built'),
    action: { label: text('باز کردن فندرا', 'Open Fendra'), url: partnerLink() },
  }),
  review('bazaar', text('کافه‌بازار', 'Cafe Bazaar')),
  review('myket', text('مایکت', 'Myket')),
]

/** Returns a built-in mission. Those from the server are in the store. */
export const missionById = (id: string): Mission | undefined =>
  [...DAILY_MISSIONS, ...COOLDOWN_MISSIONS, ...ONCE_MISSIONS].find((mission) => mission.id === id)

/** Browsers receive no push messages, so notifications can't be turned on there. */
export const canBeDoneHere = ({ id }: Mission): boolean => isNative || id !== 'notif.enable'

const showsAll = readText(phoneKey('kv.missions.preview')) === '1'

/** The missions of a list that this build offers. If `kv.missions.preview` is "1", all of them. */
export function visibleMissions(missions: readonly Mission[], channel: DistributionChannel | 'web', hasEmail = false): Mission[] {
  if (showsAll) return [...missions]
  return missions
    .filter(canBeDoneHere)
    .filter(({ enabled, channels, needsEmail }) => enabled && (!channels || channels.includes(channel)) && (!needsEmail || hasEmail))
}

export const missionLocked = ({ minLevel }: Mission, level: number): boolean => minLevel !== undefined && level < minLevel

/** Five digits that are used until the server has sent the user's code. */
export const issuedMissionCode = (id: string, inviteCode: string): string => String(fnv1a(`${id}:${inviteCode}`) % 100_000).padStart(5, '0')

/** The rewards of the daily chest, for completing all missions of a day. */
export function dailyChestRewards(gold: boolean): Reward[] {
  const chest: Reward[] = [coins(500), gems(4), { kind: 'xp', amount: 60 }]
  return chest.map(({ kind, amount = 0 }) => ({ kind, amount: Math.round(amount * (gold ? 1.5 : 1)) }))
}

const MISSIONS_A_DAY = 6

/** Takes this many missions in a row, starting at an offset that depends on the day. After the end, it continues at the beginning. */
const rotateMissions = (missions: readonly Mission[], by: number, count = missions.length): Mission[] =>
  Array.from({ length: Math.min(count, missions.length) }, (_, k) => missions[(by + k) % missions.length]!)

/** The six missions of a day, the same on every phone. `withAd`: a video may be one of them. `hasNewPeople`: there are cards left to decide. */
export function pickDailyMissions(day: string, withAd: boolean, hasUnread: boolean, hasNewPeople = true): Mission[] {
  const seed = fnv1a(day)
  const pool = DAILY_MISSIONS.filter(
    ({ go, enabled, weight, needsUnread }) => enabled && weight && (!needsUnread || hasUnread) && (go !== '/' || hasNewPeople),
  )
  const pickByWeight = (weight: Mission['weight'], count: number) =>
    rotateMissions(
      pool.filter((mission) => mission.weight === weight),
      seed,
      count,
    )
  const videos = withAd ? COOLDOWN_MISSIONS.filter(({ id, enabled }) => id === 'ad.watch' && enabled) : []
  const picked = [
    ...pickByWeight('easy', 2),
    ...pickByWeight('core', 2),
    ...pickByWeight('game', 1),
    ...videos,
    ...rotateMissions(pool, seed + 3),
  ]
  return [...new Set(picked)].slice(0, MISSIONS_A_DAY)
}
