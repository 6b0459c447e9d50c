import type { ReactNode } from 'react'
import { playSfx } from '#/ui/sound/sfx'
import { SheetSfxContext } from './useSheetSound'

/** The sheets below it are heard when they open and close. */
export const SheetSound = ({ children }: { children: ReactNode }) => <SheetSfxContext value={playSfx}>{children}</SheetSfxContext>
