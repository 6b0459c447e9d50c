import type { Ref } from 'react'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { AdLabel } from '#/ui/kit/text/AdLabel'
import { TONES } from '#/ui/kit/tones'
import type { AdCreative } from './creatives'
import { PromoArt } from './PromoArt'

interface AdCardProps {
  creative: AdCreative
  disabled?: boolean
  className?: string
  ref?: Ref<HTMLButtonElement>
}

/** An advertisement as a card. The whole card is one button. */
export function AdCard({ creative, disabled, className, ref }: AdCardProps) {
  const t = useT()
  const { art, photo, fallback, tone = 'info', title, body, cta, onClick } = creative
  return (
    <PlainButton
      ref={ref}
      disabled={disabled}
      aria-label={[t('ads.label'), title, body, cta].filter(Boolean).join('. ')}
      className={cn(
        TONES[tone],
        '@container relative block min-h-33 w-full overflow-hidden rounded-card border border-line bg-tone-soft text-start transition-transform duration-150 ease-kv active:scale-[0.985]',
        className,
      )}
      feel="select"
      onClick={() => onClick?.()}
    >
      <span className="absolute inset-y-0 end-0 w-[48%]">
        <PromoArt bleed centerArt art={art} photo={photo} fallback={fallback} tone={tone} />
      </span>
      <span className="relative flex min-h-[inherit] w-[54%] flex-col items-start justify-center gap-1 py-4 ps-4">
        <AdLabel>{t('ads.label')}</AdLabel>
        <span className="h3 line-clamp-2">{title}</span>
        {body && <span className="tiny hidden text-ink-muted @min-[260px]:line-clamp-2">{body}</span>}
        {cta && <span className="tiny mt-1 rounded-full bg-tone-fill px-3 py-1 font-bold text-on-tone">{cta}</span>}
      </span>
    </PlainButton>
  )
}
