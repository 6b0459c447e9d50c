/*
 * Loads the pictures and sounds of football behind a progress screen, then reports that it is
 * done. A timer asks both loaders for their progress and ends the wait when everything is ready or
 * the time is up. A flag outside the component remembers this, so the lobby can skip the screen
 * when it is opened again.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { usePercent, useT } from '#/core/i18n/hooks'
import { isAudioRunning, setCrowdEnabled, unlockAudio } from '#/core/sound/engine'
import { preloadSoundGroups, soundPreloadProgress } from '#/core/sound/samples'
import type { SampleGroup } from '#/core/sound/soundSamples'
import { Progress } from '#/ui/kit/screens/Progress'
import { useFootballStore } from '../footballStore'
import { normalizeKit } from '../kit'
import { FOOTBALL_DEFAULTS } from '../kitCatalogue'
import { footballImagesProgress, preloadFootballImages } from '../stage/footballImages'
import './lobby.css'

const LOOK_EVERY_MS = 120
const MAX_MS = 6000
const SOUNDS: SampleGroup[] = ['football', 'football-bed']

/**
 * Kept in the module, not in React state, so it outlives the lobby and is reset when the app loads
 * anew.
 */
let isWarm = false
/** The warm-up runs only once per app start. */
export const needsWarmup = (): boolean => !isWarm

/** Preloads images and sounds before the first match. Missing or slow files don't block it. */
export function FootballWarmup({ onDone }: { onDone: () => void }) {
  const t = useT()
  const format = usePercent()
  const [percent, setPercent] = useState(0)
  const done = useEffectEvent(onDone)

  useEffect(() => {
    // A snapshot is enough: the kit worn at the start decides what is loaded, and a change during
    // the warm-up doesn't alter the list.
    const { kit, crowd } = useFootballStore.getState()
    const { club, disc, ball, stadium } = normalizeKit(kit)
    // The default club is loaded next to the user's own because the versus overlay falls back to
    // it.
    const pictures = [
      { kind: 'club', id: club },
      { kind: 'club', id: FOOTBALL_DEFAULTS.club },
      { kind: 'disc', id: disc },
      { kind: 'ball', id: ball },
      { kind: 'stadium', id: stadium },
    ] as const
    setCrowdEnabled(crowd)
    unlockAudio()
    // Creates the audio context, which is needed to decode sounds.
    isAudioRunning()
    preloadSoundGroups(SOUNDS)
    preloadFootballImages(pictures)

    const startedAt = performance.now()
    const timer = setInterval(() => {
      // Both loaders report counts of ready and total files, which are added before the division,
      // so each file weighs the same. With 3 of 8 ready, 37.5 is rounded to 38 percent. A total of
      // 0 shows 100, which also avoids dividing by zero.
      const parts = [soundPreloadProgress(SOUNDS), footballImagesProgress(pictures)]
      const ready = parts.reduce((sum, part) => sum + part.ready, 0)
      const total = parts.reduce((sum, part) => sum + part.total, 0)
      setPercent(total ? Math.round((ready / total) * 100) : 100)
      // Goes on waiting while files are missing and at most 6000 ms have passed. The limit is
      // tested on each tick, so the end comes at the first tick after it.
      if (ready < total && performance.now() - startedAt <= MAX_MS) return
      clearInterval(timer)
      // Set before the lobby is told. If the screen is left earlier, the flag stays false and the
      // next visit warms up again.
      isWarm = true
      done()
    }, LOOK_EVERY_MS)
    return () => clearInterval(timer)
  }, [])

  return (
    <div data-theme="dark" className="fb-night absolute inset-0 z-40 grid place-content-center justify-items-center gap-5 text-ink">
      <img src="/gifts/football.webp" alt="" width={120} height={120} draggable={false} className="fb-bounce" />
      <div className="grid w-56 justify-items-center gap-3">
        <p role="status" className="h2 text-center">
          {t('football.warmup.title')}
        </p>
        <Progress value={percent} aria-label={t('football.warmup.title')} />
        <span className="small text-ink-muted tabular-nums">{format(percent)}</span>
      </div>
    </div>
  )
}
