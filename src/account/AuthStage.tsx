import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { useT } from '#/core/i18n/hooks'
import { afterFirstContent } from '#/lib/firstContent'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Lottie, type LottieAnimation } from '#/ui/kit/pictures/Lottie'
import { useLaunchSlideStore } from './signIn/launchSlideStore'
import { STAGE_LENGTH_S, STAGE_SLIDE_TIMES, STAGE_STILL_AT, stageSlideAt } from './signIn/stageTimes'
import './signIn/stage.css'
import './signIn/wayInTexts'

const SCENE = '/lottie/first-hello.json'
const COLORS = Object.fromEntries(['white', 'brand', 'shadow', 'peach', 'mint', 'lavender'].map((name) => [name, `--kv-stage-${name}`]))

/** The animation above the sign-in sheet. It plays once, advances the sheet's captions, and jumps to the one that the user selects. */
export function AuthStage() {
  const t = useT()
  const still = usePrefersReducedMotion()
  const data = useScene()
  const scene = useRef<HTMLButtonElement>(null)
  const [animation, setAnimation] = useState<LottieAnimation | null>(null)
  const [beat, setBeat] = useState(0)
  const pick = useLaunchSlideStore((slides) => slides.pick)

  useEffect(() => {
    if (animation && !still) return driveSlides(animation)
  }, [animation, still])

  /** A soft cut to another part: the sky stays, and the figures fade in again. */
  const flashScene = () => scene.current?.firstElementChild?.animate({ opacity: [0.2, 1] }, 320)

  const jumpToSlide = useEffectEvent(() => {
    if (!animation || still) return
    const start = STAGE_SLIDE_TIMES[useLaunchSlideStore.getState().index]!
    flashScene()
    animation.goToAndPlay(Math.round((start / STAGE_LENGTH_S) * animation.totalFrames), true)
  })
  useEffect(() => {
    if (pick) jumpToSlide()
  }, [pick])

  function restartScene() {
    if (still) return
    haptic('light')
    flashScene()
    setBeat(beat + 1)
  }

  return (
    <div className="auth-stage absolute inset-0">
      {/* Centred like the sheet, and extended under its round corners. */}
      <div className="auth-sky fixed inset-x-0 top-0 mx-auto h-[calc(100dvh-var(--kv-auth-sheet,62dvh)+var(--kv-radius-sheet))] max-w-115 pt-[var(--kv-safe-top)]">
        <PlainButton ref={scene} className="auth-scene block size-full overflow-hidden" onClick={restartScene}>
          {data && (
            <Lottie
              data={data}
              colors={COLORS}
              loop={false}
              cover
              beat={beat}
              stillAt={STAGE_STILL_AT}
              label={t('auth.map.label')}
              className="size-full"
              onReady={setAnimation}
              onComplete={() => animation?.goToAndStop(Math.round(animation.totalFrames * STAGE_STILL_AT), true)}
            />
          )}
        </PlainButton>
      </div>
    </div>
  )
}

/** Without the file, only the sky shows. */
function useScene(): object | null {
  const [scene, setScene] = useState<object | null>(null)
  useEffect(() => {
    let isUnmounted = false
    // The sheet below loads first.
    const cancel = afterFirstContent(() =>
      fetch(SCENE)
        .then((reply) => reply.json())
        .then((data) => isUnmounted || setScene(data))
        .catch(() => {}),
    )
    return () => {
      isUnmounted = true
      cancel()
    }
  }, [])
  return scene
}

/** Lets the animation select the caption. Returns a function that ends this. */
function driveSlides(animation: LottieAnimation): () => void {
  const { set, setDriven } = useLaunchSlideStore.getState()
  let driving = true
  let shown: number | undefined
  const followSlide = () => {
    const slide = stageSlideAt((animation.currentFrame / animation.totalFrames) * STAGE_LENGTH_S)
    if (!driving || slide === shown) return
    shown = slide
    set(slide)
  }
  setDriven(true)
  followSlide()
  // The listener is never removed, because a destroyed animation throws when asked to remove one.
  animation.addEventListener('enterFrame', followSlide)
  return () => {
    driving = false
    setDriven(false)
  }
}
