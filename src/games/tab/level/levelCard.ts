import { localizeDigits } from '#/core/i18n/format'

/** The format of a shareable picture of a level: a post, or a story that fills a phone's screen. */
export type CardShape = 'post' | 'story'

const CARD_SIZES = { post: { width: 1080, height: 1350 }, story: { width: 1080, height: 1920 } } as const

export interface LevelCard {
  shape: CardShape
  level: number
  /** From 1 to 9. */
  tier: number
  /** The badge's SVG element on the page, without the number. */
  badge: SVGSVGElement
  headline: string
  tierLine: string
  brand: string
  name: string
  /** The user's invite link and its label. */
  invite: { label: string; link: string } | null
  isRtl: boolean
}

/** Light drawings on a transparent background, so that the tier's colours show through. */
export const LEVEL_ART = { hero: '/level/bg-hero.webp', share: '/level/bg-share.webp' } as const

const FAMILY = 'Shabnam, ui-sans-serif, system-ui, sans-serif'
/* The card has the tier's colours in both themes, so its text colours are fixed too. */
const whiteInk = (alpha = 1) => `rgb(255 255 255 / ${alpha})`
const SHADE = 'rgb(10 6 30 / 0.56)'
const SMALLEST_PX = 22

const loadImage = (src: string) =>
  new Promise<HTMLImageElement>((resolve, reject) => {
    const image = new Image()
    image.onload = () => resolve(image)
    image.onerror = reject
    image.src = src
  })

