/** What somebody is at: what the line of a screen says (`doing`), or `make` while they write anywhere but in a conversation. */
export type Doing =
  /** A main page: there is time for others. */
  | 'browse'
  /** Any other page. */
  | 'read'
  | 'talk'
  /** Posts that fill the screen, one after the other. */
  | 'watch'
  /** A picture, a post, a form. */
  | 'make'
  /** A match whose clock runs. */
  | 'play'

interface Rules {
  during: readonly Doing[]
  /** Its clock runs: it waits for the finger alone, and not until a sheet or a notice has gone. */
  now?: true
  /** It waits neither until what came last is a while ago nor until an upload has arrived. */
  soon?: true
  /** It comes often, and nobody has to wait longer because of it. */
  often?: true
  /** Once a visit, and not all of them. */
  once?: true
}

const PAGES = ['browse', 'read'] as const
const NOT_AT_WORK = [...PAGES, 'talk', 'watch'] as const

/** All that comes up by itself, and when it may. Of several that wait, the first of this list comes first. */
const SPEAKERS = {
  /** A match that the person has asked for runs without them. */
  begun: { during: [...NOT_AT_WORK, 'make', 'play'], now: true },
  match: { during: NOT_AT_WORK, soon: true },
  /** Somebody writes, invites, answers. */
  news: { during: NOT_AT_WORK, soon: true, often: true },
  /** The moderators have written. */
  warning: { during: NOT_AT_WORK, soon: true },
  /** Why an upload stands still. */
  limit: { during: PAGES, soon: true },
  season: { during: PAGES, soon: true },
  /** Asked where the person has just seen what for. */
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

export type Speaker = keyof typeof SPEAKERS
const ORDER = Object.keys(SPEAKERS) as Speaker[]
const rulesOf = (speaker: Speaker): Rules => SPEAKERS[speaker]

/** So many of those that come once a visit. */
const MOST_A_VISIT = 2

/** What is on the screen, and who would like to be. */
export interface Scene {
  doing: Doing
  /** What lies over that and has no address of its own, such as a quiz. */
  doingOver: Doing | null
  /** The open page has been scrolled: somebody reads there. */
  scrolled: boolean
  /** A field has the keyboard. */
  writing: boolean
  /** A finger is on the screen, or was a moment ago. */
  touched: boolean
  /** The app is in the background. */
  away: boolean
  /** What nothing may cover, such as a recording. */
  locks: number
  /** What somebody waits for, such as an upload. */
  awaited: number
  /** A sheet lies over the page. */
  busy: boolean
  /** A notice is on the screen. */
  told: boolean
  /** A moment of quiet after a sheet or a notice has gone. */
  resting: boolean
  /** Something has come by itself not long ago. */
  lately: boolean
  wants: readonly Speaker[]
  up: readonly Speaker[]
  /** What this visit has seen already, of what comes once. */
  spent: readonly Speaker[]
}

export const isOnce = (speaker: Speaker): boolean => rulesOf(speaker).once === true
export const isOften = (speaker: Speaker): boolean => rulesOf(speaker).often === true

const placeOf = ({ doing, doingOver }: Scene): Doing => doingOver ?? doing

export const isPlaying = (scene: Scene): boolean => placeOf(scene) === 'play'

/** A match, a camera, a recording: all that can be touched belongs to it. */
export const isAbsorbed = (scene: Scene): boolean => scene.locks > 0 || isPlaying(scene) || placeOf(scene) === 'make'

/** Who has the floor, or gets it now. Nobody takes it from who has it, unless a clock runs: a match that has begun isn't played under a sheet. */
export function whoseTurn(scene: Scene): Speaker | null {
  const { up, wants, spent } = scene
  const isFree = !scene.touched && !scene.away
  const hurried = ORDER.find((speaker) => rulesOf(speaker).now && (up.includes(speaker) || (isFree && wants.includes(speaker))))
  if (hurried) return hurried
  const place = placeOf(scene)
  if (up[0]) return place !== 'play' || rulesOf(up[0]).during.includes('play') ? up[0] : null
  if (scene.locks > 0 || scene.busy || scene.told || scene.resting || !isFree) return null
  const here = place === 'browse' && scene.scrolled ? 'read' : place
  const doing = scene.writing && place !== 'talk' ? 'make' : here
  const mayCome = (speaker: Speaker) => {
    const { during, soon, once } = rulesOf(speaker)
    if (!during.includes(doing) || ((scene.lately || scene.awaited > 0) && !soon)) return false
    return !once || (!spent.includes(speaker) && spent.length < MOST_A_VISIT)
  }
  return ORDER.find((speaker) => wants.includes(speaker) && mayCome(speaker)) ?? null
}
