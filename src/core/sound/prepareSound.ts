import { createMixer, isSoundOn, keepSpareMixer } from './engine'

let prepared = false

/**
 * Creates the audio graph in an idle moment before the first touch. On a weak phone this takes several frames, which the first swipe would
 * otherwise lose.
 */
export function prepareSound(): void {
  if (prepared || !isSoundOn('ui') || navigator.userActivation?.hasBeenActive) return
  prepared = true
  try {
    const mixer = createMixer()
    if (!mixer) return
    void mixer.ctx.suspend().catch(() => {})
    // The first use of a waveform takes several frames too.
    for (const type of ['sine', 'triangle'] as const) new OscillatorNode(mixer.ctx, { type })
    keepSpareMixer(mixer)
  } catch {
    // the first touch tries again
  }
}
