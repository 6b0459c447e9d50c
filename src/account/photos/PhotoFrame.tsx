/*
 * Draws the main photo large, with one of three things on top: the photo being checked, a button
 * that removes the photo, or a button that opens the picker. The main photo comes from the profile
 * store, while the photo being checked comes from the parent, which also carries out picking and
 * removing.
 */
import { Plus, X } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { firstProfilePhoto, useProfileStore } from '../profileStore'
import { ChosenPhoto } from './ChosenPhoto'
import { FlipPhoto } from './FlipPhoto'

interface PhotoFrameProps {
  /** The photo that is being checked. */
  chosen: string | null
  onPick: () => void
  onRemove: () => void
}

/** The main photo as others will see it. While it is empty, the whole frame opens the picker. */
export function PhotoFrame({ chosen, onPick, onRemove }: PhotoFrameProps) {
  const t = useT()
  const photo = useProfileStore(firstProfilePhoto)
  // `chosen` is tested first, so that the frame offers neither removing nor picking during the
  // check. `FlipPhoto` stays mounted below in all three cases and so keeps its side and loading
  // state. The overlays come after it in order to lie above its own tap area.
  return (
    <div className="relative aspect-[4/5] w-[42%] shrink-0 overflow-hidden rounded-card bg-surface-2 shadow-elev-2">
      <FlipPhoto className="size-full" tap />
      {chosen ? (
        <ChosenPhoto src={chosen} />
      ) : photo ? (
        <PlainButton
          aria-label={t('me.photo.remove')}
          className="hit over-photo absolute end-2 top-2 grid size-8 place-items-center rounded-full"
          feel="warning"
          onClick={onRemove}
        >
          <X size={16} aria-hidden="true" />
        </PlainButton>
      ) : (
        <PlainButton
          aria-label={t('setup.verify.addPhoto')}
          className="absolute inset-0 flex items-end justify-end p-2.5"
          feel="select"
          onClick={onPick}
        >
          <span className="grid size-9 place-items-center rounded-full bg-brand text-on-brand shadow-elev-2">
            <Plus size={20} aria-hidden="true" />
          </span>
        </PlainButton>
      )}
    </div>
  )
}
