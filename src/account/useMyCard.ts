import { useLocale, usePick } from '#/core/i18n/hooks'
import { useSessionStore } from '#/core/session/sessionStore'
import { useHasSession } from '#/core/session/tokens'
import { useMyProfileSummary } from './useMyProfileSummary'

/** Sample values for users without an account. */
export const DEMO_ME = {
  age: 26,
  bio: { fa: 'عاشق قهوه، کوه و بازی‌های دورهمی', en: 'Coffee, mountains and games with friends' },
  city: { fa: 'تهران', en: 'Tehran' },
  area: { fa: 'یوسف‌آباد', en: 'Yusef Abad' },
  username: 'kivora_guest',
}

/** The content of the user's own card: age, bio, place and username. */
export function useMyCard() {
  const pick = usePick()
  const locale = useLocale()
  const { age, ageHidden, bio, city, hidden } = useMyProfileSummary()
  const username = useSessionStore((session) => session.username)
  const isSample = !useHasSession()
  const sample = isSample ? DEMO_ME : null
  const shownCity = hidden ? null : (city ?? sample?.city ?? null)
  const area = shownCity && shownCity === sample?.city && pick(DEMO_ME.area)
  return {
    age: age ?? sample?.age ?? null,
    ageHidden,
    bio: bio || (sample && pick(sample.bio)) || '',
    city: shownCity && pick(shownCity),
    /** The city, and the district if it is known. */
    place: shownCity && [pick(shownCity), area].filter(Boolean).join(locale === 'fa' ? '، ' : ', '),
    username: username ?? sample?.username ?? null,
  }
}
