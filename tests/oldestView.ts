import { createRequire } from 'node:module'
import type { CompatData, Identifier } from '@mdn/browser-compat-data'
import type { Page } from 'playwright'

/** The same version as in the README and on the boot page. */
const OLDEST = 105

export const { javascript, api, css }: CompatData = createRequire(import.meta.url)('@mdn/browser-compat-data')

/** The first version of Android's web view that supports something. Infinite if none does. */
export function since({ __compat }: Identifier): number {
  const plain = [__compat?.support.webview_android ?? []]
    .flat()
    .filter(({ flags, prefix, alternative_name }) => !flags && !prefix && !alternative_name)
  return Math.min(
    ...plain.map(({ version_added }) => Number.parseInt(String(version_added).replace('≤', ''), 10) || Number.POSITIVE_INFINITY),
  )
}
export const isNewer = (version = 0) => version > OLDEST && version < Number.POSITIVE_INFINITY

/** `[owner, name, version]` of everything that scripts can call. */
export const FUNCTIONS = Object.entries({ ...api, ...javascript.builtins }).flatMap(([owner, members]) =>
  Object.entries(members as Record<string, Identifier>)
    .filter(([name]) => /^\w+$/.test(name) && name !== '__compat')
    .map(([name, member]) => [owner, name.replace(/_static$/, ''), since(member)] as const),
)

/** Removes what the oldest web view lacks, before the page runs any script. */
export const likeOldest = (page: Page) =>
  page.addInitScript(
    (missing) => {
      const owners = window as unknown as Record<string, { prototype?: object } | undefined>
      for (const [owner, name] of missing)
        for (const place of [owners[owner], owners[owner]?.prototype])
          if (place && Object.hasOwn(place, name)) Reflect.deleteProperty(place, name)
      // All typed arrays share these.
      for (const name of ['toSorted', 'toReversed', 'with']) Reflect.deleteProperty(Object.getPrototypeOf(Int8Array.prototype), name)
    },
    FUNCTIONS.filter(([, , version]) => isNewer(version)),
  )
