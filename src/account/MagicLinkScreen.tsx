import { MailQuestionMark, MailX } from 'lucide-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useMePerson, useMyName } from '#/account/ownIdentity'
import { useT } from '#/core/i18n/hooks'
import { FAILURE_TEXTS, type Failure, isTemporary } from '#/core/net/request/failure'
import { resyncSession } from '#/core/session/resync'
import { hasAccount, useSessionStore } from '#/core/session/sessionStore'
import { maskIdentity } from '#/core/signIn/identity'
import { findSentOtp, verifyMagicLink } from '#/core/signIn/signInApi'
import { langAndDir } from '#/core/text/langAndDir'
import { contentShown } from '#/lib/firstContent'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { Button } from '#/ui/kit/buttons/Button'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { useReplace } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useProfileStore } from './profileStore'
import { useSignInPromptStore } from './signInPromptStore'

/** Whether a user's data is on this phone, who may have to sign in again. */
const isSomebodys = () => hasAccount() || useSessionStore.getState().guestAt !== null

/**
 * The screen that the link of a sign-in email opens. Anyone may have sent the link, so the user is asked first, unless they have just
 * requested a code on this phone and nobody's data is there.
 */
export function MagicLinkScreen({ token }: { token: string }) {
  // Once the sign-in has begun, the user isn't asked again.
  const [agreed, setAgreed] = useState(() => !isSomebodys() && findSentOtp() !== null)
  return agreed ? <Entering token={token} /> : <EnterQuestion onYes={() => setAgreed(true)} />
}

const LINK_ERRORS = { ...FAILURE_TEXTS, offline: 'auth.error.offline', refused: 'auth.link.failed', restricted: 'auth.banned' } as const

/** Signs in and opens the home screen. */
function Entering({ token }: { token: string }) {
  const t = useT()
  const navigate = useNavigate()
  const [error, setError] = useState<Failure | null>(null)
  const mayWork = error !== null && isTemporary(error)
  const isIn = useSessionStore(({ userId, guestAt }) => userId !== null || guestAt !== null)
  const replace = useReplace()
  const goHome = () => navigate('/', { replace: true })

  const [attempt, setAttempt] = useState(1)
  function retrySignIn() {
    setError(null)
    setAttempt(attempt + 1)
  }

  // A link works once, and effects may run twice.
  const tried = useRef(0)
  useEffect(() => {
    if (tried.current === attempt) return
    tried.current = attempt
    void enterByLink(token).then((outcome) => (outcome === null ? replace('/') : setError(outcome)))
  }, [token, replace, attempt])

  return (
    <main className="fixed inset-0 flex flex-col items-center justify-center gap-5 bg-bg px-8 text-center">
      {error ? (
        <>
          <span className="grid size-20 place-items-center rounded-full bg-brand-soft text-brand">
            <MailX aria-hidden="true" size={36} strokeWidth={1.75} />
          </span>
          <div>
            <h1 className="h1">{t('auth.link.title')}</h1>
            <p className="max-w-80 text-balance text-ink-muted">{t(LINK_ERRORS[error])}</p>
          </div>
          <div className="flex flex-col items-center gap-2">
            {mayWork && (
              <Button variant="primary" size="lg" onClick={retrySignIn}>
                {t('offline.retry')}
              </Button>
            )}
            <Button variant={mayWork ? 'ghost' : 'primary'} size="lg" onClick={goHome}>
              {t(isIn ? 'auth.link.mine' : 'auth.link.back')}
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

/** Names the current account, if there is one, and warns that the other one belongs to whoever sent the link. */
function EnterQuestion({ onYes }: { onYes: () => void }) {
  const t = useT()
  const navigate = useNavigate()
  const me = useMePerson()
  const name = useMyName()
  const { identity, username, guestAt, userId, known } = useSessionStore()
  const isOver = userId === null && guestAt === null
  const isLeaving = isSomebodys()
  const address = identity ? maskIdentity(identity) : isOver ? known?.masked : username && `@${username}`
  // Other startup work, such as the question about unsent data, waits for the first page.
  useEffect(contentShown, [])
  return (
    <main className="fixed inset-0 overflow-y-auto bg-bg px-6 pt-[calc(var(--kv-safe-top)+24px)] pb-[calc(var(--kv-safe-bottom)+24px)]">
      <div className="mx-auto flex min-h-full max-w-md flex-col justify-center gap-5">
        <header className="text-center">
          <h1 className="h1 text-balance">{t('auth.link.ask')}</h1>
          <p className="mt-1 text-balance text-ink-muted">{t('auth.link.ask.sub')}</p>
        </header>
        <dl className="flex flex-col gap-2">
          {isLeaving && (
            <Side
              label={t(isOver ? 'auth.link.last' : 'auth.link.now')}
              face={<PersonAvatar person={me} size={52} />}
              name={(isOver && known?.name) || name}
            >
              {guestAt !== null ? t('auth.link.guest') : address && <bdi dir="ltr">{address}</bdi>}
            </Side>
          )}
          <Side
            label={t('auth.link.then')}
            face={
              <span className="grid size-13 place-items-center rounded-full bg-brand-soft text-brand">
                <MailQuestionMark aria-hidden="true" size={26} strokeWidth={1.75} />
              </span>
            }
            name={t('auth.link.unknown')}
          >
            {t('auth.link.unknown.sub')}
          </Side>
        </dl>
        <div className="flex flex-col gap-2">
          <Button variant="primary" size="lg" block onClick={() => navigate('/', { replace: true })}>
            {t(isLeaving ? 'auth.link.stay' : 'auth.link.back')}
          </Button>
          <Button variant="ghost" size="lg" block onClick={onYes}>
            {t('auth.link.go')}
          </Button>
        </div>
      </div>
    </main>
  )
}

interface SideProps {
  label: string
  face: ReactNode
  name: string
  children: ReactNode
}

const Side = ({ label, face, name, children }: SideProps) => (
  <div className="flex items-center gap-3 rounded-card bg-surface p-4 shadow-elev-1">
    {face}
    <div className="min-w-0 flex-1">
      <dt className="small text-ink-muted">{label}</dt>
      <dd>
        <span {...langAndDir(name)} className="h3 block w-fit max-w-full truncate">
          {name}
        </span>
        <span className="small block text-ink-muted">{children}</span>
      </dd>
    </div>
  </div>
)

/** Null: the user is signed in, or stays in the current account. */
async function enterByLink(token: string): Promise<Failure | null> {
  const entered = await verifyMagicLink(token)
  if (!entered.ok && entered.why !== 'stays') return entered.why
  // The sheet may wait for the code of the same mail, which no longer works.
  useSignInPromptStore.getState().hide()
  if (!entered.ok) return null
  // The user accepted the terms when requesting the link.
  useProfileStore.getState().acceptTerms()
  void resyncSession()
  return null
}
