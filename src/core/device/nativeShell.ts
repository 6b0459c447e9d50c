/** What the native shell puts into the page before any of the app's scripts run. */
interface ShellRuntime {
  isNativePlatform?: () => boolean
  Plugins?: Record<string, unknown>
}

const runtime = (globalThis as { Capacitor?: ShellRuntime }).Capacitor

/** Whether the app runs inside the native shell. Fixed for the run. */
export const isNative = runtime?.isNativePlatform?.() === true

/** The shell's plugin registry; null in a browser. The development server offers a browser the one for pushes. */
export const nativePlugins = (): Record<string, unknown> | null => runtime?.Plugins ?? null

/** One of the shell's plugins, as its caller describes it; null where it is missing. */
export const nativePlugin = <T extends object>(name: string): T | null => (nativePlugins()?.[name] as T | undefined) ?? null
