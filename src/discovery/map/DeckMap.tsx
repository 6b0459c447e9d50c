import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { getPerfProfile } from '#/core/device/perfMode'
import { haversineKm, type LngLat } from '#/lib/geo'
import { whenIdle } from '#/lib/whenIdle'
import { animate } from '#/ui/kit/animation/animate'
import { motion } from '#/ui/kit/animation/motion'
import type { MotionValue } from '#/ui/kit/animation/motionValue'
import { useMotionValue, useMotionValueEvent, useTransform } from '#/ui/kit/animation/useMotionValue'
import { useShellCovered } from '#/ui/navigation/navigation'
import { DECK_ZOOM, type DeckTarget, deckInsets, deckTarget, directionTo, jumpTo, travelTo } from './deckCamera'
import { deferRepaints } from './deferRepaints'
import { MapBackdrop } from './MapBackdrop'
import { prefetchTiles } from './prefetchTiles'
import { runWhenFree } from './runWhenFree'
import { MapContext, useMap } from './useMap'
import './map.css'

const EASE = [0.22, 1, 0.36, 1] as const
/** Below this distance, the map only slides. */
const NEARBY_KM = 2
/** The final part of the camera's way. `px` is limited by how far the map extends beyond its box. */
const ARRIVAL = { from: 1.12, px: 40, seconds: 0.75 }
const LEAN = 0.045

interface DeckMapProps {
  /** The user's position, if it should be visible too. */
  me: LngLat | null
  /** The place of the person on the top card. */
  them: LngLat | null
  /** Shown if there is neither. */
  fallback: LngLat
  /** Places of the next people, whose map tiles are preloaded. */
  upcoming?: readonly LngLat[]
  /** Height that the cards cover from below, in px. */
  deckInset: MotionValue<number>
  /** Jumps to the next person with a short arrival animation, instead of travelling there. */
  cinematic?: boolean
  /** How far the map is pulled: 0 at rest. */
  lean?: MotionValue<number>
  /** While it returns true, an animation needs every frame, and the map doesn't draw. */
  isAnimating?: () => boolean
  /** The visible fraction of the box, from above. The map ends there, so it draws less and requests fewer tiles. */
  seen?: number
  /** Pins, circles and markers on the map. */
  children?: ReactNode
}

/** The map behind the cards, which follows the person on top. */
export function DeckMap(props: DeckMapProps) {
  const { me, them, fallback, upcoming, deckInset, cinematic = false, lean, isAnimating, seen = 1, children } = props
  const { host, map, ready } = useMap({ center: fallback, zoom: DECK_ZOOM, background: true, releaseWhenCovered: true })
  const covered = useShellCovered()
  const still = usePrefersReducedMotion()
  const { overscan } = getPerfProfile()
  const arrival = useMotionValue(1)
  const rest = useMotionValue(0)
  const leaning = lean ?? rest
  const scale = useTransform(() => Math.min(arrival.get() * (1 + (still ? 0 : leaning.get() * LEAN)), 1 + 2 * overscan))
  /** The direction from which the map arrives. */
  const way = useMotionValue({ x: 0, y: 0 })
  const arrivalOffset = () => ((arrival.get() - 1) / (ARRIVAL.from - 1)) * ARRIVAL.px
  const x = useTransform(() => arrivalOffset() * way.get().x)
  const y = useTransform(() => arrivalOffset() * way.get().y)
  const last = useRef<{ map: typeof map; at: LngLat } | null>(null)

  const target: DeckTarget = deckTarget(me, them, fallback)
  const below = seen < 1 ? seen - 1 : overscan
  const currentInsets = () => deckInsets(host.current!, { overscan, below }, deckInset.get())

  const moveToTarget = useEffectEvent(() => {
    if (!map) return
    // A new map has no previous place.
    const before = last.current?.map === map ? last.current.at : null
    last.current = { map, at: target.at }
    const moved = before && (before[0] !== target.at[0] || before[1] !== target.at[1])
    const { cameraDuration, cameraDurationShort } = getPerfProfile()
    if (!moved) return jumpTo(map, target, currentInsets())
    if (cinematic) {
      jumpTo(map, target, currentInsets())
      way.set(directionTo(before, target.at))
      if (!still) animate(arrival, [ARRIVAL.from, 1], { duration: ARRIVAL.seconds, ease: EASE })
    } else if (haversineKm(before, target.at) < NEARBY_KM)
      map.easeTo({ center: [...target.at], padding: currentInsets(), duration: still ? 0 : cameraDurationShort, essential: true })
    else travelTo(map, target, currentInsets(), still ? 0 : cameraDuration)
  })
  const isBusy = useEffectEvent(() => isAnimating?.() ?? false)
  const places = [me, them, fallback].join(' ')
  // biome-ignore lint/correctness/useExhaustiveDependencies: `places` compares the positions by value
  useEffect(() => {
    if (!ready) return
    // A new map starts at its target without animation.
    if (last.current?.map !== map) return moveToTarget()
    // Waits until the page is idle, because other updates for this person come first, and quick swipes leave no time for the map.
    let cancel = () => {}
    const followWhenIdle = () => {
      cancel = whenIdle(() => {
        // A busy map doesn't draw, so the pins would move without it, and its arrival would be invisible.
        if (isBusy()) cancel = runWhenFree(isBusy, followWhenIdle)
        else moveToTarget()
      })
    }
    followWhenIdle()
    return () => cancel()
  }, [ready, places, cinematic, still])
  useMotionValueEvent(deckInset, 'change', () => {
    if (map && ready) jumpTo(map, target, currentInsets())
  })

  const yields = !!isAnimating
  useEffect(() => (map && yields ? deferRepaints(map, () => isBusy()) : undefined), [map, yields])

  const ahead = upcoming?.join(' ')
  const prefetchUpcoming = useEffectEvent(() => prefetchTiles(upcoming ?? []))
  const shows = ready && !covered
  // biome-ignore lint/correctness/useExhaustiveDependencies: `ahead` compares the positions by value
  useEffect(() => (shows ? prefetchUpcoming() : undefined), [shows, ahead])

  return (
    <div className="city-ground absolute inset-0 overflow-hidden">
      <motion.div className="absolute isolate" style={{ inset: `${-overscan * 100}%`, bottom: `${-below * 100}%`, x, y, scale }}>
        <div ref={host} className="size-full" />
        {map && <MapContext value={map}>{children}</MapContext>}
      </motion.div>
      <MapBackdrop ready={ready} />
    </div>
  )
}
