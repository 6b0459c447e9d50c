// Checks that each folder imports only those before it in `FOLDERS`, that .ts files never import .tsx files, and that the app never imports
// `dev/`. Dynamic imports count too, but types don't. Also checks who reads the phone's clock, who marks messages as read, names of files that
// differ only in case, and sheets that open by themselves. Why not dependency-cruiser: it takes 29 seconds instead of 3, and covers less than
// half of these rules.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize, relative } from 'node:path'

const FOLDERS = [
  'lib', // knows nothing of this app
  'core', // services: requests, storage, the phone, texts
  'ui', // components
  'updates',
  'people',
  'rewards',
  'safety',
  'account',
  'games/platform',
  'messages',
  'posts',
  'notifications',
  'competitions',
  'discovery',
  'games/dice',
  'games/*', // each game, and none imports another
  'games/tab',
  'profile',
  'app', // puts everything together
]
/** Exceptions that import a later folder, or a screen. */
const EXCEPTIONS = {
  'rewards/missions/missionPlace.ts': 'opens the game of a mission',
  'safety/blocks/': 'closes the conversation with a blocked user',
  'games/platform/games.ts': 'lists the games',
  'games/platform/hub/hubRoutes.ts': 'opens the quiz, which is played on the games tab itself',
  'games/platform/hub/applyOwnedItems.ts': 'gives the games the items that the player owns',
  'games/platform/reactions/PlayerSheet.tsx': 'mutes the conversation with a player',
  'games/platform/rooms/': 'shows an invitation in the conversation too',
  'messages/inbox/MessagesTab.tsx': 'asks to allow notifications',
  'messages/thread/PostCard.tsx': 'shows a shared post',
}

const SRC = 'src'
const files = readdirSync(SRC, { recursive: true }).filter((file) => /\.tsx?$/.test(file) && !/\.(test|testing|bench|d)\.tsx?$/.test(file))
const known = new Set(files)

const folderOf = (file) => FOLDERS.find((folder) => file.startsWith(`${folder}/`)) ?? /^games\/\w+/.exec(file)?.[0] ?? 'app'
const rankOf = (folder) => FOLDERS.indexOf(folder.startsWith('games/') && !FOLDERS.includes(folder) ? 'games/*' : folder)

/** Returns what is wrong with an import. */
function faultOf(file, target) {
  const [from, to] = [folderOf(file), folderOf(target)]
  if (from !== to && rankOf(to) >= rankOf(from)) return `${from} may not import ${to} (FOLDERS in scripts/importRules.mjs)`
  if (from !== 'app' && file.endsWith('.ts') && target.endsWith('.tsx')) return 'a .ts file may not import a .tsx file'
}

const placeOf = (from, wanted) =>
  wanted.startsWith('#/') ? wanted.slice(2) : wanted.startsWith('.') ? normalize(join(dirname(from), wanted)) : null

const IMPORTS = [
  /^(?:import|export)\s+(type\s)?[^'"]*?from\s+['"]([^'"]+)['"]/gm,
  /^import\s+()['"]([^'"]+)['"]/gm,
  /(?<!typeof )\bimport\(()\s*['"]([^'"]+)['"]/g,
]

/** The phone's clock may be wrong by a day. Only these files read it, for times that are never compared with the server's. */
const PHONE_CLOCK = ['core/clock/serverClock.ts', 'updates/worker/pushMessage.ts', 'core/crash/index.ts', 'lib/newId.ts']
const TIME = `the phone's clock may be wrong by a day: use serverNow (core/clock/serverClock), or useNow (core/clock/useNow) in a component,
  elapsedSince for the time since an event, and performance.now() for durations and order`

/** Files that may use the phone's own day: for dates on the screen, and for pauses that last until the user's next day. */
const PHONE_DAY = [
  ...['core/clock/dayKey.ts', 'core/clock/useNow.ts', 'core/text/', 'core/rules/birthday.ts', 'messages/thread/', 'posts/promoteTexts.ts'],
  ...['account/useMyProfileSummary.ts', 'profile/me/BirthdayCard.tsx', 'rewards/ads/'],
]
const DAY = `the phone's midnight isn't the server's: use core/clock/serverDay, or useServerDay in a component, to count days and weeks.
  Add a file that only shows dates to PHONE_DAY (scripts/importRules.mjs)`
/** Where the user has seen the messages, or has said so. Archiving and sending are no reason to call `read`. */
const READERS = ['messages/inbox/MessagesTab.tsx', 'notifications/presentNotification.ts']
const READ = `marks messages as read, which their sender sees: is it certain that the user has seen them?
  Then add the file to READERS (scripts/importRules.mjs)`
const RULES = [
  { pattern: /\bDate\.now\b|\bnew Date\(\)/g, places: PHONE_CLOCK, hint: TIME },
  { pattern: /\.(?:[gs]et(?:Date|Day|Month|FullYear)|setHours)\(|\buseToday\(|core\/clock\/dayKey'/g, places: PHONE_DAY, hint: DAY },
  { pattern: /(?:get|getState)\(\)\.read(?:Many)?\b|\bread(?:Many)?\b[^;{}]*\} = useMessages/g, places: READERS, hint: READ },
]

const texts = new Map(files.map((file) => [file, readFileSync(join(SRC, file), 'utf8')]))
const faults = []
/** Exceptions that occur. */
const needed = new Set()
for (const [file, text] of texts) {
  for (const { pattern, places, hint } of RULES)
    if (!places.some((place) => file.startsWith(place)))
      for (const { 0: found, index } of text.matchAll(pattern))
        faults.push(`${file}:${text.slice(0, index).split('\n').length} ${found}: ${hint}`)
  for (const [, types, wanted] of IMPORTS.flatMap((pattern) => [...text.matchAll(pattern)])) {
    const place = placeOf(file, wanted)
    if (!place) continue
    if (place.startsWith('..')) faults.push(`${file} imports ${wanted}, which isn't part of the app`)
    const target = [place, `${place}.ts`, `${place}.tsx`, `${place}/index.ts`].find((name) => known.has(name))
    if (!target || types) continue
    const fault = faultOf(file, target)
    const exception = fault && Object.keys(EXCEPTIONS).find((place) => file.startsWith(place))
    if (exception) needed.add(exception)
    else if (fault) faults.push(`${file} imports ${target}: ${fault}`)
  }
}
const names = files.map((file) => file.replace(/\.tsx?$/, '').toLowerCase())
for (const [k, name] of names.entries())
  if (names.indexOf(name) < k) faults.push(`${files[k]} is imported like ${files[names.indexOf(name)]} on a Mac or Windows: rename one`)
// A layer without a condition opens its sheet by itself.
for (const [, file] of texts.get('app/layers.tsx').matchAll(/layer\(async \(\) => \(await import\('#\/(.+)'\)\)\.\w+\)/g)) {
  const text = texts.get(`${file}.tsx`)
  if (text.includes('<Sheet') && !text.includes('useWhenFree('))
    faults.push(`${file}.tsx would open over anything: pass open={useWhenFree(…)} to its sheet (ui/navigation/interruptions/whenFree)`)
}
for (const place of Object.keys(EXCEPTIONS))
  if (!needed.has(place)) faults.push(`${place} is no exception any more: remove it from EXCEPTIONS in scripts/importRules.mjs`)
for (const fault of faults) console.error(relative('.', join(SRC, fault)))
if (faults.length) process.exit(1)
