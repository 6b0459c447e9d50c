import { localizeDigits } from '#/ui/i18n/format'

/** "2:05", for whole seconds. */
export const clockText = (seconds: number): string => localizeDigits(`${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`)
