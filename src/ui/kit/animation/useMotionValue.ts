/*
 * These hooks keep changing values out of React's render cycle: state holds a motion value once,
 * and later changes go through its `set` and its `change` listeners without a render here. The
 * following hooks subscribe to their sources in effects and write new values in frame callbacks.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react'
import { cancelNextFrame, everyFrame, nextFrame } from './frames'
import { type MotionValue, motionValue, trackReads } from './motionValue'
import { advanceSpring, isAtRest, type Pulled, type Spring } from './spring'

export function useMotionValue<Value>(initial: Value): MotionValue<Value> {
  const [value] = useState(() => motionValue(initial))
  return value
}

export function useMotionValueEvent<Value>(value: MotionValue<Value>, event: 'change', listener: (now: Value) => void): void {
  const onEvent = useEffectEvent(listener)
  useEffect(() => value.on(event, (now) => onEvent(now)), [value, event])
}

/** Follows the motion values that `compute` reads, and updates once per frame. */
export function useTransform<Value>(compute: () => Value): MotionValue<Value> {
  const [value] = useState(() => motionValue(compute()))
  // `compute` may read other values after each render.
  useLayoutEffect(() => {
    const stops = new Map<MotionValue<unknown>, () => void>()
    const scheduleUpdate = () => nextFrame('follow', updateValue)
    function updateValue(): void {
      const { result, read } = trackReads(compute)
      // Sources that are first read in a later run, such as in another branch of `compute`, are
      // subscribed here.
      for (const source of read) if (!stops.has(source)) stops.set(source, source.on('change', scheduleUpdate))
      value.set(result)
    }
    updateValue()
    return () => {
      // A waiting update could otherwise run after the cleanup and subscribe to a source that
      // nothing stops.
      cancelNextFrame(updateValue)
      for (const stop of stops.values()) stop()
    }
  })
  return value
}

/** Follows another value as if a spring pulled it. */
export function useSpring(source: MotionValue<number>, { stiffness, damping, mass }: Spring): MotionValue<number> {
  const value = useMotionValue(source.get())
  useEffect(() => {
    let now: Pulled = { at: value.get(), speed: 0 }
    let last: number | undefined
    // After a rest, `last` is undefined and the frame counts as 16 ms. Later, a gap of 40 ms gives
    // 40 steps, and one of 500 ms only 64.
    function advanceFrame(time: number): boolean {
      const to = source.get()
      // Makes up for a late frame, but not for a long pause.
      now = advanceSpring(now, to, { stiffness, damping, mass }, Math.min(64, Math.round(time - (last ?? time - 16))))
      last = time
      const rests = isAtRest(now, to)
      if (rests) now = { at: to, speed: 0 }
      value.set(now.at)
      // Otherwise the time spent at rest would count as one long frame at the next start.
      if (rests) last = undefined
      return !rests
    }
    let halt = () => {}
    const end = source.on('change', () => {
      halt = everyFrame(advanceFrame)
    })
    return () => {
      end()
      halt()
    }
  }, [source, value, stiffness, damping, mass])
  return value
}
