import { useEffect, useLayoutEffect, useState } from 'react'
import { STAGE_SHEET_FRACTION, STAGE_SHEET_MAX } from './stageTimes'

const START = STAGE_SHEET_FRACTION * 100
/** A lower body is one that is still coming up. */
const LEAST_BODY_PX = 200

/** True while the soft keyboard is open. */
function useKeyboardOpen(): boolean {
  const [open, setOpen] = useState(false)
  useEffect(() => {
    const follow = ({ detail }: WindowEventMap['kv:keyboard']) => setOpen(detail.open)
    addEventListener('kv:keyboard', follow)
    return () => removeEventListener('kv:keyboard', follow)
  }, [])
  return open
}

/**
 * The sheet's height in percent of the screen's. It grows until the content fits and never shrinks. The keyboard leaves less of a
 * screen: what the sheet grows for it is gone with it.
 */
export function useSheetHeight(shown: HTMLElement | null): number {
  const typing = useKeyboardOpen()
  const [heights, setHeights] = useState({ typing: START, resting: START })
  const mode = typing ? 'typing' : 'resting'
  const height = heights[mode]

  useLayoutEffect(() => {
    if (!shown) return
    const body = shown.parentElement!
    const dialog = shown.closest<HTMLElement>('[role=dialog]')!
    const fit = () => {
      const missing = body.scrollHeight - body.clientHeight
      if (body.clientHeight < LEAST_BODY_PX || missing <= 0) return
      const wanted = Math.ceil(((dialog.offsetHeight + missing) / (innerHeight || 812)) * 100)
      setHeights((now) => ({ ...now, [mode]: Math.max(now[mode], Math.min(STAGE_SHEET_MAX, wanted)) }))
    }
    const observer = new ResizeObserver(fit)
    observer.observe(shown)
    return () => observer.disconnect()
  }, [shown, mode])

  useLayoutEffect(() => {
    if (!shown) return
    const { style } = document.documentElement
    style.setProperty('--kv-auth-sheet', `${height}dvh`)
    return () => {
      style.removeProperty('--kv-auth-sheet')
    }
  }, [shown, height])

  return height
}
