import { MailX } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { maskIdentity } from '#/core/net/identity'
import { resyncSession } from '#/core/net/resync'
import { useSessionStore } from '#/core/net/sessionStore'
import { verifyMagicLink } from '#/core/net/signInApi'
import { useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { Spinner } from '#/ui/kit/Spinner'

/** Where the link of a sign-in e-mail lands: it signs in and goes home. */
export function MagicLinkScreen({ token }: { token: string }) {
  const t = useT()
  const navigate = useNavigate()
  const [failed, setFailed] = useState(false)
  const goHome = () => navigate('/', { replace: true })

  // A link is good once, and effects may run twice.
  const tried = useRef(false)
  useEffect(() => {
    if (tried.current) return
    tried.current = true
    void enterByLink(token).then((entered) => (entered ? navigate('/', { replace: true }) : setFailed(true)))
  }, [token, navigate])

  return (
    <main className="fixed inset-0 flex flex-col items-center justify-center gap-5 bg-bg px-8 text-center">
      {failed ? (
        <>
          <span className="grid size-20 place-items-center rounded-full bg-brand-soft text-brand">
            <MailX aria-hidden="true" size={36} strokeWidth={1.75} />
          </span>
          <div>
            <h1 className="h1">{t('auth.link.title')}</h1>
            <p className="max-w-80 text-balance text-ink-muted">{t('auth.link.failed')}</p>
          </div>
          <Button variant="primary" size="lg" onClick={goHome}>
            {t('auth.link.back')}
          </Button>
        </>
      ) : (
        <p role="status" className="flex flex-col items-center gap-4 text-ink-muted">
          <span className="text-brand">
            <Spinner size={32} />
          </span>
          {t('auth.link.busy')}
        </p>
      )}
    </main>
  )
}

async function enterByLink(token: string): Promise<boolean> {
  const entered = await verifyMagicLink(token)
  if (!entered.ok || !entered.userId || !entered.username) return false
  const { userId, username, identity } = entered
  const known = identity && { name: '', photo: null, masked: maskIdentity(identity), identity }
  useSessionStore.getState().signIn(userId, identity, known, username)
  void resyncSession()
  return true
}
