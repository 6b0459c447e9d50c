import { create } from 'zustand'
import { APP_BUILD, APP_BUNDLE, APP_VERSION } from '#/core/build/appVersion'
import { nativePlugin } from '#/core/device/nativeShell'
import { loadOnce } from '#/lib/loadOnce'
import { bundleUpdater, downloadedId } from './bundleUpdater'

export const APP_ID = 'app.kivora'

interface AppPlugin {
  getInfo: () => Promise<{ id?: string; version?: string; build?: string | number }>
}

export interface RunningApp {
  version: string
  build: number
  bundle: string
  /** A development build, which uses no downloaded bundles. */
  dev: boolean
}

/** The running versions, as the shell reports them. Until then, or without a shell, those of this build. */
export const useRunningApp = create<RunningApp>(() => ({ version: APP_VERSION, build: APP_BUILD, bundle: APP_BUNDLE, dev: false }))

export const currentAppVersion = (): string => useRunningApp.getState().version
export const currentBundleId = (): string => useRunningApp.getState().bundle

/** For pages that show the running version. */
export function useAppVersion() {
  const { version, build } = useRunningApp()
  return { version, build, bundle: APP_BUNDLE }
}

async function readShellVersions(): Promise<void> {
  const app = nativePlugin<AppPlugin>('App')
  const updater = bundleUpdater()
  if (!app || !updater) return
  const [info, { bundle }] = await Promise.all([app.getInfo(), updater.current()])
  const build = Number(info.build)
  useRunningApp.setState({
    version: info.version || APP_VERSION,
    build: Number.isFinite(build) && build > 0 ? build : APP_BUILD,
    bundle: downloadedId(bundle) ?? APP_BUNDLE,
    dev: !!info.id && info.id !== APP_ID,
  })
}

const read = loadOnce(readShellVersions)

/** Reads the versions from the shell, once per run. Never fails. */
export const readAppInfo = (): Promise<void> => read().catch(() => {})
