import { X } from 'lucide-react'
import { type Ref, useState } from 'react'
import { useToday } from '#/core/clock/useNow'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { AdLabel } from '#/ui/kit/text/AdLabel'
import { ToyArt } from '../ToyArt'
import { dismissAdToday, isAdDismissedToday } from './adDismissal'
import type { AdCreative } from './creatives'
import { PROMO_ART } from './promoPictures'

interface AdDockBannerProps {
  slot: string
  creative: AdCreative
  className?: string
  ref?: Ref<HTMLDivElement>
}

/** An advertisement in one line, which the user can close for the rest of the day. */
export function AdDockBanner({ slot, creative, className, ref }: AdDockBannerProps) {
  const t = useT()
  const today = useToday()
  const [closedOn, setClosedOn] = useState(() => (isAdDismissedToday(slot) ? today : null))
  if (closedOn === today) return null
  const { photo, art, fallback: Icon, title, onClick } = creative
  return (
    <div ref={ref} className={cn('flex min-h-14 items-center rounded-card border border-line bg-surface shadow-elev-1', className)}>
      <PlainButton
        className="flex min-w-0 flex-1 items-center gap-3 rounded-card py-2 ps-2.5 text-start transition-transform duration-150 ease-kv active:scale-[0.985]"
        feel="select"
        onClick={() => onClick?.()}
      >
        <ToyArt
          src={photo ?? PROMO_ART[art]}
          size={40}
          className={photo && 'rounded-[10px] object-cover'}
          fallback={<Icon size={24} aria-hidden="true" className="mx-2 shrink-0 text-brand" />}
        />
        <AdLabel>{t('ads.label')}</AdLabel>
        <span className="small line-clamp-2 min-w-0 font-medium leading-tight">{title}</span>
      </PlainButton>
      <PlainButton
        aria-label={t('common.close')}
        className="grid size-11 shrink-0 place-items-center text-ink-faint"
        feel="select"
        onClick={() => {
          dismissAdToday(slot)
          setClosedOn(today)
        }}
      >
        <X size={16} />
      </PlainButton>
    </div>
  )
}
