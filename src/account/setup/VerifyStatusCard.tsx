import { Clock } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { Card } from '#/ui/kit/Card'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { FlipPhoto } from '../photos/FlipPhoto'

export function VerifyStatusCard({ state, photo }: { state: 'pending' | 'verified'; photo: string | null }) {
  const t = useT()
  const verified = state === 'verified'
  return (
    <div className="flex flex-col items-center gap-5">
      {photo && (
        <span className="relative w-[52%] max-w-48">
          <FlipPhoto className="aspect-[4/5] w-full rounded-card shadow-elev-2" />
          {verified && (
            <span className="absolute -end-3 -bottom-3">
              <VerifiedBadge size={44} />
            </span>
          )}
        </span>
      )}
      <Card className={verified ? 'flex w-full gap-3 bg-love/12 p-4' : 'flex w-full gap-3 p-4'}>
        {verified ? (
          <VerifiedBadge size={32} />
        ) : (
          <IconTile tone="warning">
            <Clock size={19} />
          </IconTile>
        )}
        <div className="min-w-0 flex-1">
          <h2 className="h3">{t(`setup.verify.${state}`)}</h2>
          <p className="small mt-1 text-pretty text-ink-muted">{t(`setup.verify.${state}.sub`)}</p>
        </div>
      </Card>
    </div>
  )
}
