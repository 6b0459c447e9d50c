/** The object that the native shell adds to the page before the app's scripts run. */
interface ShellRuntime {
  isNativePlatform?: () => boolean
  Plugins?: Record<string, unknown>
}

const runtime = (globalThis as { Capacitor?: ShellRuntime }).Capacitor

/** Whether the app runs inside the native shell. Constant during a run. */
export const isNative = runtime?.isNativePlatform?.() === true

/** The shell's plugins; null in a browser. The development server provides the one for push messages. */
export const nativePlugins = (): Record<string, unknown> | null => runtime?.Plugins ?? null

/** One plugin with the type that its caller expects; null if it is missing. */
export const nativePlugin = <T extends object>(name: string): T | null => (nativePlugins()?.[name] as T | undefined) ?? null
