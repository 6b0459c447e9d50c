/*
 * Runs a check for each item, collects the verdicts by item id, and derives from them whether
 * something stands in the way of publishing. An effect starts the checks of items it hasn't seen
 * yet; their results arrive in any order and are merged into the state. A retry forgets the checks
 * without a clear result and lets the same effect start them again.
 */
import { useEffect, useRef, useState } from 'react'
import type { TextKey } from '#/core/i18n/translate'
import { screenPhoto, screenVideo, warmScreening } from '#/safety/screening/screenMedia'
import { screeningTrouble } from '#/safety/screening/skipReason'
import { useModelRetry } from '#/safety/screening/useModelRetry'
import { isStrongClipVerdict, isStrongPhotoVerdict, type ScreeningVerdict } from '#/safety/screening/verdict'
import type { MediaItem } from './mediaItem'

const isStrong = (kind: MediaItem['kind'], verdict: ScreeningVerdict | undefined) =>
  !!verdict && (kind === 'video' ? isStrongClipVerdict(verdict) : isStrongPhotoVerdict(verdict))

/**
 * A video without a `url` is checked by its cover, like a photo.
 */
const screenItem = (
  { kind, cover, url, duration = 0 }: MediaItem,
  options: { signal: AbortSignal; onProgress: (done: number) => unknown },
) => (kind === 'video' && url ? screenVideo(url, 0, duration, options) : screenPhoto(cover, options))

const TROUBLES = { unable: 'moderate.unable', unloaded: 'moderate.unloaded', unchecked: 'moderate.unchecked' } as const

/** By the ids of the items. */
export type Verdicts = Readonly<Record<string, ScreeningVerdict>>

/** Checks every item on this phone, once, while the user is writing. */
export function useScreening(items: readonly MediaItem[]) {
  const [verdicts, setVerdicts] = useState<Verdicts>({})
  /** Progress of checking videos, from 0 to 1. */
  const [progress, setProgress] = useState<Readonly<Record<string, number>>>({})
  /** Why the last check had no result. */
  const [trouble, setTrouble] = useState<ReturnType<typeof screeningTrouble>>('unchecked')
  const [round, setRound] = useState(0)
  // A ref, so that marking an id takes effect at once and doesn't render. An item gets its mark
  // before its check ends, so a change of `items` meanwhile doesn't start a second one.
  const startedIds = useRef(new Set<string>())
  const leaving = useRef<AbortController>(null)

  // Must stay above the effect that starts the checks, which reads `leaving.current`. The cleanup
  // also clears the ids: if React runs the effects again, the aborted checks would otherwise count
  // as started and their items would stay pending.
  useEffect(() => {
    const stop = new AbortController()
    leaving.current = stop
    const begun = startedIds.current
    return () => {
      stop.abort()
      begun.clear()
    }
  }, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: `round` repeats the checks
  useEffect(() => {
    const { signal } = leaving.current!
    for (const item of items) {
      const { id } = item
      if (startedIds.current.has(id)) continue
      startedIds.current.add(id)
      const onProgress = (done: number) => signal.aborted || setProgress((known) => ({ ...known, [id]: done }))
      void screenItem(item, { signal, onProgress }).then((verdict) => {
        if (signal.aborted) return
        setVerdicts((known) => ({ ...known, [id]: verdict }))
        setTrouble(screeningTrouble())
      })
    }
  }, [items, round])

  function retry(): void {
    warmScreening()
    // Only ids without a mark are checked again, so items with a clear verdict keep it. Dropping
    // the unknown verdicts below makes their items pending again.
    for (const id of Object.keys(verdicts)) if (verdicts[id]!.level === 'unknown') startedIds.current.delete(id)
    setVerdicts((known) => Object.fromEntries(Object.entries(known).filter(([, { level }]) => level !== 'unknown')))
    setRound(round + 1)
  }

  // Searched through `items`, so the verdict of a removed item no longer counts.
  const blocked = items.find(({ id, kind }) => isStrong(kind, verdicts[id])) ?? null
  const unchecked = items.find(({ id }) => verdicts[id]?.level === 'unknown') ?? null
  /** A video that can't be decoded. */
  const damaged = items.find(({ id }) => verdicts[id]?.isDamaged) ?? null
  // A blocked item comes before an unchecked one: with a strong photo and an unknown video, the
  // result is 'moderate.block.photo'. Items that are still pending give no error here.
  const error: TextKey | null = blocked
    ? blocked.kind === 'video'
      ? 'moderate.block.video'
      : 'moderate.block.photo'
    : unchecked && (damaged ? 'moderate.damaged' : TROUBLES[trouble])
  const isUnloaded = error === 'moderate.unloaded'
  useModelRetry(isUnloaded, retry)
  return {
    verdicts,
    progress,
    pending: items.some(({ id }) => !verdicts[id]),
    blocked,
    damaged,
    /** Why the items can't be published. */
    error,
    /** Repeats the checks that have failed. Null if that is no use. */
    retry: isUnloaded || error === 'moderate.unchecked' ? retry : null,
  }
}
