/*
 * Shows a game's screenshots as a row of thumbnails, and opens a full-screen viewer at the one
 * that is tapped. The strip owns the list of pictures and the index of the open one. The viewer
 * gets both as props and reports back only that it should close, which sets the index to null and
 * unmounts it.
 */
import { X } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { GAME_NAME_KEYS, type GameId } from '#/games/platform/gameCatalogue'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useFoundPictures } from '#/ui/kit/pictures/useImageError'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { PageLayer } from '#/ui/kit/sheets/PageLayer'
import { useOverlay } from '#/ui/kit/sheets/useOverlay'
import { gameScreenshots } from './screenshots'

/** Screenshots of the game. One that can't be loaded leaves no gap. */
export function ScreenshotStrip({ game }: { game: GameId }) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  // The index of the tapped picture, or null while the viewer is closed. The first picture has
  // index 0, so the check below must compare with null and not test for truth.
  const [open, setOpen] = useState<number | null>(null)
  const [pictures, markMissing] = useFoundPictures(gameScreenshots(game, locale))
  // This return has to stay below the hooks, because React needs the same hooks to run in every
  // render, also once the last picture has turned out to be missing.
  if (!pictures.length) return null
  return (
    <>
      <Scroller fade={false} className="-mx-4 scrollbar-none flex gap-2.5 px-4">
        {pictures.map((src, k) => (
          <PlainButton
            key={src}
            aria-label={t('games.shot', { n: num(k + 1) })}
            className="h-52 w-24 shrink-0 overflow-hidden rounded-field bg-surface-2 shadow-elev-1 transition-transform active:scale-[0.97]"
            feel="select"
            onClick={() => setOpen(k)}
          >
            <img
              src={src}
              alt=""
              loading="lazy"
              decoding="async"
              draggable={false}
              className="size-full object-cover object-top"
              onError={() => markMissing(src)}
            />
          </PlainButton>
        ))}
      </Scroller>
      {open !== null && (
        <PageLayer>
          <ScreenshotViewer pictures={pictures} first={open} label={t(GAME_NAME_KEYS[game])} onClose={() => setOpen(null)} />
        </PageLayer>
      )}
    </>
  )
}

interface ScreenshotViewerProps {
  /**
   * The same list that the strip maps over, so an index from a tap there fits here.
   */
  pictures: readonly string[]
  /** The index of the picture that is shown first. */
  first: number
  label: string
  onClose: () => void
}

/** All pictures in full screen, to swipe through. */
function ScreenshotViewer({ pictures, first, label, onClose }: ScreenshotViewerProps) {
  const t = useT()
  const num = useNum()
  const layer = useRef<HTMLDivElement>(null)
  // Only the image at index `first` gets this ref, so it is the one that is scrolled to on
  // opening.
  const shown = useRef<HTMLImageElement>(null)
  useOverlay(layer, onClose)
  // A layout effect runs before the browser paints, so the viewer appears at the tapped picture
  // instead of jumping there from the first. It works before the images have loaded, since each
  // takes the full size of the container anyway. The empty dependencies keep later renders from
  // pulling the user back, and `void` keeps the effect from returning anything that React would
  // take for a cleanup.
  useLayoutEffect(() => void shown.current?.scrollIntoView({ block: 'nearest', inline: 'center', behavior: 'instant' }), [])
  // `tabIndex={-1}` lets code move the focus to the dialog itself without making it a stop for the
  // Tab key.
  return (
    <div
      ref={layer}
      data-layer
      role="dialog"
      aria-modal="true"
      aria-label={label}
      tabIndex={-1}
      className="fixed inset-0 z-50 flex bg-black outline-none transition-opacity duration-200 starting:opacity-0"
    >
      <div className="scrollbar-none flex size-full snap-x snap-mandatory overflow-x-auto overscroll-x-contain">
        {pictures.map((src, k) => (
          <img
            key={src}
            ref={k === first ? shown : undefined}
            src={src}
            alt={t('games.shot', { n: num(k + 1) })}
            draggable={false}
            className="size-full shrink-0 snap-center object-contain"
          />
        ))}
      </div>
      <PlainButton
        aria-label={t('common.close')}
        className="over-photo hit absolute end-3 top-[calc(var(--kv-safe-top)+10px)] grid size-10 place-items-center rounded-full"
        feel="select"
        onClick={onClose}
      >
        <X size={22} />
      </PlainButton>
    </div>
  )
}
