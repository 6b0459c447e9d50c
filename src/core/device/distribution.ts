import { isNative, nativePlugin } from './nativeShell'
import type { AppLauncherPlugin } from './openExternal'

/** The source of this build: the app's own download, or a store. */
export type DistributionChannel = 'direct' | 'bazaar' | 'myket' | 'telegram'

interface AppPlugin {
  getInfo: () => Promise<{ id: string }>
}

const CHANNELS: DistributionChannel[] = ['direct', 'bazaar', 'myket', 'telegram']

const channel = CHANNELS.find((name) => name === import.meta.env.VITE_CHANNEL) ?? 'direct'

export const distributionChannel = (): DistributionChannel => channel

export const isStoreBuild = (): boolean => isNative && channel !== 'direct'

/** The address of the app's page inside a store's app; null for channels without one. */
export function storeAppLink(store: DistributionChannel, appId: string): string | null {
  return store === 'bazaar' || store === 'myket' ? `${store}://details?id=${encodeURIComponent(appId)}` : null
}

export async function openStoreListing(): Promise<'opened' | 'failed' | 'unsupported'> {
  const app = nativePlugin<AppPlugin>('App')
  const launcher = nativePlugin<AppLauncherPlugin>('AppLauncher')
  if (!isStoreBuild() || !app || !launcher) return 'unsupported'
  try {
    const url = storeAppLink(channel, (await app.getInfo()).id)
    if (!url) return 'unsupported'
    return (await launcher.openUrl({ url })).completed ? 'opened' : 'failed'
  } catch {
    return 'failed'
  }
}
