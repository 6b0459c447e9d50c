import { isNative, nativePlugin } from './nativeShell'

export interface AppLauncherPlugin {
  openUrl: (options: { url: string }) => Promise<{ completed?: boolean }>
}

/** Schemes that may be opened outside the app. Others could run code in the page or access the phone. */
const SCHEMES = new Set(['http:', 'https:', 'mailto:', 'tel:', 'sms:', 'bazaar:', 'myket:'])

/** Opens an address with the system: a web page, mail, call, message or store. Returns whether it worked. `also`: see `openExternally`. */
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
 * Opens a page outside the app, never in its place. In a browser, this is a new tab, which always works. `also`: one more allowed scheme,
 * such as `tg:`.
 */
export async function openExternally(address: string, also?: string): Promise<boolean> {
  if (isNative || !/^https?:/i.test(address)) return openExternal(address, also)
  window.open(address, '_blank', 'noopener,noreferrer')
  return true
}
