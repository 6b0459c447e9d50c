/*
 * Draws the illustrations for empty and error states as inline SVG, without image files. Each
 * exported component hands Drawing a function; Drawing sets up the frame and the gradients, then
 * calls that function with references to them and places the result above a soft glow. Large
 * shapes take those gradients, while stars, dots and faint lines read CSS variables and so follow
 * the page's colours. Nothing here keeps state or takes props from outside, so a drawing looks the
 * same wherever it is rendered under the same variables.
 */
import { type ReactNode, useId } from 'react'

/**
 * The values are `url(#…)` references and not colours, so they work as `fill` or `stroke` but
 * can't be mixed or put into a gradient stop. Each one points into the `defs` of the Drawing that
 * passed it, so a drawing should use only the paints it was handed.
 */
interface Paints {
  /**
   * Violet to blue, from the upper left to the lower right corner. The gradient is measured on the
   * box of each shape, so a small shape runs through the whole range just as a large one does.
   */
  night: string
  /**
   * Pale yellow to orange, steeper than the others. It also serves as a stroke, and there the line
   * needs a box with both width and height: the handle in NothingFound covers 34 by 34 units, but
   * an exactly horizontal or vertical line would have an empty box and not be painted at all.
   */
  gold: string
  /**
   * Pink to red. The heart in FirstHello uses the end colour `#ee3459` directly, so a change to
   * this gradient has to be repeated there.
   */
  love: string
  /**
   * Violet that fades to full transparency at the rim, so the disc behind a picture has no visible
   * edge on any background.
   */
  glow: string
}

/** All drawings share one view box, one light from the upper left, and one set of paints. */
function Drawing({ children }: { children: (paints: Paints) => ReactNode }) {
  // Ids count for the whole document, not for one SVG. With fixed ids, two drawings on a page
  // would share the gradients of the first, and shapes in the second could lose their fill when
  // the first is removed or hidden.
  const id = useId()
  // The name must match the ending of an id in `defs`: if the id is `a1`, `night` becomes
  // `url(#a1night)`. A name without a gradient raises no error; the shape just isn't filled.
  const paint = (name: string) => `url(#${id}${name})`
  // SVG paints in document order, so the glow has to come before the children or it would tint
  // them. Its circle spans 22 to 198 across and 4 to 180 down, which just touches the lower edge
  // of the view box. The round caps are inherited by every stroke inside; they turn the 1 unit
  // dashes in FirstHello into dots. Since the whole picture is hidden from screen readers, the
  // text beside it has to carry the meaning.
  return (
    <svg viewBox="0 0 220 180" width="220" height="180" aria-hidden="true" strokeLinecap="round" strokeLinejoin="round">
      <defs>
        <linearGradient id={`${id}night`} x2="1" y2="1">
          <stop stopColor="#8f6bff" />
          <stop offset="1" stopColor="#2f4df0" />
        </linearGradient>
        <linearGradient id={`${id}gold`} x1=".2" x2=".8" y2="1">
          <stop stopColor="#ffe9a8" />
          <stop offset="1" stopColor="#f0a52b" />
        </linearGradient>
        <linearGradient id={`${id}love`} x2="1" y2="1">
          <stop stopColor="#ff8fa6" />
          <stop offset="1" stopColor="#ee3459" />
        </linearGradient>
        <radialGradient id={`${id}glow`}>
          <stop stopColor="#8f6bff" stopOpacity=".42" />
          <stop offset="1" stopColor="#8f6bff" stopOpacity="0" />
        </radialGradient>
      </defs>
      <circle cx="110" cy="92" r="88" fill={paint('glow')} />
      {children({ night: paint('night'), gold: paint('gold'), love: paint('love'), glow: paint('glow') })}
    </svg>
  )
}

/**
 * The path is a four-pointed star that reaches from -1 to 1 around the origin. Transforms apply
 * from right to left, so it is scaled first and then moved: `x` and `y` are its centre, and `size`
 * is the distance from there to a tip. With x 55, y 50 and size 11 it covers 44 to 66 across and
 * 39 to 61 down. In the other order, the position would be multiplied by the size too.
 */
const Star = ({ x, y, size = 10 }: { x: number; y: number; size?: number }) => (
  <path d="M0-1 .27-.27 1 0 .27.27 0 1-.27.27-1 0-.27-.27z" transform={`translate(${x} ${y}) scale(${size})`} fill="var(--kv-gold-metal)" />
)

