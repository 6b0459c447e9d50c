import wasm from '@rive-app/canvas/rive.wasm?url'

/** The player's engine, on first need. Its module comes with the app: left alone it would fetch one from elsewhere. */
export async function loadRive() {
  const rive = await import('@rive-app/canvas')
  rive.RuntimeLoader.setWasmUrl(wasm)
  rive.RuntimeLoader.setWasmFallbackUrl(null)
  // Our files are driven by inputs and tell by events.
  rive.Rive.suppressDeprecationWarnings = ['state-machine-inputs', 'rive-events']
  return rive
}

const files = new Map<string, Promise<ArrayBuffer>>()

async function fetchFile(src: string): Promise<ArrayBuffer> {
  const reply = await fetch(src)
  if (!reply.ok) throw new Error(`${src}: ${reply.status}`)
  return reply.arrayBuffer()
}

/** Each file is fetched once a run, whoever plays it. A failed fetch is forgotten. */
export function riveFile(src: string): Promise<ArrayBuffer> {
  let file = files.get(src)
  if (!file) {
    file = fetchFile(src)
    files.set(src, file)
    file.catch(() => files.delete(src))
  }
  return file
}

/** Has a file and the engine ready before they are shown. */
export function preloadRive(src: string): void {
  riveFile(src).catch(() => {})
  loadRive()
    .then(({ RuntimeLoader }) => RuntimeLoader.awaitInstance())
    .catch(() => {})
}
