/*
 * Draws a rotating ring in the text colour with a gap, and tells screen readers that something is
 * loading.
 */
import { useT } from '#/core/i18n/hooks'
import './Spinner.css'

export function Spinner({ size = 15 }: { size?: number }) {
  const t = useT()
  return (
    <span
      role="status"
      aria-label={t('common.loading')}
      className="spinner inline-block shrink-0 rounded-full border-2 border-current border-t-transparent"
      style={{ width: size, height: size }}
    />
  )
}
