import { SUPPORT_MAIL } from '#/core/build/addresses'
import { useT } from '#/core/i18n/hooks'

/** The only ways left for users who have lost their mailbox. */
export function HelpLine() {
  const t = useT()
  return <p className="hide-on-keyboard tiny select-text text-center text-ink-muted">{t('auth.help', { mail: SUPPORT_MAIL })}</p>
}
