import { createMixer, isSoundOn, keepSpareMixer } from './engine'

let prepared = false

/** To make the graph costs a weak phone several frames, which a first stroke over the screen would miss: for an idle moment before it. */
export function prepareSound(): void {
  if (prepared || !isSoundOn('ui') || navigator.userActivation?.hasBeenActive) return
  prepared = true
  try {
    const mixer = createMixer()
    if (!mixer) return
    void mixer.ctx.suspend().catch(() => {})
    // So does the first use of a wave.
    for (const type of ['sine', 'triangle'] as const) new OscillatorNode(mixer.ctx, { type })
    keepSpareMixer(mixer)
  } catch {
    // the first touch tries again
  }
}
