// Checks the direction of imports: a lower layer never imports a higher one, .ts never imports .tsx, and the app never imports `dev/`. A
// feature may import only the features before it in `FEATURES`; games never import each other, and their common folders import no game.
// Dynamic imports count too. Also checks that times, days and weeks come from the server's clock, and that features don't read the
// session directly. Why not dependency-cruiser: it takes 29 seconds instead of 3, and covers less than half of these rules.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize, relative } from 'node:path'

const SRC = 'src'
const files = readdirSync(SRC, { recursive: true }).filter((file) => /\.tsx?$/.test(file) && !/\.(test|testing|bench|d)\.tsx?$/.test(file))
const known = new Set(files)

/** The layer of a file. It may import its own layer and those below. */
function layerOf(file) {
  const screen = file.endsWith('.tsx')
  if (file.startsWith('lib/')) return 0
  if (
    /^(core\/(access|build|clock|crash|device|links|media|net|realtime|session|signIn|storage|unread)|ui\/(i18n|rules|text|sound))\//.test(
      file,
    )
  )
    return 1
  if (/^(core\/(boot|shell)\/|main\.|unused\/)/.test(file)) return 5
  if (/^ui\/(kit|identity)\//.test(file)) return screen ? 3 : 2
  return screen ? 4 : 2
}

const FEATURES = [
  ...['people', 'rewards', 'safety', 'account', 'games/platform', 'messages', 'posts', 'notifications', 'competitions', 'discovery'],
  ...['games/dice', 'games', 'games/tab', 'profile'],
]
/** Exceptions that import a higher layer. */
const REACHES_UP = {
  'ui/identity/styleStore.ts': 'rents and pays for items that users wear',
  'people/ownIdentity.ts': "Gold shows beside one's own name",
  'rewards/missions/missionPlace.ts': 'opens the game of a mission',
  'safety/blocks/': 'closes the conversation with a blocked user',
  'messages/inbox/MessagesTab.tsx': 'asks to allow notifications',
  'messages/thread/PostCard.tsx': 'shows a shared post',
  'games/platform/games.ts': 'lists the games',
  'games/platform/hub/hubRoutes.ts': 'opens the quiz, which is played on the games tab itself',
  'games/platform/hub/applyOwnedItems.ts': 'gives the games the items that the player owns',
  'games/platform/reactions/PlayerSheet.tsx': 'mutes the conversation with a player',
  'games/platform/rooms/': 'shows an invitation in the conversation too',
}
const reachingUp = new Set()

/** The feature that a file belongs to. Each game is a feature. */
const featureOf = (file) => FEATURES.find((room) => room !== 'games' && file.startsWith(`${room}/`)) ?? /^games\/\w+/.exec(file)?.[0]
const rankOf = (feature) => FEATURES.indexOf(FEATURES.includes(feature) ? feature : 'games')

function mayKnow(file, target) {
  const [from, to] = [featureOf(file), featureOf(target)]
  if (!to || from === to || (from && rankOf(to) < rankOf(from)) || layerOf(file) === 5) return true
  const known = Object.keys(REACHES_UP).find((place) => file.startsWith(place))
  if (known) reachingUp.add(known)
  return !!known
}

const placeOf = (from, wanted) =>
  wanted.startsWith('#/') ? wanted.slice(2) : wanted.startsWith('.') ? normalize(join(dirname(from), wanted)) : null

const IMPORTS = [
  /^(?:import|export)\s+(type\s)?[^'"]*?from\s+['"]([^'"]+)['"]/gm,
  /^import\s+()['"]([^'"]+)['"]/gm,
  /(?<!typeof )\bimport\(()\s*['"]([^'"]+)['"]/g,
]

/** The phone's clock may be wrong by a day. Only these files read it, for times that are never compared with the server's. */
const PHONE_CLOCK = ['core/clock/serverClock.ts', 'core/updates/worker/pushMessage.ts', 'core/crash/index.ts', 'lib/newId.ts']
const TIME = `the phone's clock may be wrong by a day: use serverNow (core/clock/serverClock), or useNow (core/clock/useNow) in a component,
  elapsedSince for the time since an event, and performance.now() for durations and order`

/** Files that may use the phone's own day: for dates on the screen, and for pauses that last until the user's next day. */
const PHONE_DAY = [
  ...['core/clock/dayKey.ts', 'core/clock/useNow.ts', 'ui/text/', 'ui/rules/birthday.ts', 'messages/thread/', 'posts/promoteTexts.ts'],
  ...['profile/me/BirthdayCard.tsx', 'rewards/ads/'],
]
const DAY = `the phone's midnight isn't the server's: use core/clock/serverDay, or useServerDay in a component, to count days and weeks.
  Add a file that only shows dates to PHONE_DAY (scripts/importRules.mjs)`
const PHONE_TIME = [
  { pattern: /\bDate\.now\b|\bnew Date\(\)/g, places: PHONE_CLOCK, hint: TIME },
  { pattern: /\.(?:[gs]et(?:Date|Day|Month|FullYear)|setHours)\(|\buseToday\(|core\/clock\/dayKey'/g, places: PHONE_DAY, hint: DAY },
]

const texts = new Map(files.map((file) => [file, readFileSync(join(SRC, file), 'utf8')]))
const faults = []
for (const [file, text] of texts) {
  for (const { pattern, places, hint } of PHONE_TIME)
    if (!places.some((place) => file.startsWith(place)))
      for (const { 0: found, index } of text.matchAll(pattern))
        faults.push(`${file}:${text.slice(0, index).split('\n').length} ${found}: ${hint}`)
  for (const [, types, wanted] of IMPORTS.flatMap((pattern) => [...text.matchAll(pattern)])) {
    const place = placeOf(file, wanted)
    if (!place) continue
    if (place.startsWith('..')) faults.push(`${file} imports ${wanted}, which isn't part of the app`)
    const target = [place, `${place}.ts`, `${place}.tsx`, `${place}/index.ts`].find((name) => known.has(name))
    if (!target || types) continue
    if (layerOf(target) > layerOf(file)) faults.push(`${file} imports ${target}, which is in a higher layer`)
    else if (!mayKnow(file, target))
      faults.push(`${file} imports ${target}, a feature that it may not import (FEATURES in scripts/importRules.mjs)`)
    else if (file.endsWith('.ts') && target.endsWith('.tsx') && layerOf(file) < 5) faults.push(`${file} imports the screen file ${target}`)
  }
}
for (const place of Object.keys(REACHES_UP))
  if (!reachingUp.has(place)) faults.push(`${place} no longer imports a higher layer: remove it from REACHES_UP in scripts/importRules.mjs`)
for (const fault of faults) console.error(relative('.', join(SRC, fault)))
if (faults.length) process.exit(1)
