import { getLocale } from '#/ui/i18n/locale'
import { timerText } from '#/ui/text/durations'

/** Number of the bars that move while the other user is recording. */
export const RECORDING_BARS = 22

/** The length of a voice note as a clock shows it: "01:05". */
export const voiceTimeText = (seconds: number, locale = getLocale()): string => timerText(Math.round(seconds), locale, true)
