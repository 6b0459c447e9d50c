import { create } from 'zustand'
import { buildSettings } from '#/lib/buildSettings'
import { SECOND } from '#/lib/time'

/** Without a word from the server for so long, while somebody waits for one, the line counts as gone. */
const LONGEST_SILENCE_MS = 8 * SECOND
/** One call alone may fail; the next one soon tells. */
const DOUBT_MS = 2 * SECOND
const PROBE_EVERY_MS = 10 * SECOND

const hasNetwork = () => typeof navigator !== 'object' || navigator.onLine !== false

/**
 * Whether the server can't be reached. The phone itself only knows whether it has a network, and a network may lead nowhere: so the calls
 * tell, and take it back with the next answer.
 */
export const useLine = create(() => ({ isCut: !hasNetwork() }))
export const useOnline = (): boolean => !useLine(({ isCut }) => isCut)

const listeners = new Set<() => void>()
/** Hears when the server answers again after a while without a line. Gives what ends it. */
export function onLineBack(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

let heardAt = Number.NEGATIVE_INFINITY

/** The server has said something, whatever it was. */
export function noteHeard(): void {
  heardAt = performance.now()
  if (!useLine.getState().isCut) return
  useLine.setState({ isCut: false })
  for (const listener of [...listeners]) listener()
}

function doubtAfter(ms: number): ReturnType<typeof setTimeout> {
  const since = performance.now()
  return setTimeout(() => {
    if (heardAt <= since) useLine.setState({ isCut: true })
  }, ms)
}

/** Follows a call over the line. */
export function followCall() {
  let silence = doubtAfter(LONGEST_SILENCE_MS)
  return {
    /** A part of it got through. */
    goesOn: () => {
      clearTimeout(silence)
      silence = doubtAfter(LONGEST_SILENCE_MS)
    },
    /** `dropped`: whoever asked has given up, which says nothing of the line. */
    end: (how: 'answered' | 'failed' | 'dropped') => {
      clearTimeout(silence)
      if (how === 'answered') noteHeard()
      else if (how === 'failed') doubtAfter(DOUBT_MS)
    },
  }
}

/** Where nobody asks for anything, nobody would notice that the line is back. Any answer will do. */
async function probe(): Promise<void> {
  if (!useLine.getState().isCut) return
  if (hasNetwork() && !document.hidden)
    await fetch(buildSettings.apiRoot, { method: 'HEAD', mode: 'no-cors', cache: 'no-store', signal: AbortSignal.timeout(PROBE_EVERY_MS) })
      .then(noteHeard)
      .catch(() => {})
  setTimeout(probe, PROBE_EVERY_MS)
}

if (typeof document === 'object' && typeof addEventListener === 'function') {
  useLine.subscribe(({ isCut }, before) => {
    if (isCut && !before.isCut) setTimeout(probe, PROBE_EVERY_MS)
  })
  addEventListener('offline', () => useLine.setState({ isCut: true }))
  // Whether it leads anywhere, the next call tells.
  addEventListener('online', () => useLine.setState({ isCut: false }))
}
