import { ChevronRight, Info } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import type { AdCreative } from '#/rewards/ads/creatives'
import { PROMO_ART } from '#/rewards/ads/promoPictures'
import { ToyArt } from '#/rewards/ToyArt'
import { Button } from '#/ui/kit/buttons/Button'
import { AdLabel } from '#/ui/kit/text/AdLabel'

/** An ad among the cards. */
export function HouseAdCard({ ad, top }: { ad: AdCreative; top: boolean }) {
  const t = useT()
  const { art, photo, brand, title, body, cta, onClick } = ad
  return (
    <div className="absolute inset-0 flex flex-col items-center bg-surface px-5 pt-4 pb-14 text-center">
      <div className="flex w-full items-center justify-between text-ink-faint">
        <AdLabel>{t('ads.label')}</AdLabel>
        <Info size={18} aria-hidden="true" />
      </div>
      <div className="ad-rings grid min-h-0 w-full flex-1 grid-rows-1 place-items-center">
        <ToyArt
          src={photo ?? PROMO_ART[art]}
          size={116}
          eager
          className="max-h-full"
          fallback={<Info size={72} strokeWidth={1.4} className="text-brand" />}
        />
      </div>
      {brand && <p className="tiny font-bold text-brand">{brand}</p>}
      <h2 className="h2 text-balance">{title}</h2>
      {body && <p className="small line-clamp-2 text-ink-muted">{body}</p>}
      {cta && (
        <span data-still className="mt-3 w-full">
          <Button
            block
            tabIndex={top ? undefined : -1}
            variant="tonal"
            trailing={<ChevronRight size={18} className="mirror" />}
            onClick={(event) => {
              event.stopPropagation()
              onClick?.()
            }}
          >
            {cta}
          </Button>
        </span>
      )}
    </div>
  )
}
