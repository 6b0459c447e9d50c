import { useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { preloadSoundGroups } from '#/core/sound/samples'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useFootballStore } from '../footballStore'
import { contactSound } from '../matchSounds'
import { warmUpPhysics } from '../rules/warmUpPhysics'
import { PitchCanvas, type PitchCanvasHandle } from '../stage/PitchCanvas'
import { fitView } from '../stage/pitchView'
import { useCrowd } from '../useCrowd'
import { CoachOverlay } from './CoachOverlay'
import { canShoot, Practice } from './Practice'
import { PracticeBar } from './PracticeBar'
import { PracticeEnd } from './PracticeEnd'
import { usePitchSize } from './usePitchSize'

/** Teaches the controls: four short drills with a coach, then a minute against the built-in opponent. */
export function FootballPractice() {
  'use no memo' // `Practice` reads the ref only when it needs the stage, but the compiler takes this for a read during render.
  const t = useT()
  const navigate = useNavigate()
  const box = useRef<HTMLDivElement>(null)
  const size = usePitchSize(box)
  const pitch = useRef<PitchCanvasHandle>(null)
  const [practice] = useState(() => new Practice(() => pitch.current))
  const view = useStore(practice.store)
  const { stadium, ball, disc, club } = useFootballStore(({ kit }) => kit)
  const { step, state } = view
  const done = step === 'done'
  useCrowd(!done)

  useEffect(() => preloadSoundGroups(['football']), [])
  useEffect(() => practice.start(), [practice])
  useEffect(warmUpPhysics, [])

  const facing = size && size.w > size.h ? 'wide' : 'a'
  const inset = { top: 60 + (size?.top ?? 0), bottom: 20 + (size?.bottom ?? 0) }
  const leaveToLobby = () => leaveTo(navigate, '/football/lobby')
  return (
    <div ref={box} className="absolute inset-0 overflow-hidden bg-(--kv-fb-night) pt-[var(--kv-safe-top)] pb-[var(--kv-safe-bottom)]">
      <h1 className="sr-only">{t('game.football')}</h1>
      <div className="absolute inset-0">
        {size && (
          <PitchCanvas
            handle={pitch}
            bodies={state.bodies}
            turn={done ? null : state.turn}
            mySide="a"
            canAim={canShoot(view)}
            kit={{ stadium, ball, discA: disc, clubA: club, discB: 'classic', clubB: 'kivora' }}
            view={facing}
            inset={inset}
            onShot={(shot, ix, iy) => void practice.shootDisc(shot, ix, iy)}
            onContact={(i, j, speed, at) => {
              if (contactSound(i, j, speed, at) === 'post') haptic('error')
            }}
            onDrag={(dragging) => dragging && practice.markTried()}
            onAim={(aim) => practice.aimAt(aim)}
          />
        )}
      </div>
      {!done && size && <CoachOverlay practice={practice} place={fitView(size.w, size.h, facing, inset)} size={size} />}
      {!done && (
        <PracticeBar
          view={view}
          onLeave={leaveToLobby}
          onSkip={() => {
            haptic('select')
            practice.skipDrill()
          }}
        />
      )}
      <PracticeEnd open={done} score={state.score} onBack={leaveToLobby} />
    </div>
  )
}
