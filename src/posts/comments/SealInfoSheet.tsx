import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import type { Seal } from '#/core/rules/seal'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { TONES, type Tone } from '#/ui/kit/tones'

const SEAL_TONES: Record<Seal, Tone> = { photo: 'love', account: 'brand', admin: 'neutral', good: 'live' }

interface SealInfoSheetProps {
  /** The sheet is open while this is set. */
  seal: Seal | null
  onClose: () => void
  /** Called when the user wants to get this seal. */
  onGet: (seal: Seal) => void
}

/** Explains what a seal next to a name means, and how to get it. */
export function SealInfoSheet({ seal, onClose, onGet }: SealInfoSheetProps) {
  const t = useT()
  return (
    <Sheet open={seal !== null} onClose={onClose} title={seal ? t(`seal.${seal}`) : undefined} header={null}>
      {seal && <SealInfo seal={seal} onClose={onClose} onGet={onGet} />}
    </Sheet>
  )
}

function SealInfo({ seal, onClose, onGet }: { seal: Seal; onClose: () => void; onGet: (seal: Seal) => void }) {
  const t = useT()
  return (
    <div className="flex flex-col items-center gap-3 pt-1 text-center">
      <span className={cn(TONES[SEAL_TONES[seal]], 'grid size-20 place-items-center rounded-full bg-tone-soft')}>
        <VerifiedBadge kind={seal} size={44} />
      </span>
      <h2 className="h1">{t(`seal.${seal}`)}</h2>
      <p className="max-w-80 text-ink-muted">{t(`seal.${seal}.body`)}</p>
      <p className="small w-full rounded-card bg-fill px-4 py-3">{t(`seal.${seal}.how`)}</p>
      {seal === 'photo' || seal === 'account' ? (
        <Button
          variant="primary"
          size="lg"
          block
          className="mt-2"
          onClick={() => {
            haptic('medium')
            onClose()
            onGet(seal)
          }}
        >
          {t(`seal.${seal}.cta`)}
        </Button>
      ) : (
        <Button variant="ghost" size="lg" block className="mt-2" onClick={onClose}>
          {t('common.close')}
        </Button>
      )}
    </div>
  )
}
