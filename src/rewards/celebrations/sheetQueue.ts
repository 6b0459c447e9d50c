import { useEffect } from 'react'
import { create } from 'zustand'
import { onPageHeld } from '#/core/device/scrollLock'
import { elapsedSince, serverNow } from '#/core/net/serverClock'

/** The sheets that celebrate something by themselves. Of several that wait, the first of this list comes first. */
export const SHEET_KINDS = ['win', 'gift', 'reward', 'daily', 'badges'] as const
export type SheetKind = (typeof SHEET_KINDS)[number]

/** They come whenever there is something to show. The others come once a visit, and not all of them. */
const ALWAYS_SHEETS: readonly SheetKind[] = ['win', 'gift', 'reward']
const SHEETS_PER_VISIT = 2
const SHEET_REST_MS = 600
/** Away for so long, the person begins a new visit. */
const VISIT_GAP_MS = 600_000

interface SheetQueue {
  wants: readonly SheetKind[]
  up: readonly SheetKind[]
  /** Overlays that no celebration may interrupt. */
  locks: number
  /** The person is busy with another sheet. */
  busy: boolean
  /** A moment of quiet after a sheet has closed. */
  resting: boolean
  /** What this visit has seen already. */
  spent: readonly SheetKind[]
}

export const useSheetQueue = create<SheetQueue>()(() => ({ wants: [], up: [], locks: 0, busy: false, resting: false, spent: [] }))

const { getState: queue, setState: set } = useSheetQueue
const without = (kinds: readonly SheetKind[], kind: SheetKind) => kinds.filter((other) => other !== kind)
const withKind = (kinds: readonly SheetKind[], kind: SheetKind) => (kinds.includes(kind) ? kinds : [...kinds, kind])

/** The one that may be on screen now. */
export function currentSheet({ wants, up, locks, busy, resting, spent }: SheetQueue): SheetKind | null {
  if (up[0]) return up[0]
  if (locks > 0 || busy || resting) return null
  const mayCome = (kind: SheetKind) => ALWAYS_SHEETS.includes(kind) || (!spent.includes(kind) && spent.length < SHEETS_PER_VISIT)
  return SHEET_KINDS.find((kind) => wants.includes(kind) && mayCome(kind)) ?? null
}

/** Asks for a turn while there is something to celebrate: true when it has come. Say `useSheetUp` once the sheet is open. */
export function useSheetTurn(kind: SheetKind, wanted: boolean): boolean {
  useEffect(() => {
    if (!wanted) return
    set(({ wants }) => ({ wants: withKind(wants, kind) }))
    return () => set(({ wants }) => ({ wants: without(wants, kind) }))
  }, [kind, wanted])
  return useSheetQueue((now) => currentSheet(now) === kind)
}

let restTimer: ReturnType<typeof setTimeout> | undefined
function rest(): void {
  set({ resting: true })
  clearTimeout(restTimer)
  restTimer = setTimeout(() => set({ resting: false }), SHEET_REST_MS)
}
onPageHeld((busy) => {
  set({ busy })
  if (!busy) rest()
})

/** Tells the others that this sheet is on screen. */
export function useSheetUp(kind: SheetKind, open: boolean): void {
  useEffect(() => {
    if (!open) return
    set(({ up, spent }) => ({ up: withKind(up, kind), spent: ALWAYS_SHEETS.includes(kind) ? spent : withKind(spent, kind) }))
    return () => {
      if (!queue().up.includes(kind)) return
      set(({ up }) => ({ up: without(up, kind) }))
      rest()
    }
  }, [kind, open])
}

/** From here on no celebration begins, until what it gives is called. One that is on screen stays. */
export function holdSheets(): () => void {
  set(({ locks }) => ({ locks: locks + 1 }))
  return () => set(({ locks }) => ({ locks: locks - 1 }))
}

/** The same, while it is active. */
export function useSheetLock(active: boolean): void {
  useEffect(() => (active ? holdSheets() : undefined), [active])
}

let hiddenAt: number | null = null
if (typeof document !== 'undefined')
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) hiddenAt = serverNow()
    else if (hiddenAt !== null && elapsedSince(hiddenAt) >= VISIT_GAP_MS) set({ spent: [] })
  })
