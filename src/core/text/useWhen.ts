import { useToday } from '#/core/clock/useNow'
import { useLocale } from '../i18n/hooks'
import { formatWhen } from './dates'

/** Returns `formatWhen` for a component, which renders again at midnight. */
export function useWhen(): (time: number) => string {
  const locale = useLocale()
  const today = useToday()
  return (time) => formatWhen(time, locale, today)
}
