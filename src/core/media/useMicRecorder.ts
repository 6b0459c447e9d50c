import { useEffect, useLayoutEffect, useState } from 'react'
import { createMicRecorder, type MicPhase, type MicRecorderOptions } from './micRecorder'

function recorderWith(options: MicRecorderOptions, onPhase: (phase: MicPhase) => void) {
  let latest = options
  const setOptions = (next: MicRecorderOptions) => {
    latest = next
  }
  return { ...createMicRecorder(() => latest, onPhase), setOptions }
}

/** A microphone recorder for a screen. Leaving the screen discards a running recording. */
export function useMicRecorder(options: MicRecorderOptions) {
  const [phase, setPhase] = useState<MicPhase>('idle')
  const [{ setOptions, ...recorder }] = useState(() => recorderWith(options, setPhase))
  useLayoutEffect(() => setOptions(options))
  useEffect(() => recorder.cancel, [recorder.cancel])
  return { phase, ...recorder }
}
