/*
 * Shows the stored photos side by side in a strip over a black backdrop, with a bar above and one
 * below. `useViewerReveal` supplies the stage of opening and closing, and `usePhotoSwipe` turns
 * gestures on the strip into a new page, a dismissal or a tap. The refs made here connect those
 * hooks to the elements that they work on. The overlay, the swipe and the close button share one
 * `closeViewer`, so that they all leave by the same path.
 */
import { Camera, IdCard, X } from 'lucide-react'
import { useRef, useState } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { withoutSignature } from '#/lib/fileAddress'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { PageLayer } from '#/ui/kit/sheets/PageLayer'
import { useOverlay } from '#/ui/kit/sheets/useOverlay'
import { useProfileStore } from '../profileStore'
import { usePhotoSwipe } from './usePhotoSwipe'
import { useViewerReveal } from './useViewerReveal'
import { ViewerAction } from './ViewerAction'
import { ViewerImage } from './ViewerImage'

interface MyPhotoViewerProps {
  /** Position of the tapped photo. The viewer is open while this is set. */
  from: DOMRect | null
  /**
   * The viewer hands this to `useViewerReveal` and doesn't call it directly. Its own controls use
   * `closeViewer` instead.
   */
  onClose: () => void
  /**
   * This and `onEdit` are called directly, without `closeViewer`. The viewer stays open until the
   * parent sets `from` to null.
   */
  onCard: () => void
  onEdit: () => void
}

/** The user's own photos in full screen. */
export const MyPhotoViewer = ({ from, ...rest }: MyPhotoViewerProps) =>
  from && (
    <PageLayer>
      <Viewer from={from} {...rest} />
    </PageLayer>
  )

/**
 * A component of its own, mounted only while `from` is set. Its state therefore starts anew with
 * each opening: first photo, bars visible.
 */
function Viewer({ from, onClose, onCard, onEdit }: MyPhotoViewerProps & { from: DOMRect }) {
  const t = useT()
  const num = useNum()
  const photos = useProfileStore((profile) => profile.photos)
  // The page last asked for, which may lie beyond the end of the list. Drawing goes by `index`
  // instead: with `page` 2 and two photos left, it is min(2, 1) = 1, and with none left, max(0,
  // -1) makes it 0.
  const [page, setPage] = useState(0)
  const [chrome, setChrome] = useState(true)
  const box = useRef<HTMLDivElement>(null)
  const strip = useRef<HTMLDivElement>(null)
  const backdrop = useRef<HTMLDivElement>(null)
  const { stage, closeViewer } = useViewerReveal(box, from, onClose)
  useOverlay(box, closeViewer)
  const isClosing = stage === 'closing'
  // A photo may have been removed meanwhile.
  const index = Math.min(page, Math.max(0, photos.length - 1))
  // Gets the limited `index` rather than `page`, so that a swipe starts from the photo that is on
  // screen.
  const { goToPage, handlers } = usePhotoSwipe({
    strip,
    backdrop,
    index,
    count: photos.length,
    isClosing,
    onPage: setPage,
    onDismiss: closeViewer,
    // Hidden bars are also `inert`, so that their invisible buttons take neither taps nor focus.
    onTap: () => setChrome(!chrome),
  })
  const bar = 'absolute inset-x-0 z-1 px-4 transition duration-200'

  // The backdrop has two layers because two hooks affect it: `stage` fades the outer one, and the
  // swipe gets the inner one by its ref. Photos and page buttons have their address without the
  // signature as key, so a new signature alone doesn't make React replace the elements. The photo
  // on screen and its direct neighbours load eagerly: at the first of three, that is the first
  // two.
  return (
    <div
      ref={box}
      data-layer
      role="dialog"
      aria-modal="true"
      tabIndex={-1}
      aria-label={t('me.photos.title')}
      data-theme="dark"
      className="fixed inset-0 z-50 overflow-hidden text-white outline-none"
    >
      <div className={cn('absolute inset-0 transition-opacity duration-260', stage !== 'open' && 'opacity-0')}>
        <div ref={backdrop} className="size-full bg-black" />
      </div>
      <div ref={strip} className="absolute inset-0 flex touch-none" {...handlers}>
        {photos.map((photo, k) => (
          <div key={withoutSignature(photo)} className="grid size-full shrink-0 place-items-center">
            <ViewerImage src={photo} eager={Math.abs(k - index) <= 1} />
          </div>
        ))}
      </div>

      <header inert={!chrome} className={cn(bar, 'top-0 pt-[calc(8px+var(--kv-safe-top))]', !chrome && '-translate-y-3 opacity-0')}>
        {photos.length > 1 && (
          <div className="mb-2 flex gap-1.5">
            {photos.map((photo, k) => (
              <PlainButton
                key={withoutSignature(photo)}
                aria-label={t('profile.photo.n', { n: num(k + 1) })}
                aria-current={k === index}
                className={cn('hit h-1 flex-1 rounded-full transition-colors duration-200', k === index ? 'bg-white' : 'bg-white/35')}
                onClick={() => k !== index && goToPage(k)}
              />
            ))}
          </div>
        )}
        <div className="flex items-center justify-between">
          <IconButton label={t('common.close')} className="over-photo size-11 rounded-full text-white" onClick={closeViewer}>
            <X size={22} />
          </IconButton>
          {photos.length > 1 && (
            <span className="small font-bold tabular-nums">{t('me.photos.count', { n: num(index + 1), total: num(photos.length) })}</span>
          )}
        </div>
      </header>

      <footer
        inert={!chrome}
        className={cn(
          bar,
          'bottom-0 flex flex-col items-center gap-3 pb-[calc(16px+var(--kv-safe-bottom))]',
          !chrome && 'translate-y-3 opacity-0',
        )}
      >
        <span className={cn('over-photo tiny rounded-full px-3 py-1 font-medium', index > 0 && 'invisible')}>{t('me.photos.main')}</span>
        <div className="flex w-full max-w-100 gap-2.5">
          <ViewerAction icon={<IdCard size={18} />} label={t('me.card.open')} onClick={onCard} />
          <ViewerAction icon={<Camera size={18} />} label={t('me.photos.edit')} onClick={onEdit} />
        </div>
      </footer>
    </div>
  )
}
