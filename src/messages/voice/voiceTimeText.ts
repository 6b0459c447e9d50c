import { getLocale } from '#/core/i18n/locale'
import { timerText } from '#/core/text/durations'

/** Number of the bars that move while the other user is recording. */
export const RECORDING_BARS = 22

/** The length of a voice note as a clock shows it: "01:05". */
export const voiceTimeText = (seconds: number, locale = getLocale()): string => timerText(Math.round(seconds), locale, true)
