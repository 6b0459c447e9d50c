import { resolve } from 'node:path'
import type { Rolldown } from 'vite'

type Modules = { getModuleInfo: (id: string) => Rolldown.ModuleInfo | null }

const source = (path: string) => resolve(import.meta.dirname, '../src', path)
/** The first screens that a signed-out user sees. */
const WAY_IN = [source('account/SignInSheet.tsx'), source('account/AuthStage.tsx')]
const ICON = /\/lucide-react\/dist\/esm\/icons\/([\w-]+)\.m?js$/

const isOwn = (id: string) => !id.includes('/node_modules/')

/** The files that these import, directly or indirectly. */
function neededBy(files: readonly string[], modules: Modules): Set<string> {
  const found = new Set(files)
  for (const id of found) for (const next of modules.getModuleInfo(id)?.importedIds ?? []) if (isOwn(next)) found.add(next)
  return found
}

/** Everything that is loaded on demand. */
function partsOf(modules: Modules): string[] {
  const parts = new Set<string>()
  const seen = new Set([source('main.tsx')])
  for (const id of seen) {
    const { importedIds = [], dynamicallyImportedIds = [] } = modules.getModuleInfo(id) ?? {}
    for (const next of dynamicallyImportedIds) parts.add(next)
    for (const next of [...importedIds, ...dynamicallyImportedIds]) if (isOwn(next)) seen.add(next)
  }
  return [...parts]
}

/** File names of the icons that these files import. */
function iconsIn(files: Iterable<string>, modules: Modules): Set<string> {
  const names = [...files].flatMap((id) =>
    [...(modules.getModuleInfo(id)?.code ?? '').matchAll(/import\s*\{([^}]*)\}\s*from\s*["']lucide-react["']/g)].flatMap(([, list]) =>
      list!.split(',').map((name) => name.trim().split(/\s/)[0]!),
    ),
  )
  return new Set(names.map((name) => name.replace(/(?<=[a-z\d])(?=[A-Z])|(?<=[a-z])(?=\d)/g, '-').toLowerCase()))
}

let known: { wayIn: Set<string>; others: Set<string>; icons: Set<string> } | undefined
function groupModules(modules: Modules) {
  if (!known) {
    const wayIn = neededBy(WAY_IN, modules)
    const others = neededBy(
      partsOf(modules).filter((id) => !WAY_IN.includes(id)),
      modules,
    )
    known = { wayIn, others, icons: iconsIn(wayIn, modules) }
  }
  return known
}

/**
 * Separate chunks for signing in, and for what signing in shares with the rest. Signed-in users don't load the former, and new users load
 * only what they need. This saves about 140 ms of a first start on a slow phone.
 */
export const SIGN_IN_CHUNKS = [
  {
    debugName: 'kit',
    name(id: string, modules: Modules) {
      const { wayIn, others, icons } = groupModules(modules)
      return (wayIn.has(id) && others.has(id)) || icons.has(ICON.exec(id)?.[1] ?? '') ? 'kit' : null
    },
  },
  { debugName: 'wayIn', name: (id: string, modules: Modules) => (groupModules(modules).wayIn.has(id) ? 'wayIn' : null) },
]
