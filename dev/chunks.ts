import { resolve } from 'node:path'
import type { Rolldown } from 'vite'

type Modules = { getModuleInfo: (id: string) => Rolldown.ModuleInfo | null }

const source = (...paths: string[]) => paths.map((path) => resolve(import.meta.dirname, '../src', path))
/** What somebody sees first who isn't in yet. */
const WAY_IN = source('account/SignInSheet.tsx', 'account/AuthStage.tsx')
/** What everybody else begins with. */
const INSIDE = source(
  'discovery/deck/AroundScreen.tsx',
  'posts/feed/ExploreTab.tsx',
  'messages/inbox/MessagesTab.tsx',
  'games/platform/hub/GamesHub.tsx',
  'profile/me/MeScreen.tsx',
  'core/shell/layers.tsx',
  'core/shell/sessionSync.ts',
)

/** The files that these import, and theirs. Packages are followed by the bundler itself, which knows what is used of them. */
function neededBy(files: readonly string[], modules: Modules): Set<string> {
  const found = new Set(files)
  for (const id of found)
    for (const next of modules.getModuleInfo(id)?.importedIds ?? []) if (!next.includes('/node_modules/')) found.add(next)
  return found
}

let sets: { wayIn: Set<string>; inside: Set<string> } | undefined
const group = (name: string, holds: (isNeededInside: boolean) => boolean) => ({
  name(id: string, modules: Modules) {
    sets ??= { wayIn: neededBy(WAY_IN, modules), inside: neededBy(INSIDE, modules) }
    return sets.wayIn.has(id) && holds(sets.inside.has(id)) ? name : null
  },
})

/**
 * The way in has a file of its own, and so has what it shares with all that comes after it: neither who enters nor who is in loads what
 * only the other one needs.
 */
export const WAY_IN_FILES = [group('kit', (isNeededInside) => isNeededInside), group('wayIn', () => true)]
