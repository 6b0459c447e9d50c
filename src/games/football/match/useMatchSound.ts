import { useEffect, useRef } from 'react'
import { playChant } from '#/core/sound/crowd'
import { preloadSoundGroups } from '#/core/sound/samples'
import { playSfx } from '#/core/sound/sfx'
import { useCrowd } from '../useCrowd'

/** The sounds around a match: the crowd while it runs, the kick-off whistle, and occasional chants for players. */
export function useMatchSound(runs: boolean, plays: boolean, version: number): void {
  useEffect(() => preloadSoundGroups(['football', 'football-bed']), [])
  useCrowd(runs)

  const begun = useRef(false)
  useEffect(() => {
    if (!runs || begun.current) return
    begun.current = true
    if (version === 0) playSfx('whistle-kickoff')
  }, [runs, version])

  useEffect(() => {
    if (!runs || !plays) return
    let timer: ReturnType<typeof setTimeout>
    const scheduleChant = (least: number, spread: number) => {
      timer = setTimeout(
        () => {
          playChant(9 + Math.round(3 * Math.random()))
          scheduleChant(70_000, 40_000)
        },
        least + spread * Math.random(),
      )
    }
    scheduleChant(40_000, 20_000)
    return () => clearTimeout(timer)
  }, [runs, plays])
}
