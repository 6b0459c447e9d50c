import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { createMicRecorder, type MicPhase, type MicRecorderOptions } from './micRecorder'

/** A microphone recorder for the time that a screen shows. Who leaves while it runs has said nothing. */
export function useMicRecorder(options: MicRecorderOptions) {
  const latest = useRef(options)
  const [phase, setPhase] = useState<MicPhase>('idle')
  const [recorder] = useState(() => createMicRecorder(() => latest.current, setPhase))
  useLayoutEffect(() => {
    latest.current = options
  })
  useEffect(() => recorder.cancel, [recorder])
  return { phase, ...recorder }
}
