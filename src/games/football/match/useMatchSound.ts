import { useEffect, useRef } from 'react'
import { playChant, setTerraceStyle, startCrowdBed, stopCrowdBed } from '#/ui/sound/crowd'
import { setCrowdEnabled, unlockAudio } from '#/ui/sound/engine'
import { preloadSoundGroups } from '#/ui/sound/samples'
import { playSfx } from '#/ui/sound/sfx'
import { useFootballStore } from '../footballStore'
import { normalizeCrowd } from '../kit'

/** The sounds around a match: the crowd while it runs, the kick-off whistle, and occasional chants for players. */
export function useMatchSound(runs: boolean, plays: boolean, version: number): void {
  const crowd = useFootballStore((state) => state.crowd)
  const terrace = useFootballStore(({ kit }) => normalizeCrowd(kit.crowd))

  useEffect(() => {
    unlockAudio()
    preloadSoundGroups(['football', 'football-bed'])
  }, [])
  useEffect(() => setCrowdEnabled(crowd), [crowd])
  useEffect(() => setTerraceStyle(terrace), [terrace])
  useEffect(() => {
    if (!runs) return
    startCrowdBed()
    return () => stopCrowdBed()
  }, [runs])

  const begun = useRef(false)
  useEffect(() => {
    if (!runs || begun.current) return
    begun.current = true
    if (version === 0) playSfx('whistle-kickoff')
  }, [runs, version])

  useEffect(() => {
    if (!runs || !plays) return
    let timer: ReturnType<typeof setTimeout>
    const singIn = (least: number, spread: number) => {
      timer = setTimeout(
        () => {
          playChant(9 + Math.round(3 * Math.random()))
          singIn(70_000, 40_000)
        },
        least + spread * Math.random(),
      )
    }
    singIn(40_000, 20_000)
    return () => clearTimeout(timer)
  }, [runs, plays])
}
