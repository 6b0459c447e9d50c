import { createContext, useContext, useEffect, useRef } from 'react'

type SheetSfx = 'sheet-open' | 'sheet-close'

/** Plays the sounds of sheets. Without it, sheets are silent and load no sounds. */
export const SheetSfxContext = createContext<((name: SheetSfx) => void) | null>(null)

export function useSheetSound(open: boolean): void {
  const play = useContext(SheetSfxContext)
  const wasOpen = useRef(false)
  useEffect(() => {
    if (open === wasOpen.current) return
    wasOpen.current = open
    play?.(open ? 'sheet-open' : 'sheet-close')
  }, [open, play])
  useEffect(
    () => () => {
      if (wasOpen.current) play?.('sheet-close')
      wasOpen.current = false
    },
    [play],
  )
}
