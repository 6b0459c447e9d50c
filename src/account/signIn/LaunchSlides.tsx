/*
 * Shows one entry of LAUNCH_SLIDES at a time, chosen by the index in the shared store. The timer
 * here advances it with `set`, while taps and swipes go through pickSlide to `choose`, which also
 * raises `pick`. After the user's first selection the timer stays off until the component mounts
 * again.
 */
import { type TouchEvent, useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { usePerfMode } from '#/core/device/perfMode'
import { useT } from '#/core/i18n/hooks'
import { AnimatePresence } from '#/ui/kit/animation/AnimatePresence'
import { motion } from '#/ui/kit/animation/motion'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { LAUNCH_SLIDES, SLIDE_INTERVAL_MS, SLIDE_SWIPE_PX, useLaunchSlideStore } from './launchSlideStore'
import { SlideMark } from './SlideMark'

const CHANGE = { duration: 0.32, ease: [0.16, 1, 0.3, 1] } as const

/** Three short captions about Kivora. The animation above advances them while it plays. */
export function LaunchSlides() {
  const t = useT()
  const lite = usePerfMode() === 'lite'
  const { index, driven, set, choose } = useLaunchSlideStore()
  const [picked, setPicked] = useState(false)
  // Kept in a ref because the start of a touch changes nothing on screen and needs no render.
  const start = useRef({ x: 0, y: 0 })
  const slide = LAUNCH_SLIDES[index]!

  // A new timeout starts whenever the index changes, so a slide gets its full interval whoever
  // selected it. The last argument is passed to `set`: from index 2 of three slides, (2 + 1) % 3
  // gives 0.
  useEffect(() => {
    if (picked || driven || lite) return
    const timer = setTimeout(set, SLIDE_INTERVAL_MS, (index + 1) % LAUNCH_SLIDES.length)
    return () => clearTimeout(timer)
  }, [index, picked, driven, lite, set])

  // Adding the length first keeps the result in range: a swipe back from the first slide gives (-1
  // + 3) % 3 = 2, where -1 % 3 alone would stay -1 and find no slide.
  function pickSlide(to: number): void {
    setPicked(true)
    choose((to + LAUNCH_SLIDES.length) % LAUNCH_SLIDES.length)
    haptic('select')
  }

  // The lifted finger is found in changedTouches, as it is no longer in `touches`. Moving by -60
  // across and 20 along selects the next slide; 50 across and 70 along counts as scrolling and is
  // ignored.
  function handleSwipe({ changedTouches }: TouchEvent): void {
    const across = changedTouches[0]!.clientX - start.current.x
    const along = changedTouches[0]!.clientY - start.current.y
    if (Math.abs(across) < SLIDE_SWIPE_PX || Math.abs(across) < Math.abs(along)) return
    pickSlide(index + (across < 0 ? 1 : -1))
  }

  return (
    <section
      className="flex touch-pan-y flex-col items-center gap-2.5 text-center"
      onTouchStart={({ touches }) => {
        start.current = { x: touches[0]!.clientX, y: touches[0]!.clientY }
      }}
      onTouchEnd={handleSwipe}
    >
      <div className="grid min-h-14 w-full place-items-center">
        <AnimatePresence mode="wait" initial={false}>
          <motion.div
            key={slide.key}
            initial={{ opacity: 0, y: 8 }}
            animate={{ opacity: 1, y: 0 }}
            exit={{ opacity: 0, y: -6 }}
            transition={CHANGE}
          >
            <h2 className="h1 text-balance">
              {t(slide.head)} <SlideMark of={slide.key} className={cn('kv-mark inline', slide.mark)} />
            </h2>
            <p className="small text-ink-muted">{t(slide.line)}</p>
          </motion.div>
        </AnimatePresence>
      </div>
      <div className="flex items-center gap-1.5">
        {LAUNCH_SLIDES.map(({ key, head }, place) => (
          <PlainButton
            key={key}
            aria-label={t(head)}
            aria-current={place === index || undefined}
            className={cn(
              'hit h-1.5 rounded-full transition-all duration-300 ease-kv',
              place === index ? 'w-5 bg-brand' : 'w-1.5 bg-line-strong',
            )}
            onClick={() => pickSlide(place)}
          />
        ))}
      </div>
    </section>
  )
}