/** No notifications: a bell that sleeps on the moon. */
export const SleepingBell = () => (
  <Drawing>
    {({ night, gold }) => (
      <>
        <path d="M150 25a66 66 0 1 0 32 96A54 54 0 0 1 150 25z" fill={night} />
        <g transform="rotate(14 128 89)">
          <path d="M128 49c20 0 28 15 28 32 0 15 4 22 10 28H90c6-6 10-13 10-28 0-17 8-32 28-32z" fill={gold} />
          <circle cx="128" cy="47" r="5" fill="#f0a52b" />
          <path d="M118 113a10 10 0 0 0 20 0z" fill="#c47a10" />
          <path d="M110 79c0-10 4-17 11-19" stroke="#fff" strokeWidth="4.5" fill="none" opacity=".8" />
        </g>
        <path d="M168 63h10l-10 12h10M184 41h7l-7 9h7" fill="none" stroke="var(--kv-ink-faint)" strokeWidth="3.5" />
        <Star x={55} y={50} size={11} />
        <circle cx="36" cy="101" r="2.5" fill="var(--kv-brand)" />
        <circle cx="196" cy="57" r="3.5" fill="var(--kv-brand)" />
      </>
    )}
  </Drawing>
)

/** No messages yet: two speech bubbles that lean towards each other. */
export const FirstHello = () => (
  <Drawing>
    {({ night, gold }) => (
      <>
        <path d="M44 124c28 44 102 44 132-8" stroke="var(--kv-brand)" strokeWidth="2.5" strokeDasharray="1 8" fill="none" />
        <g transform="rotate(-8 76 82)">
          <path
            d="M34 42h78a22 22 0 0 1 22 22v28a22 22 0 0 1-22 22H66l-22 18v-18H34a22 22 0 0 1-22-22V64a22 22 0 0 1 22-22z"
            fill={night}
          />
          <path d="M34 44h78a20 20 0 0 1 20 18c-30-8-80-8-118 0a20 20 0 0 1 20-18z" fill="#fff" opacity=".22" />
          <g fill="#fff">
            <circle cx="52" cy="79" r="6.5" />
            <circle cx="73" cy="79" r="6.5" opacity=".8" />
            <circle cx="94" cy="79" r="6.5" opacity=".55" />
          </g>
        </g>
        <g transform="rotate(9 164 100)">
          <path
            d="M142 68h42a18 18 0 0 1 18 18v20a18 18 0 0 1-18 18h-4v15l-18-15h-20a18 18 0 0 1-18-18V86a18 18 0 0 1 18-18z"
            fill={gold}
          />
          <path d="M163 112c-10-7-15-12-15-18 0-5 4-8 8-8 3 0 5 1.5 7 4 2-2.5 4-4 7-4 4 0 8 3 8 8 0 6-5 11-15 18z" fill="#ee3459" />
        </g>
        <Star x={186} y={40} size={12} />
        <Star x={22} y={26} size={8} />
      </>
    )}
  </Drawing>
)

/** No results: a magnifying glass that shows the night sky. */
export const NothingFound = () => (
  <Drawing>
    {({ night, gold }) => (
      <>
        <path d="m138 118 34 34" stroke={gold} strokeWidth="17" />
        <path d="m140 118 12 12" stroke="#c47a10" strokeWidth="9" opacity=".55" />
        <circle cx="98" cy="80" r="55" fill={gold} />
        <circle cx="98" cy="80" r="45" fill={night} />
        <path d="M62 92c14-10 24 2 36-4s20-12 40-2a45 45 0 0 1-80 16z" fill="#1b1147" opacity=".5" />
        <path d="M68 66c4-10 11-16 21-19" stroke="#fff" strokeWidth="5" fill="none" opacity=".75" />
        <g fill="#fff">
          <circle cx="112" cy="60" r="2.5" />
          <circle cx="124" cy="76" r="1.8" opacity=".8" />
          <circle cx="92" cy="72" r="1.8" opacity=".8" />
        </g>
        <Star x={180} y={52} size={11} />
        <Star x={30} y={134} size={8} />
        <circle cx="188" cy="98" r="3" fill="var(--kv-brand)" />
      </>
    )}
  </Drawing>
)

