import { type CSSProperties, type RefObject, useEffect, useEffectEvent } from 'react'
import { requestAudioFocus } from '#/core/media/audioFocus'
import { whileForeground } from '#/lib/whileForeground'
import type { FrameCrop, FrameTrim, Post } from './post'

/** Width divided by height of the frame for photos, and for posts with several frames. */
export const POST_FRAME_RATIO = 4 / 5

/** A single video fills the screen. Every other post has a frame. */
export const isSingleVideoPost = ({ kind, media }: Pick<Post, 'kind' | 'media'>): boolean => kind === 'video' && (media?.length ?? 0) <= 1

/** Shows the part of a picture that its author has chosen. */
export function cropStyle(crop: FrameCrop | null | undefined): CSSProperties | undefined {
  if (!crop) return undefined
  const { zoom, x, y, left = 0.5, top = 0.5 } = crop
  if (zoom === 1 && !x && !y && left === 0.5 && top === 0.5) return undefined
  return { transform: `scale(${zoom}) translate(${x * 50}%, ${y * 50}%)`, objectPosition: `${left * 100}% ${top * 100}%` }
}

export function playFrom(video: HTMLVideoElement, at: number): void {
  video.currentTime = at
}

/** Plays a video while `playing`. It pauses in the background, and continues on return. */
export function usePlaying(video: RefObject<HTMLVideoElement | null>, playing: boolean): void {
  useEffect(() => {
    const element = video.current
    if (!element || !playing) return
    return whileForeground(() => {
      element.play().catch(() => {})
      return () => element.pause()
    })
  }, [video, playing])
}

export function setMuted(video: HTMLVideoElement, muted: boolean): void {
  video.muted = muted
}

/** Plays a video with or without its sound. `onInterrupted` is called when other sound starts. */
export function useVideoSound(video: RefObject<HTMLVideoElement | null>, isHeard: boolean, onInterrupted: () => void): void {
  const interrupt = useEffectEvent(onInterrupted)
  useEffect(() => {
    if (video.current) setMuted(video.current, !isHeard)
    if (!isHeard) return
    let isOver = false
    requestAudioFocus(() => isOver || interrupt())
    return () => {
      isOver = true
    }
  }, [video, isHeard])
}

const CLOSE_S = 0.05

/** Keeps a video within the part that its author has chosen. A new `source` means a new video element. */
export function useTrimLoop(video: RefObject<HTMLVideoElement | null>, trim: FrameTrim | null | undefined, source?: string): void {
  const { start, end } = trim ?? {}
  // biome-ignore lint/correctness/useExhaustiveDependencies: each source has an element of its own
  useEffect(() => {
    const element = video.current
    if (!element || start === undefined || end === undefined) return
    const restartOutsideTrim = () => {
      if (element.currentTime < start - CLOSE_S || element.currentTime > end) playFrom(element, start)
    }
    restartOutsideTrim()
    element.addEventListener('timeupdate', restartOutsideTrim)
    return () => element.removeEventListener('timeupdate', restartOutsideTrim)
  }, [video, start, end, source])
}
