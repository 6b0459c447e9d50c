import { useEffect } from 'react'
import { setTerraceStyle, startCrowdBed, stopCrowdBed } from '#/core/sound/crowd'
import { setCrowdEnabled, unlockAudio } from '#/core/sound/engine'
import { useGameSound } from '../platform/useGameSound'
import { useFootballStore } from './footballStore'
import { normalizeCrowd } from './kit'

/** The user's crowd, which is heard while `runs`. It returns when the user switches it or the sound on again. */
export function useCrowd(runs: boolean): void {
  const crowd = useFootballStore((settings) => settings.crowd)
  const terrace = useFootballStore(({ kit }) => normalizeCrowd(kit.crowd))
  const [isHeard] = useGameSound()
  const isOn = isHeard && crowd
  useEffect(() => unlockAudio(), [])
  useEffect(() => setCrowdEnabled(crowd), [crowd])
  useEffect(() => setTerraceStyle(terrace), [terrace])
  useEffect(() => {
    if (!runs || !isOn) return
    startCrowdBed()
    return () => stopCrowdBed()
  }, [runs, isOn])
}
