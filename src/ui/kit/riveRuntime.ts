import wasm from '@rive-app/canvas/rive.wasm?url'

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

const files = new Map<string, Promise<ArrayBuffer>>()

async function fetchFile(src: string): Promise<ArrayBuffer> {
  const reply = await fetch(src)
  if (!reply.ok) throw new Error(`${src}: ${reply.status}`)
  return reply.arrayBuffer()
}

/** Each file is loaded once per start, for all players. After a failure, it can be loaded again. */
export function riveFile(src: string): Promise<ArrayBuffer> {
  let file = files.get(src)
  if (!file) {
    file = fetchFile(src)
    files.set(src, file)
    file.catch(() => files.delete(src))
  }
  return file
}

/** Loads a file and the player before they are shown. */
export function preloadRive(src: string): void {
  riveFile(src).catch(() => {})
  loadRive()
    .then(({ RuntimeLoader }) => RuntimeLoader.awaitInstance())
    .catch(() => {})
}
