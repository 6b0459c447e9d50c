import { haptic } from '#/core/device/haptics'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import type { Person } from '#/people/person'
import { useWalletStore } from '#/rewards/walletStore'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { showAlertText } from '#/ui/kit/notices/showAlertText'

/** The server has refused a like, or the undo of a pass. */
export function sayRefused(what: 'like' | 'undo', { name }: Person): void {
  const locale = getLocale()
  const who = { name }
  haptic('warning')
  pushAlert({
    id: 'deck-refused',
    title: what === 'like' ? translate(locale, 'around.refused', who) : translate(locale, 'around.undo.refused', who),
    // Gold members don't spend cards.
    body: what === 'like' && !useWalletStore.getState().gold ? translate(locale, 'around.refused.body') : undefined,
    tone: 'warning',
    ms: 4000,
  })
}

export function sayNoCards(): void {
  haptic('warning')
  showAlertText({
    id: 'deck-refused',
    title: 'around.out.refused',
    tone: 'warning',
    ms: 4000,
  })
}
