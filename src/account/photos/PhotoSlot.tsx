/*
 * Draws one square of the photo grid in one of four forms: a photo being checked, a stored photo
 * with its buttons, a locked place, or an empty place that opens the picker. The order of the
 * tests decides which form wins when several apply. The slot keeps no state and reports taps to
 * `PhotoManager`, which changes the list.
 */
import { Crown, Plus, Star, X } from 'lucide-react'
import type { HTMLAttributes } from 'react'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { ChosenPhoto } from './ChosenPhoto'
import '#/ui/identity/photo.css'

interface PhotoSlotProps {
  /**
   * Counts from 0, which is the main photo and therefore has a label in place of the button that
   * makes it so.
   */
  index: number
  src?: string
  /** The photo that is being checked for this slot. */
  chosen?: string | null
  /** Only available with Gold. */
  locked: boolean
  /**
   * Disables just the empty slot's button. Stored photos can still be removed or made the main one
   * during a check.
   */
  busy: boolean
  onPick: () => void
  onRemove: () => void
  /** Makes it the main photo. */
  onMain: () => void
  /** Handlers for dragging it to another slot. */
  drag?: HTMLAttributes<HTMLElement>
}

export function PhotoSlot({ index, src, chosen, locked, busy, onPick, onRemove, onMain, drag }: PhotoSlotProps) {
  const t = useT()
  const box = 'relative aspect-square w-full overflow-hidden rounded-card'
  // Comes before `src`, because a new photo that replaces the main one is checked in a slot that
  // still has the old photo.
  if (chosen)
    return (
      <div className={`${box} bg-surface-2`}>
        <ChosenPhoto src={chosen} />
      </div>
    )
  // Comes before `locked`, so that a photo in a slot beyond the allowed number still shows and can
  // be removed. The drag handlers are spread first, so that they can't override the attributes set
  // here.
  if (src)
    return (
      <div {...drag} data-own-touch data-slot={index} className={`${box} touch-pan-y select-none bg-surface-2`}>
        <img src={src} alt="" draggable={false} className="own-photo size-full object-cover" />
        {index === 0 ? (
          <span className="tiny absolute inset-x-0 bottom-0 bg-brand py-1 text-center font-bold text-on-brand">{t('me.photo.main')}</span>
        ) : (
          <PlainButton
            aria-label={t('me.photo.makeMain')}
            className="tiny over-photo absolute inset-x-0 bottom-0 flex items-center justify-center gap-1 py-1.5 font-medium"
            feel="success"
            onClick={onMain}
          >
            <Star size={12} aria-hidden="true" />
            {t('me.photo.makeMain.short')}
          </PlainButton>
        )}
        <PlainButton
          aria-label={t('me.photo.remove')}
          className="hit over-photo absolute end-1.5 top-1.5 grid size-7 place-items-center rounded-full"
          feel="warning"
          onClick={onRemove}
        >
          <X size={15} aria-hidden="true" />
        </PlainButton>
      </div>
    )
  // Not a button, so a locked slot can't open the picker.
  if (locked)
    return (
      <div
        className={`${box} tiny grid place-content-center justify-items-center gap-1.5 border border-gold-metal/60 border-dashed bg-gold-soft px-1 text-center text-gold`}
      >
        <Crown size={20} aria-hidden="true" />
        {t('me.photo.slot.locked')}
      </div>
    )
  // `onPick` doesn't say which slot was tapped. With one photo and free room, a tap on the third
  // slot still shows the new photo in the second, as `PhotoManager` puts it after the last.
  return (
    <PlainButton
      aria-label={t('me.photo.pick')}
      disabled={busy}
      className={`${box} tiny grid place-content-center justify-items-center gap-1.5 border-[1.5px] border-line-strong border-dashed bg-fill text-brand transition active:scale-95 disabled:opacity-45`}
      onClick={onPick}
    >
      <Plus size={22} aria-hidden="true" />
      {t('me.photo.slot.add')}
    </PlainButton>
  )
}
