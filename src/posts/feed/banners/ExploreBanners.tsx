import { ChevronRight, Eye } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { scrollBehavior, usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { usePerfMode } from '#/core/device/perfMode'
import { useNum, useT } from '#/core/i18n/hooks'
import { Glare } from '#/ui/kit/animation/Glare'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { BannerScene } from './BannerScene'
import { type BannerRun, type ExploreBanner, useExploreBanners } from './useExploreBanners'
import './banners.css'

const BANNER_ADVANCE_MS = 3600

interface ExploreBannersProps {
  active: boolean
  onRun: (run: BannerRun) => unknown
}

/** Large banners that lead to other parts of the app. If the user doesn't scroll the strip, it moves on once by itself. */
export function ExploreBanners({ active, onRun }: ExploreBannersProps) {
  const t = useT()
  const num = useNum()
  const banners = useExploreBanners(active)
  const still = usePrefersReducedMotion()
  const lite = usePerfMode() === 'lite'
  const strip = useRef<HTMLDivElement>(null)
  const [index, setIndex] = useState(0)
  const moved = useRef(false)

  function scrollToBanner(banner: number): void {
    const element = strip.current!
    moved.current = true
    const onward = getComputedStyle(element).direction === 'rtl' ? -1 : 1
    element.scrollTo({ left: onward * banner * element.clientWidth, behavior: scrollBehavior() })
  }

  const showNextBanner = useEffectEvent(() => {
    if (!moved.current && banners.length > 1) scrollToBanner(1)
  })
  useEffect(() => {
    if (!active || still) return
    const timer = setTimeout(() => showNextBanner(), BANNER_ADVANCE_MS)
    return () => clearTimeout(timer)
  }, [active, still])

  return (
    <section className="@container">
      <Scroller
        ref={strip}
        fade={false}
        className="flex snap-x snap-mandatory gap-2 px-4"
        onScroll={({ currentTarget: { scrollLeft, clientWidth } }) => {
          if (scrollLeft) moved.current = true
          setIndex(Math.round(Math.abs(scrollLeft) / Math.max(1, clientWidth)))
        }}
      >
        {banners.map((banner, k) => (
          <ExploreBannerCard key={banner.key} banner={banner} glare={active && !lite && k === index} onRun={onRun} />
        ))}
      </Scroller>
      <div className="mt-2 flex h-2 items-center justify-center gap-1.5">
        {banners.map(({ key }, k) => (
          <PlainButton
            key={key}
            aria-label={t('explore.banner.dot', { n: num(k + 1) })}
            aria-current={k === index || undefined}
            className={cn('hit h-[3px] rounded-full transition-all duration-200', k === index ? 'w-4 bg-brand' : 'w-[3px] bg-line-strong')}
            onClick={() => scrollToBanner(k)}
          />
        ))}
      </div>
    </section>
  )
}

interface ExploreBannerCardProps {
  banner: ExploreBanner
  /** Moves a highlight across the banner. */
  glare: boolean
  onRun: (run: BannerRun) => unknown
}

function ExploreBannerCard({ banner, glare, onRun }: ExploreBannerCardProps) {
  const { key, run, tone, now, title, sub, cta, faces } = banner
  return (
    <PlainButton
      className={cn(
        'banner relative shrink-0 snap-center overflow-hidden text-start text-white transition-transform duration-150 ease-kv active:scale-[0.98]',
        tone === 'gold' ? 'is-gold' : 'is-diamond',
      )}
      feel="medium"
      onClick={() => onRun(run)}
    >
      <BannerScene scene={key} faces={faces} />
      {glare && <Glare duration={900} delay={160} color="rgb(255 255 255 / 0.35)" />}
      <span className="relative flex min-h-37 w-[57%] flex-col items-start px-4 py-3.5">
        {now && (
          <span className="tiny inline-flex min-h-6 max-w-full items-center gap-1.5 rounded-full bg-black/35 px-2.5 font-medium tabular-nums">
            {now.kind === 'seen' ? (
              <Eye aria-hidden="true" size={13} className="shrink-0" />
            ) : (
              <span aria-hidden="true" className="size-[7px] shrink-0 rounded-full bg-[#4fe0a1] ring-3 ring-[#4fe0a1]/25" />
            )}
            <span className="truncate">{now.text}</span>
          </span>
        )}
        <span className="mt-1.5 line-clamp-2 font-bold text-[20px] leading-[28px]">{title}</span>
        {/* May extend into the margin, which it needs on a narrow phone. */}
        <span className="tiny -me-4 mb-1.5 self-stretch truncate opacity-90">{sub}</span>
        <span className="small mt-auto inline-flex min-h-8.5 items-center gap-1 rounded-full bg-[#16132a] ps-3.5 pe-2.5 font-bold">
          {cta}
          <ChevronRight aria-hidden="true" size={15} strokeWidth={2.4} className="mirror" />
        </span>
      </span>
    </PlainButton>
  )
}
