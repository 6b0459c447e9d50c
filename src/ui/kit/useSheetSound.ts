import { createContext, useContext, useEffect, useRef } from 'react'

type SheetSfx = 'sheet-open' | 'sheet-close'

/** Plays the sounds of sheets. Without it, sheets are silent and load no sounds. */
export const SheetSfxContext = createContext<((name: SheetSfx) => void) | null>(null)

export function useSheetSound(open: boolean): void {
  const play = useContext(SheetSfxContext)
  const heard = useRef(false)
  useEffect(() => {
    if (open === heard.current) return
    heard.current = open
    play?.(open ? 'sheet-open' : 'sheet-close')
  }, [open, play])
  useEffect(
    () => () => {
      if (heard.current) play?.('sheet-close')
      heard.current = false
    },
    [play],
  )
}