/** No pictures yet: an album with space for the first one. */
export const EmptyAlbum = () => (
  <Drawing>
    {({ night, gold, love }) => (
      <>
        <g transform="rotate(9 130 88)">
          <rect x="86" y="30" width="92" height="108" rx="16" fill={love} />
        </g>
        <g transform="rotate(-7 96 92)">
          <rect x="44" y="32" width="104" height="122" rx="18" fill="#fff" />
          <rect x="53" y="41" width="86" height="82" rx="11" fill={night} />
          <circle cx="116" cy="63" r="9" fill={gold} />
          <path
            d="M53 108c12-15 20-22 29-22 10 0 14 12 22 12 8 0 14-8 35-12v26a11 11 0 0 1-11 11H64a11 11 0 0 1-11-11z"
            fill="#1b1147"
            opacity=".55"
          />
          <path d="M74 138h44" stroke="#d9d2f0" strokeWidth="6" />
        </g>
        <Star x={186} y={36} size={11} />
        <Star x={26} y={70} size={8} />
        <circle cx="196" cy="120" r="3" fill="var(--kv-brand)" />
      </>
    )}
  </Drawing>
)

/** No people yet: a glowing map pin over a sleeping city. */
export const QuietCity = () => (
  <Drawing>
    {({ night, gold, love }) => (
      <>
        <path d="M28 146v-34h20V88h24v26h16V74h26v38h18V92h24v26h18v28a10 10 0 0 1-10 10H38a10 10 0 0 1-10-10z" fill={night} />
        <g fill="#ffe9a8">
          <rect x="56" y="98" width="7" height="9" rx="2" />
          <rect x="96" y="86" width="7" height="9" rx="2" />
          <rect x="96" y="104" width="7" height="9" rx="2" opacity=".6" />
          <rect x="140" y="102" width="7" height="9" rx="2" />
          <rect x="38" y="124" width="7" height="9" rx="2" opacity=".6" />
          <rect x="122" y="126" width="7" height="9" rx="2" opacity=".7" />
        </g>
        <path d="M146 96c-17-21-26-33-26-46a26 26 0 0 1 52 0c0 13-9 25-26 46z" fill={love} />
        <path d="M130 42c2-7 7-11 13-12" stroke="#fff" strokeWidth="4" fill="none" opacity=".75" />
        <circle cx="146" cy="50" r="9" fill="#fff" />
        <circle cx="58" cy="42" r="15" fill={gold} />
        <Star x={98} y={36} size={9} />
        <Star x={192} y={78} size={8} />
      </>
    )}
  </Drawing>
)

/** No connection: the thread to a cloud has come loose. */
export const LostLine = () => (
  <Drawing>
    {({ night, gold }) => (
      <>
        <path d="M66 112a30 30 0 0 1-2-60 42 42 0 0 1 80-6 33 33 0 0 1 8 66z" fill={night} />
        <path d="M52 78c1-8 6-13 14-14 4-12 12-19 24-21" stroke="#fff" strokeWidth="5" fill="none" opacity=".6" />
        <path d="M110 112v14c0 8-18 6-18 16" stroke="var(--kv-ink-faint)" strokeWidth="5" fill="none" />
        <g transform="rotate(24 122 152)">
          <path d="M112 142h20v10a10 10 0 0 1-20 0z" fill={gold} />
          <path d="M117 142v-8m10 8v-8" stroke="#c47a10" strokeWidth="4" />
        </g>
        <Star x={184} y={40} size={11} />
        <Star x={30} y={130} size={8} />
        <circle cx="182" cy="134" r="3" fill="var(--kv-brand)" />
      </>
    )}
  </Drawing>
)

/** No blocked people or restrictions: a shield under the stars. */
export const SafeShield = () => (
  <Drawing>
    {({ night, gold }) => (
      <>
        <path d="M110 28c16 12 33 18 52 19v37c0 33-19 54-52 68-33-14-52-35-52-68V47c19-1 36-7 52-19z" fill={night} />
        <path d="M74 64c12-2 22-6 32-12" stroke="#fff" strokeWidth="5" fill="none" opacity=".6" />
        <path d="m88 92 17 17 30-33" stroke={gold} strokeWidth="12" fill="none" />
        <Star x={184} y={38} size={11} />
        <Star x={34} y={64} size={8} />
        <Star x={190} y={122} size={7} />
        <circle cx="40" cy="126" r="3" fill="var(--kv-brand)" />
      </>
    )}
  </Drawing>
)
