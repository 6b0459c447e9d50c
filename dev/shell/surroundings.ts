// Environments for tests in Node that load the app's modules. Import those afterwards: `await import('./share')`.
import { vi } from 'vitest'
import { installShell, type Shell } from './installShell.ts'
import { phonePlugins } from './plugins.ts'

/** In the native shell, on a phone with the given changes. */
export function startOnPhone(changes?: Parameters<typeof phonePlugins>[0], navigator = {}): Shell {
  vi.resetModules()
  vi.stubGlobal('navigator', navigator)
  return installShell(phonePlugins(changes))
}

export function startInBrowser(navigator = {}): void {
  vi.resetModules()
  vi.stubGlobal('navigator', navigator)
  vi.stubGlobal('Capacitor', undefined)
}
