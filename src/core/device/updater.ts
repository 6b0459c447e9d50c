import { nativePlugin } from './nativeShell'
import { onPluginEvent, type PluginEvents } from './pluginEvents'

interface UpdaterPlugin extends PluginEvents {
  start: (options: { url: string; version: string }) => Promise<unknown>
  cancel: () => Promise<unknown>
  install: () => Promise<unknown>
  openInstallSettings: () => Promise<unknown>
}

export interface UpdateProgress {
  state: 'idle' | 'downloading' | 'paused' | 'ready' | 'failed' | 'bad-signature'
  /** Percent; negative or missing until the size is known. */
  pct?: number
}

type InstallResult = 'ok' | 'bad-signature' | 'no-permission' | 'failed'

const updater = () => nativePlugin<UpdaterPlugin>('KvUpdater')

/** Whether the shell can download and install app updates. */
export const hasUpdater = (): boolean => updater() !== null

async function startDownload(url: string, version: string): Promise<boolean> {
  try {
    await updater()?.start({ url, version })
    return hasUpdater()
  } catch {
    return false
  }
}

let starting: Promise<boolean> | null = null

/** Tapping again while the download is starting returns the same download. */
export function startUpdateDownload(url: string, version: string): Promise<boolean> {
  starting ??= startDownload(url, version).finally(() => {
    starting = null
  })
  return starting
}

export function cancelUpdateDownload(): void {
  updater()
    ?.cancel()
    .catch(() => {})
}

/** Passes the downloaded package to the system's installer. */
export async function installUpdate(): Promise<InstallResult> {
  try {
    await updater()?.install()
    return hasUpdater() ? 'ok' : 'failed'
  } catch (error) {
    const message = String((error as { message?: unknown } | null)?.message)
    if (message.includes('signature')) return 'bad-signature'
    return message.includes('permitted') ? 'no-permission' : 'failed'
  }
}

/** Opens the system page where the user allows this app to install packages. */
export function openInstallSettings(): void {
  updater()
    ?.openInstallSettings()
    .catch(() => {})
}

export const onUpdateProgress = (listener: (progress: UpdateProgress) => void): (() => void) =>
  onPluginEvent(updater(), 'progress', listener)