/** The relative luminance of a colour, from 0 to 1. */
function lightOf(color: string): number {
  const [r = 0, g = 0, b = 0] = [1, 3, 5].map((at) => {
    const part = Number.parseInt(color.slice(at, at + 2), 16) / 255
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * r + 0.7152 * g + 0.0722 * b
}

/** On lighter backgrounds, white text is hard to read. */
const MAX_LIGHT = 0.1
/** Darkens a tier's colour until white text is readable on it. */
export function groundOf(color: string): string {
  let dark = color
  const darkenChannel = (at: number) => Math.round(Number.parseInt(dark.slice(at, at + 2), 16) * 0.94)
  while (lightOf(dark) > MAX_LIGHT) dark = `#${[1, 3, 5].map((at) => darkenChannel(at).toString(16).padStart(2, '0')).join('')}`
  return dark
}

/**
 * Converts the SVG element to an image. Variables of the theme are replaced by their values, because they don't exist in a separate file.
 */
async function pictureOf(drawing: SVGSVGElement): Promise<HTMLImageElement> {
  const copy = drawing.cloneNode(true) as SVGSVGElement
  copy.removeAttribute('class')
  for (const [name, value] of Object.entries({ xmlns: 'http://www.w3.org/2000/svg', width: '512', height: '512' }))
    copy.setAttribute(name, value)
  const style = getComputedStyle(drawing)
  const text = new XMLSerializer()
    .serializeToString(copy)
    .replace(/var\((--[\w-]+)(?:,([^)]*))?\)/g, (_, name, other) => style.getPropertyValue(name).trim() || other?.trim() || 'transparent')
  const address = URL.createObjectURL(new Blob([text], { type: 'image/svg+xml' }))
  try {
    return await loadImage(address)
  } finally {
    URL.revokeObjectURL(address)
  }
}

/** Draws a line of text. If it is too long, the font size is reduced, down to a readable minimum. */
function fitText(context: CanvasRenderingContext2D, text: string, weight: string, px: number, x: number, y: number, room: number): void {
  let size = px
  const setFont = () => {
    context.font = `${weight} ${size}px ${FAMILY}`
  }
  setFont()
  while (size > SMALLEST_PX && context.measureText(text).width > room) {
    size -= 2
    setFont()
  }
  context.fillText(text, x, y)
}

export async function drawLevelCard(canvas: HTMLCanvasElement, card: LevelCard): Promise<void> {
  const { width: w, height: h } = CARD_SIZES[card.shape]
  canvas.width = w
  canvas.height = h
  const context = canvas.getContext('2d')
  if (!context) return
  const isStory = card.shape === 'story'
  const tierColor = (part: 'a' | 'b') => getComputedStyle(card.badge).getPropertyValue(`--kv-tier-${card.tier}-${part}`).trim()
  const [badge, scene] = await Promise.all([
    pictureOf(card.badge),
    loadImage(LEVEL_ART.share).catch(() => null),
    ...['bold 80px', '40px'].map((font) => document.fonts.load(`${font} ${FAMILY}`).catch(() => {})),
  ])

  const cx = w / 2
  const cy = h * (isStory ? 0.37 : 0.36)
  const radius = w * 0.3
  const size = w * 0.44

  const ground = context.createLinearGradient(0, 0, 0, h)
  ground.addColorStop(0, groundOf(tierColor('a')))
  ground.addColorStop(1, groundOf(tierColor('b')))
  context.fillStyle = ground
  context.fillRect(0, 0, w, h)
  const glow = context.createRadialGradient(cx, cy, 0, cx, cy, w * 0.62)
  glow.addColorStop(0, whiteInk(0.3))
  glow.addColorStop(0.62, whiteInk(0.04))
  glow.addColorStop(1, whiteInk(0))
  context.fillStyle = glow
  context.fillRect(0, 0, w, h)
  if (scene) {
    // Covers the card and is aligned to its bottom edge.
    const scale = Math.max(w / scene.naturalWidth, h / scene.naturalHeight)
    const [across, down] = [scene.naturalWidth * scale, scene.naturalHeight * scale]
    context.globalAlpha = 0.42
    context.drawImage(scene, (w - across) / 2, h - down, across, down)
    context.globalAlpha = 1
  }

  context.beginPath()
  context.arc(cx, cy, radius, 0, 2 * Math.PI)
  context.strokeStyle = whiteInk(0.9)
  context.lineWidth = 14
  context.stroke()
  context.drawImage(badge, cx - size / 2, cy - size / 2, size, size)

  context.textAlign = 'center'
  context.fillStyle = whiteInk()
  context.save()
  context.direction = 'ltr'
  context.textBaseline = 'middle'
  context.shadowColor = SHADE
  context.shadowBlur = 16
  context.shadowOffsetY = 4
  context.font = `bold ${Math.round(size * (card.level >= 100 ? 0.34 : 0.46))}px ${FAMILY}`
  context.fillText(localizeDigits(String(card.level), card.isRtl ? 'fa' : 'en'), cx, cy + size * 0.03)
  context.restore()

  context.direction = card.isRtl ? 'rtl' : 'ltr'
  let y = cy + radius + (isStory ? 170 : 140)
  fitText(context, card.headline, 'bold', 80, cx, y, w - 160)
  y += isStory ? 110 : 90
  context.font = `bold 40px ${FAMILY}`
  const pill = context.measureText(card.tierLine).width + 72
  context.fillStyle = SHADE
  context.beginPath()
  context.roundRect(cx - pill / 2, y - 50, pill, 72, 36)
  context.fill()
  context.fillStyle = whiteInk()
  context.fillText(card.tierLine, cx, y)
  context.fillStyle = whiteInk(0.92)
  context.font = `bold 44px ${FAMILY}`
  context.fillText(card.brand, cx, isStory ? 150 : 104)

  const panel = card.invite ? 212 : 164
  const top = h - 56 - panel - (isStory ? 80 : 0)
  context.fillStyle = SHADE
  context.beginPath()
  context.roundRect(56, top, w - 112, panel, 44)
  context.fill()
  context.fillStyle = whiteInk()
  fitText(context, card.name, 'bold', 50, cx, card.invite ? top + 84 : top + panel / 2 + 18, w - 200)
  if (!card.invite) return
  context.fillStyle = whiteInk(0.78)
  fitText(context, card.invite.label, 'normal', 32, cx, top + 132, w - 200)
  context.fillStyle = whiteInk()
  context.direction = 'ltr'
  fitText(context, card.invite.link, 'bold', 34, cx, top + 178, w - 200)
}

/** Resolves to null if the picture can't be created. */
export const cardFile = (canvas: HTMLCanvasElement, level: number): Promise<File | null> =>
  new Promise((done) =>
    canvas.toBlob((blob) => done(blob && new File([blob], `kivora-level-${level}.jpg`, { type: 'image/jpeg' })), 'image/jpeg', 0.92),
  )
