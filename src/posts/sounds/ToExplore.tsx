import { useEffect } from 'react'
import { useT } from '#/ui/i18n/hooks'
import { pushAlert } from '#/ui/kit/alertStore'
import { LeadOn } from '#/ui/kit/navigation'

/** In the place of a sound that somebody's link leads to. */
export function ToExplore() {
  const t = useT()
  useEffect(() => pushAlert({ id: 'sound', title: t('sounds.gone') }), [t])
  return <LeadOn to="/explore" />
}
