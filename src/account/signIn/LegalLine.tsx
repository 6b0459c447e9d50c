/*
 * Builds one sentence from translated pieces around two inline buttons. The same `doc` value
 * selects a button's label and the document that `show` opens in the legal sheet.
 */
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useLegalSheet } from '../legal/legalSheetStore'

export function LegalLine() {
  const t = useT()
  const show = useLegalSheet((sheet) => sheet.show)
  const link = (doc: 'terms' | 'privacy') => (
    <PlainButton className="hit text-ink underline decoration-line-strong underline-offset-4" onClick={() => show(doc)}>
      {t(`auth.legal.${doc}`)}
    </PlainButton>
  )
  return (
    <p className="tiny text-balance text-center text-ink-muted">
      {t('auth.legal.pre')} {link('terms')} {t('auth.legal.and')} {link('privacy')} {t('auth.legal.post')}
    </p>
  )
}
