import { LogIn, UserRound } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import './deck.css'

interface DealingSkeletonProps {
  failed: boolean
  onRetry: () => void
  signedOut: boolean
  onSignIn?: () => void
}

/** A placeholder while cards load, or the reason why there are none. */
export function DealingSkeleton({ failed, onRetry, signedOut, onSignIn }: DealingSkeletonProps) {
  const t = useT()
  if (signedOut)
    return (
      <div className="dealing">
        <div className="dealing-card flex flex-col items-center justify-center gap-4 px-8 text-center">
          <span aria-hidden="true" className="grid size-16 place-items-center rounded-full bg-brand-soft text-brand">
            <UserRound size={30} />
          </span>
          <p className="h3 text-balance">{t('auth.launch.sub')}</p>
          {onSignIn && (
            <Button variant="primary" icon={<LogIn size={18} className="mirror" />} onClick={onSignIn}>
              {t('auth.title')}
            </Button>
          )}
        </div>
      </div>
    )
  if (failed)
    return (
      <div className="dealing">
        <div className="dealing-card grid place-items-center">
          <OfflineState onRetry={onRetry} className="py-4" />
        </div>
      </div>
    )
  return (
    <div role="status" aria-busy="true" aria-label={t('around.dealing')} className="dealing">
      <span className="deck-card bg-surface" data-depth="2" />
      <span className="deck-card bg-surface-2" data-depth="1" />
      <span className="dealing-card is-dealing">
        <svg viewBox="0 0 340 386" preserveAspectRatio="xMidYMax slice" aria-hidden="true" className="absolute inset-0 size-full">
          <g fill="var(--kv-ink)" opacity="0.07">
            <circle cx="170" cy="136" r="58" />
            <path d="M54 386c0-110 46-158 116-158s116 48 116 158z" />
          </g>
        </svg>
        <span className="card-info">
          <i className="bone h-6.5 w-38" />
          <i className="bone my-3.5 h-3.5 w-59" />
          <i className="bone me-1.5 inline-block h-6.5 w-18" />
          <i className="bone inline-block h-6.5 w-38" />
        </span>
      </span>
    </div>
  )
}
