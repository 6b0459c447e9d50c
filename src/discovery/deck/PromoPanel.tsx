import { ChevronDown, X } from 'lucide-react'
import { type PointerEvent, type ReactNode, use, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { InFrontContext } from '#/core/device/inFront'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { useDir, useNum, useT } from '#/core/i18n/hooks'
import { clamp } from '#/lib/clamp'
import { type PointerSample, speedFrom } from '#/lib/speedFrom'
import { AdCard } from '#/rewards/ads/AdCard'
import { useAdsConfigStore } from '#/rewards/ads/adsConfigStore'
import { useAdSlot } from '#/rewards/ads/creatives'
import { animate } from '#/ui/kit/animation/animate'
import { type MotionStyle, motion } from '#/ui/kit/animation/motion'
import type { MotionValue } from '#/ui/kit/animation/motionValue'
import { EASE_KV } from '#/ui/kit/animation/transitions'
import { useMotionValue, useTransform } from '#/ui/kit/animation/useMotionValue'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { PromoSlide } from './PromoSlide'
import './promo.css'

const HANDLE = 40
const BODY = 112
const DRAG_FROM = 3
const COMMIT = 44
/** In px per ms. */
const COMMIT_SPEED = 0.5
const OVERDRAG = 0.3
const MOVE = { duration: 0.3, ease: EASE_KV }
const SWIPE = { least: 16, steepness: 1.5 }

interface PromoPanelProps {
  open: boolean
  onClose: () => void
  /** Whether the panel starts unfolded. */
  startsExpanded: boolean
  hint: string | null
  /** How far the user drags it from its position, from −1 to 1. */
  pull: MotionValue<number>
  /** Height that it takes from the cards, in px. */
  shift: MotionValue<number>
}

/** Offers below the cards, which the user can pull up, push down and close. */
export function PromoPanel({ open, onClose, startsExpanded, hint, pull, shift }: PromoPanelProps) {
  const t = useT()
  const still = usePrefersReducedMotion()
  const [expanded, setExpanded] = useState(startsExpanded)
  const [body, setBody] = useState(BODY)
  const content = useRef<HTMLDivElement>(null)
  const y = useMotionValue(startsExpanded ? 0 : BODY)
  const clip = useTransform(() => `inset(${y.get()}px 0 0 round 22px)`)
  const drag = useRef<{ startY: number; last: PointerSample; speed: number; moved: boolean } | null>(null)
  const dragged = useRef(false)
  const painted = useRef(false)

  const rest = !open ? HANDLE + body : expanded ? 0 : body
  const takenHeight = open && expanded ? body : 0
  const animateToPlace = useEffectEvent(() => {
    const move = painted.current && !still ? MOVE : { duration: 0 }
    painted.current = true
    return [animate(y, rest, move), animate(shift, takenHeight, move)]
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: moves the panel when its position changes
  useLayoutEffect(() => {
    const moves = animateToPlace()
    return () => moves.forEach((move) => void move.stop())
  }, [rest, takenHeight])
  useLayoutEffect(() => {
    const sizes = new ResizeObserver(() => setBody(content.current?.offsetHeight || BODY))
    sizes.observe(content.current!)
    return () => sizes.disconnect()
  }, [])

  function startDrag(event: PointerEvent): void {
    dragged.current = false
    if (!open || (event.target as Element).closest('button')) return
    drag.current = { startY: event.clientY, last: event.nativeEvent, speed: 0, moved: false }
    event.currentTarget.setPointerCapture(event.pointerId)
  }
  function continueDrag({ nativeEvent }: PointerEvent): void {
    const now = drag.current
    if (!now) return
    const { clientY, timeStamp } = nativeEvent
    const by = clientY - now.startY
    if (!now.moved && Math.abs(by) < DRAG_FROM) return
    now.moved = true
    const from = speedFrom(nativeEvent, now.last)
    now.speed = (clientY - from.clientY) / Math.max(1, timeStamp - from.timeStamp)
    now.last = nativeEvent
    const to = rest + by
    y.set(to < 0 ? to * OVERDRAG : Math.min(to, HANDLE + body))
    pull.set(clamp((y.get() - rest) / body, -1, 1))
  }
  function closePanel(): void {
    haptic('light')
    onClose()
  }
  function endDrag(): void {
    const now = drag.current
    drag.current = null
    if (!now?.moved) return
    dragged.current = true
    animate(pull, 0, MOVE)
    const by = now.last.clientY - now.startY
    const down = by > COMMIT || now.speed > COMMIT_SPEED
    const up = by < -COMMIT || now.speed < -COMMIT_SPEED
    if (expanded ? down : up) {
      haptic('light')
      setExpanded(!expanded)
    } else if (!expanded && down) closePanel()
    else animate(y, rest, MOVE)
  }
  const toggleExpanded = () => {
    haptic('light')
    setExpanded(!expanded)
  }

  return (
    <motion.section aria-label={t('promo.title')} inert={!open} className="promo-panel" style={{ clipPath: clip } as MotionStyle}>
      <motion.div style={{ y }} className="glass rounded-[22px]">
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the buttons in it do the same */}
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: the buttons in it do the same */}
        <div
          className="promo-handle"
          onPointerDown={startDrag}
          onPointerMove={continueDrag}
          onPointerUp={endDrag}
          onPointerCancel={endDrag}
          onClick={() => !expanded && !dragged.current && toggleExpanded()}
        >
          <b className="small shrink-0">{t('promo.title')}</b>
          {hint && <span aria-hidden="true" className="size-0.75 shrink-0 rounded-full bg-ink-faint" />}
          <span className="tiny min-w-0 flex-1 truncate text-ink-muted">{hint}</span>
          <HandleButton label={t(expanded ? 'promo.collapse' : 'promo.expand')} pressed={expanded} onClick={toggleExpanded}>
            <ChevronDown size={18} className={cn('transition-transform duration-300', !expanded && 'rotate-180')} />
          </HandleButton>
          <HandleButton label={t('promo.close')} onClick={closePanel}>
            <X size={18} />
          </HandleButton>
        </div>
        <div ref={content} inert={!expanded} className="px-2 pb-2">
          <Offers active={open && expanded} />
        </div>
      </motion.div>
    </motion.section>
  )
}

interface HandleButtonProps {
  label: string
  pressed?: boolean
  onClick: () => void
  children: ReactNode
}

const HandleButton = ({ label, pressed, onClick, children }: HandleButtonProps) => (
  <PlainButton
    aria-label={label}
    aria-pressed={pressed}
    className="hit grid size-7 shrink-0 place-items-center text-ink-muted"
    onClick={(event) => {
      event.stopPropagation()
      onClick()
    }}
  >
    {children}
  </PlainButton>
)

/** The offers as slides, one at a time. */
function Offers({ active }: { active: boolean }) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const rtl = useDir() === 'rtl'
  const box = useRef<HTMLDivElement>(null)
  const isInFront = use(InFrontContext)
  const areLoaded = useAdsConfigStore(({ doc }) => doc !== null)
  const [showsAds, setShowsAds] = useState(areLoaded)
  // On a new phone, the ads load later than the page. An ad mustn't replace the offer that the user is about to tap.
  if (showsAds !== areLoaded && !(active && isInFront)) setShowsAds(areLoaded)
  const ad = useAdSlot(showsAds ? 'around.promo.slide' : '', box)
  const [index, setIndex] = useState(0)
  const from = useRef<{ x: number; y: number } | null>(null)
  const swiped = useRef(false)

  const handleTap = (run: () => void) => () => {
    if (swiped.current) return
    haptic('light')
    run()
  }
  const slides =
    ad?.kind === 'card'
      ? [
          <AdCard
            key="ad"
            creative={{ ...ad, body: undefined, cta: undefined, onClick: handleTap(() => ad.onClick?.()) }}
            disabled={!active}
            className="min-h-26! h-26"
          />,
        ]
      : [<PromoSlide key="wheel" disabled={!active} onTap={handleTap(() => navigate('/wheel'))} />]
  const shown = Math.min(index, slides.length - 1)

  function showSlide(to: number): void {
    const next = clamp(to, 0, slides.length - 1)
    if (next === shown) return
    haptic('select')
    setIndex(next)
  }
  const endSwipe = useEffectEvent(({ clientX, clientY }: globalThis.PointerEvent) => {
    const start = from.current
    from.current = null
    if (!start) return
    const dx = clientX - start.x
    if (Math.abs(dx) < SWIPE.least || Math.abs(clientY - start.y) > SWIPE.steepness * Math.abs(dx)) return
    swiped.current = true
    showSlide(shown + (dx < 0 !== rtl ? 1 : -1))
  })
  useEffect(() => {
    const handlePointerUp = (event: globalThis.PointerEvent) => endSwipe(event)
    addEventListener('pointerup', handlePointerUp)
    return () => removeEventListener('pointerup', handlePointerUp)
  }, [])

  return (
    <>
      <div
        ref={box}
        className="overflow-hidden rounded-[16px]"
        onPointerDown={({ clientX, clientY }) => {
          swiped.current = false
          from.current = { x: clientX, y: clientY }
        }}
      >
        <div className="promo-slides" style={{ transform: `translateX(${(rtl ? 1 : -1) * shown * 100}%)` }}>
          {slides}
        </div>
      </div>
      {slides.length > 1 && (
        <div className="flex justify-center gap-1.5 pt-2">
          {slides.map(({ key }, k) => (
            <PlainButton
              key={key}
              aria-label={t('promo.dot', { n: num(k + 1) })}
              aria-current={k === shown}
              className={cn('hit h-1.5 rounded-full transition-all', k === shown ? 'w-4 bg-brand' : 'w-1.5 bg-line-strong')}
              onClick={() => showSlide(k)}
            />
          ))}
        </div>
      )}
    </>
  )
}
