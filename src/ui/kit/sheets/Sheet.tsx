import { use, useEffect, useEffectEvent, useLayoutEffect, useReducer, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { suspendGestureExclusion } from '#/core/device/gestureExclusion'
import { haptic } from '#/core/device/haptics'
import { InFrontContext } from '#/core/device/inFront'
import { useBodyScrollLock } from '#/core/device/scrollLock'
import { useBackClose } from '#/ui/navigation/backStack'
import { AnimatePresence } from '../animation/AnimatePresence'
import { useMotionValue } from '../animation/useMotionValue'
import { layerHost } from './layerHost'
import { restHeights } from './restHeights'
import '../taps/secondTap'
import { SheetLayer, type SheetLook } from './SheetLayer'
import { animateToRest, followFinger } from './sheetGesture'
import { useFocusTrap } from './trapFocus'
import { useSheetSound } from './useSheetSound'

interface SheetProps extends SheetLook {
  open: boolean
  /** Hides the sheet for the time of another sheet or screen. It returns as it was left. */
  aside?: boolean
  /** Called when the user wants to close the sheet, which stays until `open` is false. */
  onClose: () => unknown
  /** The index in `detents` of the first height. */
  openAt?: number
  /** Whether the back button closes the sheet. */
  claimsBack?: boolean
}

/**
 * A panel that slides in from below, over a dimmed page. React events in it also reach the components around it, so render it next to
 * tappable elements, not inside them. Why not Vaul: it has 88 kB, and had its last release in 2024.
 */
export function Sheet({ openAt = 0, claimsBack = true, ...props }: SheetProps) {
  const { onClose, detents, locked = false, aside = false } = props
  const open = props.open && !aside
  /** While another page covers it, the sheet stays open but can't be dragged. */
  const isInFront = use(InFrontContext)
  const isUp = open && isInFront
  const marker = useRef<HTMLSpanElement>(null)
  const dialog = useRef<HTMLDivElement>(null)
  const handle = useRef<HTMLDivElement>(null)
  const [place, setPlace] = useState<{ host: Element; focused: Element | null } | null>(null)
  const drop = useMotionValue(0)
  const height = useMotionValue(0)
  /** The index of the height at which the sheet rested before the keyboard opened. */
  const restBefore = useRef<number>(null)
  /** How often the user has turned the phone, which changes the heights. */
  const [turns, countTurn] = useReducer((count: number) => count + 1, 0)
  /** An inline array is a new one at each render. */
  const fractions = detents?.join()

  useBackClose(open && !locked && claimsBack, onClose)
  useBodyScrollLock(open)
  useEffect(() => (isUp ? suspendGestureExclusion() : undefined), [isUp])
  useSheetSound(open)

  const prepareSheet = useEffectEvent(() => {
    const rests = restHeights(detents ?? [])
    restBefore.current = null
    drop.jump(0)
    height.jump(rests[openAt] ?? rests[0] ?? 0)
    setPlace((before) => before ?? { host: layerHost(marker.current!), focused: document.activeElement })
  })
  useLayoutEffect(() => {
    if (open) prepareSheet()
  }, [open])

  const close = useEffectEvent(() => {
    haptic('light')
    onClose()
  })
  useFocusTrap(dialog, { isOpen: open && place !== null, onEscape: () => close(), before: place?.focused })

  // biome-ignore lint/correctness/useExhaustiveDependencies: `turns` changes with the heights, for example after the phone was turned
  useEffect(() => {
    if (!isUp || !place) return
    const measureRests = () => restHeights(fractions?.split(',').map(Number) ?? [])
    const rests = measureRests()
    const sheet = { drop, height, rests, close: () => close() }
    const release = locked ? undefined : followFinger(dialog.current!, handle.current!, sheet)
    /** The index of the nearest height. */
    const nearestRest = () => {
      const distances = rests.map((rest) => Math.abs(rest - height.get()))
      return Math.max(0, distances.indexOf(Math.min(...distances)))
    }
    function fitScreen(): void {
      const changed = measureRests()
      if (changed.join() === rests.join()) return
      height.jump(changed[nearestRest()]!)
      countTurn()
    }
    async function makeRoom({ detail }: WindowEventMap['kv:keyboard']) {
      if (!detail.open) {
        const before = restBefore.current
        restBefore.current = null
        const isRaised = before === null || nearestRest() > before
        fitScreen()
        if (!isRaised && rests.length) await animateToRest(sheet, measureRests()[before]!)
        return
      }
      if (restBefore.current === null) restBefore.current = nearestRest()
      if (rests[0]) await animateToRest(sheet, rests[0])
      dialog.current?.querySelector(':focus')?.scrollIntoView({ block: 'nearest' })
    }
    addEventListener('kv:keyboard', makeRoom)
    return () => {
      removeEventListener('kv:keyboard', makeRoom)
      release?.()
    }
  }, [isUp, place, locked, fractions, drop, height, turns])

  return (
    <>
      <span ref={marker} hidden />
      {place &&
        createPortal(
          <AnimatePresence onExitComplete={() => setPlace(null)}>
            {props.open && <SheetLayer {...props} dialog={dialog} handle={handle} drop={drop} height={height} />}
          </AnimatePresence>,
          place.host,
        )}
    </>
  )
}
