import { useEffect, useLayoutEffect, useState } from 'react'
import { STAGE_SHEET_FRACTION, STAGE_SHEET_MAX } from './stageTimes'

const START = STAGE_SHEET_FRACTION * 100
/** A lower body is still animating in. */
const MIN_BODY_PX = 200

type Mode = 'typing' | 'resting'

/** The page's attribute changes before listeners are called. */
const getMode = (): Mode => (document.documentElement.hasAttribute('data-kb') ? 'typing' : 'resting')

function useMode(): Mode {
  const [mode, setMode] = useState(getMode)
  useEffect(() => {
    const updateMode = () => setMode(getMode())
    addEventListener('kv:keyboard', updateMode)
    return () => removeEventListener('kv:keyboard', updateMode)
  }, [])
  return mode
}

/**
 * The sheet's height in percent of the screen. It grows until the content fits and never shrinks. While the keyboard is open, the sheet
 * uses the maximum.
 */
export function useSheetHeight(content: HTMLElement | null): number {
  const [heights, setHeights] = useState<Record<Mode, number>>({ typing: STAGE_SHEET_MAX, resting: START })
  const height = heights[useMode()]

  useLayoutEffect(() => {
    if (!content) return
    const body = content.parentElement!
    const dialog = content.closest<HTMLElement>('[role=dialog]')!
    const fitContent = () => {
      const missing = body.scrollHeight - body.clientHeight
      if (body.clientHeight < MIN_BODY_PX || missing <= 0) return
      const wanted = Math.ceil(((dialog.offsetHeight + missing) / (innerHeight || 812)) * 100)
      const mode = getMode()
      setHeights((now) => ({ ...now, [mode]: Math.max(now[mode], Math.min(STAGE_SHEET_MAX, wanted)) }))
    }
    const observer = new ResizeObserver(fitContent)
    observer.observe(content)
    return () => observer.disconnect()
  }, [content])

  useLayoutEffect(() => {
    // The style sheet has the same initial height. Setting it again would recalculate the styles of the whole page.
    if (!content || height === START) return
    const { style } = document.documentElement
    style.setProperty('--kv-auth-sheet', `${height}dvh`)
    return () => {
      style.removeProperty('--kv-auth-sheet')
    }
  }, [content, height])

  return height
}
