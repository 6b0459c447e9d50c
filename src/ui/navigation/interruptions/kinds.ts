/** The user's current activity. Each route declares one (`activity`), and overlays add their own (`useOverlayActivity`). */
export type UserActivity =
  /** On a main page, where other things may appear. */
  | 'browse'
  /** On any other page. */
  | 'read'
  | 'talk'
  /** Watching posts in full screen, one after another, or a match of others. */
  | 'watch'
  /** Creating a picture, post or form, or writing anywhere but in a conversation. */
  | 'make'
  /** In a match whose clock runs. */
  | 'play'
  /** Looking at something that nothing may cover, such as an ad or the sign-in. */
  | 'hold'
  /** Waiting for something, such as an upload. */
  | 'wait'

interface Rules {
  during: readonly UserActivity[]
  /** It is urgent: it waits only for the end of a touch, not for open sheets and notices to close. */
  urgent?: true
  /** It waits neither for the pause after the last interruption nor for uploads. */
  skipsPause?: true
  /** It is frequent, so it doesn't delay others. */
  often?: true
  /** At most once per visit, which ends after ten minutes in the background. For something that appears once ever, store that it has. */
  oncePerVisit?: true
  /** It is a notice at the edge, so it may appear while the user writes in a conversation. */
  notice?: true
}

const PAGES = ['browse', 'read'] as const
const NOT_AT_WORK = [...PAGES, 'talk', 'watch'] as const

/** Everything that opens by itself, with its conditions. If several wait, the first in this list comes first. */
const KINDS = {
  /** This version of the app may no longer be used. */
  mustUpdate: { during: [...NOT_AT_WORK, 'hold'], urgent: true },
  /** A match that the user has asked for has started without them. */
  gameStarted: { during: [...NOT_AT_WORK, 'make', 'play', 'hold'], urgent: true },
  /** What the user has opened from a notification or link, once it has loaded. */
  opened: { during: NOT_AT_WORK, urgent: true },
  newMatch: { during: NOT_AT_WORK, skipsPause: true, notice: true },
  /** Someone has written, invited or answered. */
  news: { during: NOT_AT_WORK, skipsPause: true, often: true, notice: true },
  /** A message from the moderators. */
  warning: { during: NOT_AT_WORK, skipsPause: true },
  /** The server has refused something because of a restriction. */
  restriction: { during: NOT_AT_WORK, skipsPause: true },
  /** New terms of use, which the user has to accept. */
  terms: { during: ['browse'], skipsPause: true },
  /** The result of something that the user no longer waits for. Each one is shown. */
  result: { during: NOT_AT_WORK, skipsPause: true, often: true },
  /** The invite code of a link that has opened a friend's table. Not at the table, where a match that begins would close the question. */
  invite: { during: ['browse'], skipsPause: true },
  /** How to remove ads, after some of them. */
  adRest: { during: PAGES, skipsPause: true },
  /** The reason why an upload has stopped. */
  limit: { during: PAGES, skipsPause: true },
  season: { during: PAGES, skipsPause: true },
  /** Shown where the user has just seen what it is for. */
  permission: { during: [...PAGES, 'talk'], skipsPause: true },
  /** On the gifts page, where the user looks for it. */
  expectedGift: { during: ['browse'], skipsPause: true },
  win: { during: ['browse'] },
  gift: { during: ['browse'] },
  reward: { during: ['browse'] },
  level: { during: ['browse'] },
  badgeSheet: { during: ['browse'], oncePerVisit: true },
  badgeNotice: { during: PAGES },
  visits: { during: PAGES, oncePerVisit: true },
  update: { during: ['browse'] },
  bundle: { during: ['browse'] },
} as const satisfies Record<string, Rules>

export type Interruption = keyof typeof KINDS
const ORDER = Object.keys(KINDS) as Interruption[]
const rulesOf = (kind: Interruption): Rules => KINDS[kind]

/** The state of the screen, and the interruptions that wait until the user is free. */
export interface Scene {
  /** On the page. */
  activity: UserActivity
  /** Above the page. */
  over: readonly UserActivity[]
  /** The page is scrolled, so the user is reading. */
  isScrolled: boolean
  /** A text field has the focus, or the emoji panel is open in its place. */
  isWriting: boolean
  /** The user is touching the screen, or was a moment ago. */
  isTouched: boolean
  /** The app is in the background. */
  isInBackground: boolean
  /** A sheet covers the page. */
  isCovered: boolean
  /** A notice is showing. */
  hasAlert: boolean
  /** The short pause after a sheet or notice. */
  isPausing: boolean
  /** An interruption has appeared recently. */
  hasRecentlyInterrupted: boolean
  /** Sheets have no `show`: they ask where they render (`useWhenFree`). */
  waiting: readonly { kind: Interruption; show?: () => unknown }[]
  current: Interruption | null
  /** Interruptions with `oncePerVisit` that have already appeared during this visit. */
  shownThisVisit: readonly Interruption[]
}

export const isOncePerVisit = (kind: Interruption): boolean => rulesOf(kind).oncePerVisit === true
export const isOften = (kind: Interruption): boolean => rulesOf(kind).often === true
export const isWaiting = ({ waiting }: Scene, kind: Interruption): boolean => waiting.some((entry) => entry.kind === kind)

export const isPlaying = ({ activity, over }: Scene): boolean => [activity, ...over].includes('play')

/** The user is in a match, at the camera or recording, so every touch belongs to that. */
export const isImmersed = ({ activity, over }: Scene): boolean =>
  [activity, ...over].some((doing) => ['play', 'make', 'hold'].includes(doing))

function isSuitable(kind: Interruption, { activity, over, isScrolled, isWriting, hasRecentlyInterrupted, shownThisVisit }: Scene): boolean {
  const { during, urgent, skipsPause, oncePerVisit, notice } = rulesOf(kind)
  if ((hasRecentlyInterrupted || over.includes('wait')) && !skipsPause && !urgent) return false
  if (oncePerVisit && shownThisVisit.includes(kind)) return false
  const page = activity === 'browse' && isScrolled ? 'read' : activity
  const all = [page, ...over.filter((doing) => doing !== 'wait')]
  if (isWriting && !(notice && page === 'talk')) all.push('make')
  return all.every((doing) => during.includes(doing))
}

/** The interruption that is showing, or may show now. None replaces another, unless it is urgent: nobody can play a match under a sheet. */
export function nextInterruption(scene: Scene): Interruption | null {
  const { current, isCovered, hasAlert, isPausing, isTouched, isInBackground } = scene
  const canAppear = (kind: Interruption) => !isTouched && !isInBackground && isWaiting(scene, kind) && isSuitable(kind, scene)
  const mayStay = (kind: Interruption) => !isPlaying(scene) || rulesOf(kind).during.includes('play')
  const urgent = ORDER.find((kind) => rulesOf(kind).urgent && (kind === current ? mayStay(kind) : canAppear(kind)))
  if (urgent) return urgent
  if (current) return isPlaying(scene) ? null : current
  return isCovered || hasAlert || isPausing ? null : (ORDER.find(canAppear) ?? null)
}
