import { Camera } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { FlipPhoto } from '../photos/FlipPhoto'

const TILE = 'block aspect-[4/5] w-full overflow-hidden rounded-card'
/** Keeps the next button visible on short phones. */
const SIDE = 'w-[min(42%,11rem,18dvh)]'

/** The two pictures to be compared: the profile photo, and a placeholder for the selfie. */
export function VerifyPhotoPair({ photo, onPick }: { photo: string | null; onPick: () => void }) {
  const t = useT()
  return (
    <div className="flex items-center justify-center gap-3">
      <figure className={SIDE}>
        <PlainButton
          aria-label={t(photo ? 'setup.verify.changePhoto' : 'setup.verify.addPhoto')}
          className={`${TILE} shadow-elev-1 transition active:scale-95`}
          feel="light"
          onClick={onPick}
        >
          <FlipPhoto className="size-full" />
        </PlainButton>
        <figcaption className="tiny mt-2 text-center text-ink-muted">{t('setup.verify.side.photo')}</figcaption>
      </figure>
      <span aria-hidden="true" className="mb-6 opacity-40">
        <VerifiedBadge size={22} />
      </span>
      <figure className={SIDE}>
        <span className={`${TILE} grid place-items-center border-[1.5px] border-line-strong border-dashed text-ink-faint`}>
          <Camera size={28} aria-hidden="true" />
        </span>
        <figcaption className="tiny mt-2 text-center text-ink-muted">{t('setup.verify.side.selfie')}</figcaption>
      </figure>
    </div>
  )
}
