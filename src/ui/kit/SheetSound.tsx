import { createContext, type ReactNode, useContext, useEffect, useRef } from 'react'
import { playSfx } from '#/ui/sound/sfx'

const Audible = createContext(false)

/** The sheets below it are heard when they open and close. */
export const SheetSound = ({ children }: { children: ReactNode }) => <Audible value>{children}</Audible>

export function useSheetSound(open: boolean): void {
  const audible = useContext(Audible)
  const heard = useRef(false)
  useEffect(() => {
    if (open === heard.current) return
    heard.current = open
    if (audible) playSfx(open ? 'sheet-open' : 'sheet-close')
  }, [open, audible])
  useEffect(
    () => () => {
      if (heard.current && audible) playSfx('sheet-close')
      heard.current = false
    },
    [audible],
  )
}
