import { Heart, MapPin, Maximize2, Users } from 'lucide-react'
import { type ReactNode, type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useFlavor } from '#/core/access/flavor'
import { haptic } from '#/core/device/haptics'
import { useList, useNum, usePercent, usePick, useT } from '#/core/i18n/hooks'
import { useDistanceText } from '#/core/text/distance'
import type { Person } from '#/people/person'
import { PersonName } from '#/ui/identity/PersonName'
import { Photo } from '#/ui/identity/Photo'
import { hasReducedMotion } from '#/ui/kit/animation/useReducedMotion'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { PhotoViewer, type ShownPhoto } from '#/ui/kit/pictures/PhotoViewer'
import { OverChip } from '#/ui/kit/text/OverChip'
import { type CardPlace, leavingCardPlace, showPageCard } from './cardMorph'
import { usePhotoPaging } from './usePhotoPaging'

/** In landscape, the photo keeps its aspect ratio and the text is beside it. */
const ASIDE = {
  card: '[@media(max-height:520px)]:h-[76dvh]',
  photo: '[@media(max-height:520px)]:end-auto [@media(max-height:520px)]:w-[84dvh]',
  words: '[@media(max-height:520px)]:start-[calc(84dvh+20px)]',
}

/** The photo opens when the user pulls it down by this distance at the top of the page. */
const PULL_PX = 92
const SLOP_PX = 8

interface PersonCardProps {
  person: Person
  distanceKm?: number | null
  /** Only the photos that the user may see. */
  photos: readonly string[]
  /** Content for the upper corner, such as a menu button. */
  corner?: ReactNode
  /** The card is covered by a screen's header. */
  underHeader?: boolean
  /** More chips between the others. */
  extra?: ReactNode
  /** Fills the available height. */
  fill?: boolean
  /** Where the card was on the screen before. It grows from there. */
  from?: CardPlace | null
  /** The scrolling element around it. If set, pulling down at the very top opens the photo. */
  scroller?: RefObject<HTMLElement | null>
  className?: string
}

/** A person's photos across the full width, with their name and details. The line at the bottom shows the match in percent. */
export function PersonCard({ person, distanceKm, photos, corner, underHeader, extra, fill, from, scroller, className }: PersonCardProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const percent = usePercent()
  const list = useList()
  const distance = useDistanceText()
  const { around } = useFlavor()
  const { index, showPhoto, swipe } = usePhotoPaging(photos.length)
  const [viewed, setViewed] = useState<ShownPhoto | null>(null)
  const card = useRef<HTMLDivElement>(null)
  useGrowAnimation(card, from)
  useReturnAnimation(card, person.id, { isPage: underHeader, isSheet: fill })

  const photo = photos[index] || person.fallback || null
  const place = around && list([pick(person.city), person.area && pick(person.area)]).trim()

  function openPhoto(): void {
    const image = card.current?.querySelector('img')
    if (!photo || viewed || !image) return
    haptic('light')
    const [w, h] = [image.naturalWidth || 1024, image.naturalHeight || 1024]
    setViewed({ src: photo, w, h, from: card.current!.getBoundingClientRect(), alt: person.name })
  }

  usePullDown(card, scroller, openPhoto)

  return (
    <>
      <section
        ref={card}
        data-theme="dark"
        className={cn(
          'relative isolate shrink-0 touch-pan-y overflow-hidden bg-surface-3 text-white',
          // In landscape, there is more than the photo on the screen.
          fill ? 'min-h-93 flex-1' : `h-[max(372px,min(117vw,66dvh))] max-h-110 ${ASIDE.card}`,
          className,
        )}
      >
        <div className={cn('absolute inset-0', !fill && ASIDE.photo)} {...swipe}>
          <Photo src={photo} art={person.fallback} eager className="[&_img]:object-[50%_20%]" />
          <span className="absolute inset-0 bg-[linear-gradient(rgb(0_0_0/0.25),transparent_30%_50%,rgb(0_0_0/0.6)_68%,rgb(0_0_0/0.85))]" />
          {/* Hidden from screen readers, because the button below does the same. So a tap must not focus it. */}
          {photo && (
            <PlainButton
              tabIndex={-1}
              aria-hidden="true"
              className="absolute inset-0"
              onMouseDown={(event) => event.preventDefault()}
              onClick={openPhoto}
            />
          )}
        </div>

        {photos.length > 1 && (
          <div className="absolute inset-x-4 flex gap-1.5" style={{ top: underHeader ? 'calc(var(--kv-safe-top) + 3px)' : 18 }}>
            {photos.map((src, k) => (
              <PlainButton
                key={src}
                aria-label={t('profile.photo.n', { n: num(k + 1) })}
                aria-current={k === index}
                className={cn(
                  'hit h-[3px] flex-1 rounded-full transition-colors duration-200',
                  k === index ? 'bg-white/95' : 'bg-white/32',
                )}
                onClick={() => showPhoto(k)}
              />
            ))}
          </div>
        )}
        {corner && <div className="absolute end-4 top-8">{corner}</div>}

        <div className={cn('pointer-events-none absolute inset-x-4.5 bottom-5', !fill && ASIDE.words)}>
          <h2 className="flex min-w-0 items-center font-bold text-[28px] leading-10 drop-shadow-[0_1px_2px_rgb(0_0_0/0.6)]">
            <PersonName person={person} className="*:whitespace-normal *:[text-align:-webkit-match-parent]">
              {around && person.age > 0 && <span className="font-normal">{num(person.age)}</span>}
            </PersonName>
          </h2>
          {place && (
            <p className="small mt-1 flex items-center gap-1.5 drop-shadow-[0_1px_2px_rgb(0_0_0/0.6)]">
              <MapPin size={15} aria-hidden="true" />
              {place}
            </p>
          )}
          <div className="mt-2.5 flex items-end gap-1.5">
            {/* Below the name, because each additional line would cover more of the face. */}
            <div className="flex min-w-0 flex-1 flex-wrap gap-1.5">
              {around && person.match > 0 && (
                <span className="tone-love tiny flex min-h-7 shrink-0 items-center gap-1.5 rounded-full bg-tone-fill px-2.5 font-bold text-on-tone shadow-glow-tone">
                  <Heart size={12} fill="currentColor" aria-hidden="true" />
                  {percent(person.match)} {t('profile.matchShort')}
                </span>
              )}
              {extra}
              {around && distanceKm != null && <OverChip>{distance(distanceKm)}</OverChip>}
              {person.mutual > 0 && (
                <OverChip>
                  <Users size={13} aria-hidden="true" />
                  {num(person.mutual)} {t('around.mutual', { n: person.mutual })}
                </OverChip>
              )}
            </div>
            {photo && (
              <PlainButton
                aria-label={t('profile.photo.open')}
                className="over-photo hit pointer-events-auto grid size-8.5 shrink-0 place-items-center rounded-full"
                onClick={openPhoto}
              >
                <Maximize2 size={15} aria-hidden="true" />
              </PlainButton>
            )}
          </div>
        </div>
        {around && (
          <span aria-hidden="true" className="absolute inset-x-0 bottom-0 h-1 bg-white/16">
            <span
              className="block h-full rounded-e-full bg-linear-to-r from-brand to-love shadow-glow-tone rtl:bg-linear-to-l"
              style={{ width: `${person.match}%` }}
            />
          </span>
        )}
      </section>
      <PhotoViewer photo={viewed} onClose={() => setViewed(null)} />
    </>
  )
}

