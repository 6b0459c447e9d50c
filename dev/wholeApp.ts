import { readFileSync } from 'node:fs'
import { vi } from 'vitest'
import { givePhones, startPhone } from './phones'

/** Every module that listens to a store, as if the user had opened every part of the app. */
const LISTENERS = Object.entries(import.meta.glob(['/src/**/*.ts', '!/src/**/*.{test,bench,testing}.ts'])).flatMap(([file, load]) =>
  /\bsync(Settings|Rows)\(|\buse\w+\.subscribe\(/.test(readFileSync(`.${file}`, 'utf8')) ? load : [],
)

/** Stubs the browser APIs that the whole app needs in Node, including those for phones. */
export function giveWholeApps(): void {
  givePhones()
  vi.stubGlobal('location', new URL('http://localhost/'))
  Object.assign(document, { querySelectorAll: () => [] })
  Object.assign(navigator, { locks: { request: (_: string, _how: object, run: () => unknown) => run() } })
}

/** Starts the whole app without its screens, on a phone of its own. `isHasty`: doesn't wait until the account is loaded. */
export async function openWholeApp(origin: string, stored?: Map<string, string>, onLine = true, isHasty = false) {
  const phone = startPhone(stored)
  phone.setOnLine(onLine)
  await phone.runOnPhone(async () => {
    const { buildSettings } = await import('#/core/build/buildSettings')
    Object.assign(buildSettings, { apiRoot: `${origin}/v1`, realtimeOrigin: origin })
    for (const load of LISTENERS) await load()
    const { keepSessionInSync, syncSession } = await import('#/app/session/sessionSync')
    keepSessionInSync()
    const sync = syncSession()
    if (!isHasty) await sync
  })
  return phone
}
