import { MailX } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { resyncSession } from '#/core/net/resync'
import { verifyMagicLink } from '#/core/net/signInApi'
import { useProfileStore } from '#/people/profileStore'
import { useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { Spinner } from '#/ui/kit/Spinner'

/** Where the link of a sign-in e-mail lands: it signs in and goes home. */
export function MagicLinkScreen({ token }: { token: string }) {
  const t = useT()
  const navigate = useNavigate()
  const [trouble, setTrouble] = useState<'auth.link.failed' | 'auth.error.offline' | null>(null)
  const isOffline = trouble === 'auth.error.offline'
  const goHome = () => navigate('/', { replace: true })

  const [attempt, setAttempt] = useState(1)
  function retry() {
    setTrouble(null)
    setAttempt(attempt + 1)
  }

  // A link is good once, and effects may run twice.
  const tried = useRef(0)
  useEffect(() => {
    if (tried.current === attempt) return
    tried.current = attempt
    void enterByLink(token).then((outcome) => (outcome === 'entered' ? navigate('/', { replace: true }) : setTrouble(outcome)))
  }, [token, navigate, attempt])

  return (
    <main className="fixed inset-0 flex flex-col items-center justify-center gap-5 bg-bg px-8 text-center">
      {trouble ? (
        <>
          <span className="grid size-20 place-items-center rounded-full bg-brand-soft text-brand">
            <MailX aria-hidden="true" size={36} strokeWidth={1.75} />
          </span>
          <div>
            <h1 className="h1">{t('auth.link.title')}</h1>
            <p className="max-w-80 text-balance text-ink-muted">{t(trouble)}</p>
          </div>
          <div className="flex flex-col items-center gap-2">
            {isOffline && (
              <Button variant="primary" size="lg" onClick={retry}>
                {t('offline.retry')}
              </Button>
            )}
            <Button variant={isOffline ? 'ghost' : 'primary'} size="lg" onClick={goHome}>
              {t('auth.link.back')}
            </Button>
          </div>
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

async function enterByLink(token: string) {
  const entered = await verifyMagicLink(token)
  if (!entered.ok && entered.offline) return 'auth.error.offline'
  if (!entered.ok) return 'auth.link.failed'
  // Agreed to where the link was asked for.
  useProfileStore.getState().acceptTerms()
  void resyncSession()
  return 'entered'
}
