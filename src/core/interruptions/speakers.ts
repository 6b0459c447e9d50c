/** What the user is doing: the value of the screen's route (`doing`), or `make` while they write anywhere but in a conversation. */
export type Doing =
  /** On a main page, where other things may appear. */
  | 'browse'
  /** On any other page. */
  | 'read'
  | 'talk'
  /** Watching posts in full screen, one after another. */
  | 'watch'
  /** Creating a picture, post or form. */
  | 'make'
  /** In a match whose clock runs. */
  | 'play'

interface Rules {
  during: readonly Doing[]
  /** It is urgent: it waits only for the end of a touch, not for open sheets and notices to close. */
  now?: true
  /** It waits neither for the pause after the last interruption nor for uploads. */
  soon?: true
  /** It is frequent, so it doesn't delay others. */
  often?: true
  /** At most once per visit, and only some of these. */
  once?: true
  /** It is a notice at the edge, so it may appear while the user writes in a conversation. */
  notice?: true
}

const PAGES = ['browse', 'read'] as const
const NOT_AT_WORK = [...PAGES, 'talk', 'watch'] as const

/** All interruptions with their conditions. If several wait, the first in this list comes first. */
const SPEAKERS = {
  /** A match that the user has asked for has started without them. */
  begun: { during: [...NOT_AT_WORK, 'make', 'play'], now: true },
  match: { during: NOT_AT_WORK, soon: true, notice: true },
  /** Someone has written, invited or answered. */
  news: { during: NOT_AT_WORK, soon: true, often: true, notice: true },
  /** A message from the moderators. */
  warning: { during: NOT_AT_WORK, soon: true },
  /** The server has refused something that the user hasn't just tapped for. */
  restriction: { during: NOT_AT_WORK, soon: true },
  /** What `whenFree` has put off. */
  late: { during: NOT_AT_WORK, soon: true, often: true },
  /** The invite code of a link that has opened a friend's table. */
  invite: { during: PAGES, soon: true },
  /** How to remove ads, after some of them. */
  adRest: { during: PAGES, soon: true },
  /** The reason why an upload has stopped. */
  limit: { during: PAGES, soon: true },
  season: { during: PAGES, soon: true },
  /** Shown where the user has just seen what it is for. */
  permission: { during: ['browse'], soon: true },
  win: { during: ['browse'] },
  gift: { during: ['browse'] },
  reward: { during: ['browse'] },
  daily: { during: ['browse'], once: true },
  level: { during: ['browse'] },
  badges: { during: ['browse'], once: true },
  badge: { during: PAGES },
  visits: { during: PAGES },
  update: { during: ['browse'] },
  bundle: { during: ['browse'] },
} as const satisfies Record<string, Rules>

export type Interruption = keyof typeof SPEAKERS
const ORDER = Object.keys(SPEAKERS) as Interruption[]
const rulesOf = (speaker: Interruption): Rules => SPEAKERS[speaker]

/** Maximum number per visit of those with `once`. */
const MOST_A_VISIT = 2

/** What is on the screen, and which interruptions are waiting. */
export interface Scene {
  doing: Doing
  /** The activity of something without an address that covers the page, such as a quiz. */
  doingOver: Doing | null
  /** The page is scrolled, so the user is reading. */
  scrolled: boolean
  /** A text field has the focus. */
  writing: boolean
  /** The user is touching the screen, or was a moment ago. */
  touched: boolean
  /** The app is in the background. */
  away: boolean
  /** Something that must not be covered, such as a recording. */
  locks: number
  /** Something that the user waits for, such as an upload. */
  awaited: number
  /** A sheet covers the page. */
  busy: boolean
  /** A notice is showing. */
  told: boolean
  /** The short pause after a sheet or notice. */
  resting: boolean
  /** An interruption has appeared recently. */
  lately: boolean
  wants: readonly Interruption[]
  up: readonly Interruption[]
  /** Interruptions with `once` that this visit has already had. */
  spent: readonly Interruption[]
}

export const isOnce = (speaker: Interruption): boolean => rulesOf(speaker).once === true
export const isOften = (speaker: Interruption): boolean => rulesOf(speaker).often === true

const placeOf = ({ doing, doingOver }: Scene): Doing => doingOver ?? doing

export const isPlaying = (scene: Scene): boolean => placeOf(scene) === 'play'

/** The user is in a match, at the camera or recording, so every touch belongs to that. */
export const isAbsorbed = (scene: Scene): boolean => scene.locks > 0 || isPlaying(scene) || placeOf(scene) === 'make'

/** Covering the page now would cost the user something: a turn of their match, a recording, or what they are typing. */
export const isAtWork = (scene: Scene): boolean => isPlaying(scene) || placeOf(scene) === 'make' || scene.writing

/** The interruption that is showing, or may show now. None replaces another, unless it is urgent: nobody can play a match under a sheet. */
export function whoseTurn(scene: Scene): Interruption | null {
  const { up, wants, spent } = scene
  const isFree = !scene.touched && !scene.away
  const hurried = ORDER.find((speaker) => rulesOf(speaker).now && (up.includes(speaker) || (isFree && wants.includes(speaker))))
  if (hurried) return hurried
  const place = placeOf(scene)
  if (up[0]) return place !== 'play' || rulesOf(up[0]).during.includes('play') ? up[0] : null
  if (scene.locks > 0 || scene.busy || scene.told || scene.resting || !isFree) return null
  const here = place === 'browse' && scene.scrolled ? 'read' : place
  const mayCome = (speaker: Interruption) => {
    const { during, soon, once, notice } = rulesOf(speaker)
    const doing = scene.writing && !(notice && place === 'talk') ? 'make' : here
    if (!during.includes(doing) || ((scene.lately || scene.awaited > 0) && !soon)) return false
    return !once || (!spent.includes(speaker) && spent.length < MOST_A_VISIT)
  }
  return ORDER.find((speaker) => wants.includes(speaker) && mayCome(speaker)) ?? null
}
