import { useEffect } from 'react'
import { useT } from '#/core/i18n/hooks'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Redirect } from '#/ui/navigation/navigation'

/** Redirects links to sounds in builds without sound pages. */
export function ExploreRedirect() {
  const t = useT()
  useEffect(() => pushAlert({ id: 'sound', title: t('sounds.gone') }), [t])
  return <Redirect to="/explore" />
}
