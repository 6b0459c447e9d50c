import { Crop, Play, Plus, Scissors, VolumeX, X } from 'lucide-react'
import { usePerfMode } from '#/core/device/perfMode'
import { useDigits, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { POST_FRAME_RATIO } from '../framing'
import { Framed } from './Framed'
import { frameShape, MAX_POST_MEDIA, type MediaItem } from './mediaItem'
import { ScreeningVeil } from './ScreeningVeil'
import type { useScreening } from './useScreening'

interface MediaStripProps {
  items: readonly MediaItem[]
  current: number
  screening: ReturnType<typeof useScreening>
  onShow: (index: number) => void
  onEdit: () => void
  onMore: () => void
  onRemove: (index: number) => void
}

/** The pictures of a post: one large, as it will be published, with the others beside it. */
export function MediaStrip({ items, current, screening, onShow, onEdit, onMore, onRemove }: MediaStripProps) {
  const t = useT()
  const digits = useDigits()
  const perf = usePerfMode()
  const shown = items[current]
  if (!shown) return null
  const isVideo = shown.kind === 'video'
  const shape = frameShape(shown, items.length === 1)
  const { start, end } = shown.trim ?? { start: 0, end: shown.duration ?? 0 }
  const renderVeil = (item: MediaItem) =>
    !screening.verdicts[item.id] && <ScreeningVeil progress={item.kind === 'video' ? (screening.progress[item.id] ?? 0) : undefined} />

  return (
    <div className="relative flex h-[min(310px,46vh)] justify-center gap-2.5">
      {perf !== 'lite' && (
        <img
          src={shown.cover}
          alt=""
          className="-inset-x-4 absolute inset-y-0 h-full w-[calc(100%+32px)] object-cover opacity-30 blur-[44px]"
        />
      )}
      <div className="relative h-full" style={{ aspectRatio: POST_FRAME_RATIO }}>
        <PlainButton
          aria-label={t(isVideo ? 'editor.title' : 'editor.title.photo')}
          className="-translate-x-1/2 -translate-y-1/2 absolute top-1/2 left-1/2 overflow-hidden rounded-[24px] shadow-raised transition-transform active:scale-[0.98]"
          style={{ aspectRatio: shape, ...(shape > POST_FRAME_RATIO ? { width: '100%' } : { height: '100%' }) }}
          feel="select"
          onClick={onEdit}
        >
          <Framed shape={shape} crop={shown.crop}>
            <img src={shown.cover} alt="" draggable={false} />
          </Framed>
          {renderVeil(shown)}
          {isVideo && (
            <>
              {shape <= 1 && (
                <span className="absolute inset-0 grid place-items-center">
                  <span className="over-photo grid size-13 place-items-center rounded-full">
                    <Play size={22} fill="currentColor" />
                  </span>
                </span>
              )}
              <span className="over-photo tiny absolute end-2.5 top-2.5 flex items-center gap-1 rounded-full px-2 py-1 font-bold">
                {shown.silent && <VolumeX size={13} />}
                {digits(Math.round(end - start))}″
              </span>
            </>
          )}
          <span className="over-photo small absolute end-2.5 bottom-2.5 flex items-center gap-1.5 rounded-full px-3 py-2 font-bold">
            {isVideo ? <Scissors size={16} /> : <Crop size={16} />}
            {t(isVideo ? 'editor.title' : 'editor.title.photo')}
          </span>
        </PlainButton>
      </div>
      <div className="scrollbar-none relative flex w-16 shrink-0 flex-col gap-2 overflow-y-auto">
        {items.length > 1 &&
          items.map((item, k) => (
            <span key={item.id} className="relative shrink-0">
              <PlainButton
                aria-label={digits(k + 1)}
                aria-current={k === current}
                className={cn(
                  'relative block h-16 w-16 overflow-hidden rounded-2xl transition-transform active:scale-95',
                  k === current && 'inset-ring-2 inset-ring-brand',
                )}
                feel="light"
                onClick={() => onShow(k)}
              >
                <span className={cn('absolute overflow-hidden', k === current ? 'inset-1 rounded-xl' : 'inset-0')}>
                  <Framed shape={POST_FRAME_RATIO} crop={item.crop}>
                    <img src={item.cover} alt="" draggable={false} />
                  </Framed>
                  {renderVeil(item)}
                </span>
                {item.kind === 'video' && <Play size={12} fill="white" className="absolute end-2 bottom-2 text-white" />}
              </PlainButton>
              {k === current && (
                <PlainButton
                  aria-label={t('compose.remove')}
                  className="hit over-photo absolute! end-1 top-1 grid size-5 place-items-center rounded-full"
                  feel="warning"
                  onClick={() => onRemove(k)}
                >
                  <X size={11} strokeWidth={3} />
                </PlainButton>
              )}
            </span>
          ))}
        {items.length < MAX_POST_MEDIA && (
          <PlainButton
            aria-label={t('compose.more')}
            className="grid h-16 w-16 shrink-0 place-items-center rounded-2xl border-[1.5px] border-line-strong border-dashed text-brand transition-transform active:scale-95"
            feel="select"
            onClick={() => onMore()}
          >
            <Plus size={22} />
          </PlainButton>
        )}
      </div>
    </div>
  )
}
