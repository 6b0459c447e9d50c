import { getLocale } from '#/ui/i18n/locale'
import { timerText } from '#/ui/text/durations'

/** The bars that move while the other one records. */
export const RECORDING_BARS = 22

/** The length of a voice note as a clock shows it: "01:05". */
export const voiceTimeText = (seconds: number, locale = getLocale()): string => timerText(Math.round(seconds), locale, true)
