import { useEffect } from 'react'
import { useT } from '#/ui/i18n/hooks'
import { pushAlert } from '#/ui/kit/alertStore'
import { LeadOn } from '#/ui/kit/navigation'

/** Redirects links to sounds in builds without sound pages. */
export function ToExplore() {
  const t = useT()
  useEffect(() => pushAlert({ id: 'sound', title: t('sounds.gone') }), [t])
  return <LeadOn to="/explore" />
}
