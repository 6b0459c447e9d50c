import type { ReactNode } from 'react'
import { playSfx } from '#/core/sound/sfx'
import { SheetSfxContext } from './useSheetSound'

/** Sheets inside it play a sound when they open and close. */
export const SheetSound = ({ children }: { children: ReactNode }) => <SheetSfxContext value={playSfx}>{children}</SheetSfxContext>
