import wasm from '@rive-app/canvas/rive.wasm?url'
import { loadOnce } from '#/lib/loadOnce'

/**
 * Loads the player on first use. Its WebAssembly module is part of the app, because by default the player would load it from another
 * server.
 */
export async function loadRive() {
  const rive = await import('@rive-app/canvas')
  rive.RuntimeLoader.setWasmUrl(wasm)
  rive.RuntimeLoader.setWasmFallbackUrl(null)
  // Our files use inputs and events, which the player calls deprecated.
  rive.Rive.suppressDeprecationWarnings = ['state-machine-inputs', 'rive-events']
  return rive
}

export const riveFile = loadOnce(async (src: string): Promise<ArrayBuffer> => {
  const reply = await fetch(src)
  if (!reply.ok) throw new Error(`${src}: ${reply.status}`)
  return reply.arrayBuffer()
})

/** Loads a file and the player before they are shown. */
export function preloadRive(src: string): void {
  riveFile(src).catch(() => {})
  loadRive()
    .then(({ RuntimeLoader }) => RuntimeLoader.awaitInstance())
    .catch(() => {})
}
