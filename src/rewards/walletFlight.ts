/*
 * Shows a reward reaching the wallet: eight pictures fly in an arc from where the reward is
 * displayed to the balance in the header, which pulses when the first one lands. `flyRewards`
 * announces the amounts and starts one flight for each currency through `flyToWallet`. Where a
 * flight isn't possible or wanted, the pulse alone remains. The pictures live in a temporary layer
 * over the page, which removes itself.
 */
import { haptic } from '#/core/device/haptics'
import { prefersReducedMotion } from '#/core/device/mediaQueries'
import { formatNum } from '#/core/i18n/format'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { playSfx } from '#/core/sound/sfx'
import { clamp } from '#/lib/clamp'
import { WALLET_ART } from '#/ui/kit/currency/walletArt'
import { announce } from '#/ui/kit/notices/announce'
import type { Reward } from './reward'

type Currency = 'coin' | 'gem'

const COUNT = 8
const FLY_MS = 620
const STAGGER_MS = 42
const SECOND_MS = 260

/** The balance in a screen's header, marked with `data-kv-wallet="coin"` or `"gem"`. */
const walletChipOf = (currency: Currency): HTMLElement | null => document.querySelector(`[data-kv-wallet="${currency}"]`)

export function pulseWalletChip(currency: Currency): void {
  const scales = [
    [1, 0],
    [1.26, 0.38],
    [0.97, 0.72],
    [1, 1],
  ]
  walletChipOf(currency)?.animate(
    scales.map(([scale, offset]) => ({ scale: String(scale), offset })),
    { duration: 460, easing: 'cubic-bezier(0.22, 1, 0.36, 1)' },
  )
}

const randomOffset = (spread: number) => (Math.random() * 2 - 1) * spread

/** Animates coins or gems from their picture to the balance in the header. It changes only transforms, so the page needs no new layout. */
export function flyToWallet(source: Pick<Element, 'getBoundingClientRect'> | null | undefined, currency: Currency, lite = false): void {
  const chip = walletChipOf(currency)
  // Without a chip, the pulse does nothing, and only the haptic remains.
  if (!source || !chip || lite || prefersReducedMotion()) {
    pulseWalletChip(currency)
    haptic('reward')
    return
  }
  const from = source.getBoundingClientRect()
  const to = chip.getBoundingClientRect()
  // A width of 0 means that the element isn't laid out, so its position can't serve as a start or
  // an end.
  if (!from.width || !to.width) {
    pulseWalletChip(currency)
    return
  }

  const layer = document.createElement('div')
  layer.setAttribute('aria-hidden', 'true')
  layer.style.cssText = 'position:fixed;inset:0;z-index:80;overflow:hidden;pointer-events:none;contain:strict'
  const size = clamp(from.width, 18, 34)
  // `x` and `y` are the centre of the piece. Scaling happens around that centre, so it stays on
  // the path at each size.
  const getTransform = (x: number, y: number, scale: number) =>
    `translate(${(x - size / 2).toFixed(1)}px,${(y - size / 2).toFixed(1)}px) scale(${scale})`
  const end = [to.left + to.width / 2, to.top + to.height / 2] as const
  let landed = 0
  const handleLanding = () => {
    // The first landing gives the feedback once for the whole group, and the eighth removes the
    // layer.
    if (landed++ === 0) {
      pulseWalletChip(currency)
      haptic('reward')
      playSfx('coin')
    }
    if (landed === COUNT) layer.remove()
  }

  const flights = Array.from({ length: COUNT }, (_, k) => {
    // Runs from -1 for the first piece to 1 for the last, so they start up to 34 px left and right
    // of the centre, plus the random offset.
    const spread = (k / (COUNT - 1) - 0.5) * 2
    const x = from.left + from.width / 2 + 34 * spread + randomOffset(13)
    const y = from.top + from.height / 2 + randomOffset(11)
    const piece = document.createElement('img')
    piece.src = WALLET_ART[currency === 'coin' ? 'coin' : 'diamond']
    piece.style.cssText = `position:absolute;left:0;top:0;width:${size}px;height:${size}px;will-change:transform`
    layer.append(piece)
    // The top of the arc, 90 to 140 px above the higher one of start and end, as y grows
    // downwards.
    const turnY = Math.min(y, end[1]) - 90 - Math.random() * 50
    const keys = [
      { transform: getTransform(x, y, 1), opacity: 1 },
      { transform: getTransform((x + end[0]) / 2 + 40 * spread, turnY, 1.12), opacity: 1, offset: 0.45 },
      { transform: getTransform(...end, 0.34), opacity: 0.9 },
    ]
    // Returned as a function, so that no piece starts before the layer is in the document. `fill:
    // 'both'` holds a waiting piece at its first keyframe; without it, the last one would sit in
    // the top left corner for 7 × 42 = 294 ms.
    return () => {
      const flight = piece.animate(keys, {
        duration: FLY_MS,
        delay: STAGGER_MS * k,
        easing: 'cubic-bezier(0.34, 0.02, 0.24, 1)',
        fill: 'both',
      })
      flight.onfinish = () => {
        piece.remove()
        handleLanding()
      }
    }
  })
  document.body.append(layer)
  // The last piece lands after 294 + 620 = 914 ms, before the timeout below at 1356 ms.
  for (const start of flights) start()
  // Removes the layer even if the browser doesn't report the end of the animations.
  setTimeout(() => layer.remove(), FLY_MS + STAGGER_MS * COUNT + 400)
}

/** Lets the coins and gems of a reward fly to the wallet from their pictures in `box`, and announces them to screen readers. */
export function flyRewards(box: Element | null, rewards: readonly Reward[], lite = false): void {
  // Several rewards of one currency share a flight, but each is announced with its own amount.
  const given = (['coin', 'gem'] as const).filter((currency) => rewards.some(({ kind, amount = 0 }) => kind === currency && amount > 0))
  const locale = getLocale()
  const announcements = rewards.flatMap(({ kind, amount = 0 }) =>
    (kind === 'coin' || kind === 'gem') && amount > 0 ? translate(locale, `reward.landed.${kind}`, { n: formatNum(amount, locale) }) : [],
  )
  if (announcements.length) announce(announcements.join('. '))
  given.forEach((currency, k) => {
    // The second one starts later, when the sheet with the pictures may have closed.
    const place = box?.querySelector(`[data-kv-fly="${currency}"]`)?.getBoundingClientRect()
    // Passes on the rectangle measured above instead of the element, which may be gone by then.
    // Without a picture, `place` is undefined and the chip only pulses.
    const flyCurrency = () => flyToWallet(place && { getBoundingClientRect: () => place }, currency, lite)
    if (k) setTimeout(flyCurrency, SECOND_MS)
    else flyCurrency()
  })
}
