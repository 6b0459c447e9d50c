import { isNative, nativePlugin } from './nativeShell'

export interface AppLauncherPlugin {
  openUrl: (options: { url: string }) => Promise<{ completed?: boolean }>
}

/** What may leave the app. Any other scheme could run code in the page or reach into the phone. */
const SCHEMES = new Set(['http:', 'https:', 'mailto:', 'tel:', 'sms:', 'bazaar:', 'myket:'])

/** Hands an address to the system: a page, a mail, a call, a message or a store. Tells whether it was taken. `also`: see `openAway`. */
export async function openExternal(url: string, also?: string): Promise<boolean> {
  try {
    const { protocol } = new URL(url)
    if (!SCHEMES.has(protocol) && protocol !== also) return false
    if (isNative) return (await nativePlugin<AppLauncherPlugin>('AppLauncher')?.openUrl({ url }))?.completed === true
    location.assign(url)
    return true
  } catch {
    return false
  }
}

/**
 * Opens a page beside the app, never in its place. In a browser that is a new tab, which always opens. `also`: the scheme of the one other
 * app that the caller means, such as `tg:`.
 */
export async function openAway(address: string, also?: string): Promise<boolean> {
  if (isNative || !/^https?:/i.test(address)) return openExternal(address, also)
  window.open(address, '_blank', 'noopener,noreferrer')
  return true
}