/** Calls `onPull` when the element is pulled down at the top of the page. */
function usePullDown(card: RefObject<HTMLElement | null>, scroller: RefObject<HTMLElement | null> | undefined, onPull: () => void): void {
  const pulled = useEffectEvent(onPull)
  useEffect(() => {
    const element = card.current
    if (!element || !scroller) return
    const ended = new AbortController()
    let moves = new AbortController()

    function handleTouchStart({ touches }: TouchEvent): void {
      moves.abort()
      if (touches.length > 1 || scroller!.current!.scrollTop > 0) return
      moves = new AbortController()
      const { clientX: x, clientY: y } = touches[0]!
      const handleTouchMove = (event: TouchEvent) => {
        const [across, down] = [Math.abs(event.touches[0]!.clientX - x), event.touches[0]!.clientY - y]
        if (event.touches.length > 1 || across > Math.max(SLOP_PX, down) || down < -SLOP_PX) return moves.abort()
        // Otherwise the browser takes the touch for scrolling.
        if (down > SLOP_PX && event.cancelable) event.preventDefault()
        if (down <= PULL_PX) return
        moves.abort()
        pulled()
      }
      // Only during a touch, because a listener that may prevent scrolling slows it down.
      element!.addEventListener('touchmove', handleTouchMove, { passive: false, signal: moves.signal })
    }

    element.addEventListener('touchstart', handleTouchStart, { passive: true, signal: ended.signal })
    return () => {
      ended.abort()
      moves.abort()
    }
  }, [card, scroller])
}

const MORPH = { duration: 360, easing: 'cubic-bezier(0.22, 1, 0.36, 1)' }

/** Animates the card from its previous position on the screen. */
function useGrowAnimation(card: RefObject<HTMLElement | null>, from: CardPlace | null | undefined): void {
  const [first] = useState(from)
  useLayoutEffect(() => {
    const element = card.current
    if (!element || !first || hasReducedMotion()) return
    const { top, height } = element.getBoundingClientRect()
    const start = { height: `${first.height}px`, translate: `0 ${first.top - top}px`, marginBottom: `${height - first.height}px` }
    element.animate([start, {}], MORPH)
  }, [card, first])
}

/** When the user leaves the page, its card moves back into the sheet from which it came. */
function useReturnAnimation(
  card: RefObject<HTMLElement | null>,
  id: number,
  { isPage, isSheet }: { isPage?: boolean; isSheet?: boolean },
): void {
  useLayoutEffect(() => (isPage ? showPageCard(id, card.current!) : undefined), [card, id, isPage])
  useLayoutEffect(() => {
    const element = card.current!
    const page = isSheet && !hasReducedMotion() ? leavingCardPlace(id) : null
    if (!page) return
    const { top, height } = element.getBoundingClientRect()
    const start = { translate: `0 ${page.top - top}px`, clipPath: `inset(0 0 ${Math.max(0, height - page.height)}px)` }
    element.animate([start, { clipPath: 'inset(0)' }], MORPH)
    // Finish the sheet's own animation, so that it doesn't slide in from below.
    queueMicrotask(() => {
      for (const part of element.closest('[data-layer]')?.children ?? []) for (const move of part.getAnimations()) move.finish()
    })
  }, [card, id, isSheet])
}
