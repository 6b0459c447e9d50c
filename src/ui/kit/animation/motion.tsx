import {
  type ComponentProps,
  type CSSProperties,
  createContext,
  createElement,
  type Ref,
  type RefObject,
  use,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { useComposedRefs } from '../useComposedRefs'
import { usePresenceContext } from './AnimatePresence'
import { DEFAULT_EASE, DEFAULT_S, type Tween } from './animate'
import { nextFrame } from './frames'
import { isMotionValue, type MotionValue } from './motionValue'

/** How an element differs from its normal look. Lengths are in px unless given as text; angles are in degrees. */
export interface Look {
  opacity?: number
  x?: number | string
  y?: number | string
  scale?: number
  rotate?: number
  width?: number
  height?: number
}

export interface Target extends Look {
  /** `delayChildren`: the delay in seconds for each child with the same variants. */
  transition?: Tween & { delayChildren?: (turn: number) => number }
}

export type Variants = Record<string, Target>

type Bound<Style> = { [Name in keyof Style]: Style[Name] | MotionValue<number> | MotionValue<string> }
export type MotionStyle = Bound<CSSProperties> & Partial<Record<keyof typeof TRANSFORMS, number | MotionValue>>

interface Moves {
  /** The look before the entrance. `false`: the element appears without an animation. */
  initial?: Target | string | false
  animate?: Target | string
  /** The look at the end of its exit from an `AnimatePresence`. */
  exit?: Target | string
  transition?: Tween
  /** Looks by name. Children with variants inherit the current name from their parent. */
  variants?: Variants
  style?: MotionStyle
}

const TRANSFORMS = {
  x: (by: number) => by && `translateX(${by}px)`,
  y: (by: number) => by && `translateY(${by}px)`,
  scale: (by: number) => by !== 1 && `scale(${by})`,
  rotateX: (by: number) => by && `rotateX(${by}deg)`,
  rotateY: (by: number) => by && `rotateY(${by}deg)`,
}
const isTransform = (name: string): name is keyof typeof TRANSFORMS => name in TRANSFORMS

/** A style with the current values of its motion values. */
function getCurrentStyle(style: MotionStyle): CSSProperties {
  const now: Record<string, unknown> = {}
  const transform: (string | number | false)[] = []
  for (const [name, given] of Object.entries(style)) {
    const value = isMotionValue(given) ? given.get() : given
    if (isTransform(name)) transform.push(TRANSFORMS[name](value as number))
    else now[name] = value
  }
  if (transform.length) now.transform = transform.filter(Boolean).join(' ') || 'none'
  return now
}

const NUMBERS = new Set(['opacity', 'zIndex', 'flexGrow'])

/** Writes changed motion values of a style to the element, without React. */
function useBoundStyle(element: RefObject<HTMLElement | null>, style: MotionStyle): void {
  const drawStyle = useEffectEvent(() => {
    const now = getCurrentStyle(style) as Record<string, string | number>
    for (const name of Object.keys(now)) {
      if (name !== 'transform' && !isMotionValue(style[name as keyof MotionStyle])) continue
      const value = now[name]!
      element.current?.style.setProperty(
        name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`),
        typeof value === 'number' && !NUMBERS.has(name) ? `${value}px` : String(value),
      )
    }
  })
  useLayoutEffect(() => {
    const values = Object.values<unknown>(style).filter(isMotionValue)
    const handleChange = () => drawStyle()
    const stops = values.map((value) => value.on('change', () => nextFrame('draw', handleChange)))
    return () => {
      for (const stop of stops) stop()
    }
  })
}

const toLength = (by: number | string = 0) => (typeof by === 'number' ? `${by}px` : by)

/** The CSS of a look. Normal values become `none`, because even a translation by 0 would create a stacking context. */
function stylesOf({ opacity, x, y, scale, rotate, width, height }: Look): Record<string, string> {
  const styles: Record<string, string | undefined> = {
    opacity: opacity?.toString(),
    translate: x === undefined && y === undefined ? undefined : x || y ? `${toLength(x)} ${toLength(y)}` : 'none',
    scale: scale === 1 ? 'none' : scale?.toString(),
    rotate: rotate === 0 ? 'none' : rotate?.toString().concat('deg'),
    width: width?.toString().concat('px'),
    height: height?.toString().concat('px'),
  }
  return Object.fromEntries(Object.entries(styles).filter((style): style is [string, string] => style[1] !== undefined))
}

const timingOf = ({ duration = DEFAULT_S, delay = 0, ease = DEFAULT_EASE }: Tween, turn: number) => ({
  duration: duration * 1000,
  easing: `cubic-bezier(${ease})`,
  delay: (delay + turn) * 1000,
})

/** The running animations of each element. Asking the browser for them would force it to calculate the page's styles. */
const moving = new WeakMap<Element, Map<string, Animation>>()

interface Travel {
  /** `null`: from the current look. */
  from: Look | null
  to: Look
  /** `null`: without an animation. */
  timing: KeyframeAnimationOptions | null
  /** With reduced motion, only the opacity is animated. */
  still: boolean
}

/** Animates an element to a look, from its current one or from another one. */
async function animateTo(element: Element, { from, to, timing, still }: Travel): Promise<unknown> {
  const { style } = element as HTMLElement
  const start = from && stylesOf(from)
  const running = moving.get(element) ?? new Map<string, Animation>()
  moving.set(element, running)
  const moves = Object.entries(stylesOf(to)).flatMap(([property, end]) => {
    const moves = timing && !(still && property !== 'opacity')
    const here = moves && (start?.[property] ?? getComputedStyle(element).getPropertyValue(property))
    style.setProperty(property, end)
    running.get(property)?.cancel()
    if (!here) return []
    const move = element.animate({ [property]: [here, end] }, { ...timing, fill: 'backwards' })
    running.set(property, move)
    return move.finished
  })
  return Promise.all(moves)
}

/** Removes an element from the layout without moving it, or puts it back. */
function removeFromLayout({ style, offsetTop, offsetLeft, offsetWidth, offsetHeight }: HTMLElement, out: boolean): void {
  const place = { position: 'absolute', top: offsetTop, left: offsetLeft, width: offsetWidth, height: offsetHeight }
  for (const [name, value] of Object.entries(place)) style.setProperty(name, out ? (typeof value === 'number' ? `${value}px` : value) : '')
}

/** Values that children inherit: the name of the current variant, the initial one, and the delay for the next child. */
interface Lead {
  name: string
  from?: Moves['initial']
  takeDelay: () => number
}
const LeadContext = createContext<Lead | null>(null)

function useMoves(element: RefObject<HTMLElement | null>, { initial, animate, exit, transition, variants }: Moves): Lead | null {
  const still = usePrefersReducedMotion()
  const presence = usePresenceContext()
  const around = use(LeadContext)
  const lead = variants && animate === undefined ? around : null
  const shown = animate ?? lead?.name
  const present = !exit || (presence?.present ?? true)
  const resolveVariant = (name: Moves['initial']) => (typeof name === 'string' ? variants?.[name] : name || undefined)
  const target = resolveVariant(present ? shown : exit)
  const last = useRef<'nothing' | 'here'>('nothing')
  const leave = useRef<() => void>(undefined)

  const animateToTarget = useEffectEvent(async () => {
    if (!target) return
    const first = last.current === 'nothing'
    last.current = 'here'
    const from = first ? resolveVariant(initial ?? lead?.from) : undefined
    if (presence?.pops) removeFromLayout(element.current!, !present)
    const { transition: ownTransition, ...to } = target
    const timing = timingOf(ownTransition ?? transition ?? {}, lead?.takeDelay() ?? 0)
    const comes = !first || (from && (presence?.isEntering() ?? true))
    const way = { from: from ?? null, to, timing: comes ? timing : null, still }
    try {
      await animateTo(element.current!, way)
    } catch {
      return // The animation was reversed halfway.
    }
    if (!present) leave.current?.()
  })
  const join = exit ? presence?.registerExit : undefined
  useLayoutEffect(() => {
    leave.current = join?.()
    return leave.current
  }, [join])
  const sign = JSON.stringify(target)
  // biome-ignore lint/correctness/useExhaustiveDependencies: `sign` compares the styles, which are a new object in each render
  useLayoutEffect(() => void animateToTarget(), [sign, present])

  const turns = useRef(0)
  // By then, the children have read their delays.
  // biome-ignore lint/correctness/useExhaustiveDependencies: counts again for each variant
  useLayoutEffect(() => {
    turns.current = 0
  }, [shown])
  if (typeof shown !== 'string') return around
  const takeDelay = () => {
    turns.current += 1
    return target?.transition?.delayChildren?.(turns.current - 1) ?? 0
  }
  return { name: shown, from: initial ?? lead?.from, takeDelay }
}

type Tag = 'div' | 'span' | 'section' | 'article' | 'button' | 'ul' | 'li' | 'svg'
type MovingProps<Of extends Tag> = Omit<ComponentProps<Of>, keyof Moves> & Moves

function Moving({ as, initial, animate, exit, transition, variants, style = {}, ref, ...rest }: MovingProps<Tag> & { as: Tag }) {
  const element = useRef<HTMLElement>(null)
  useBoundStyle(element, style)
  const lead = useMoves(element, { initial, animate, exit, transition, variants })
  const shown = createElement(as, {
    ...rest,
    ref: useComposedRefs(element, ref as Ref<HTMLElement>),
    style: getCurrentStyle(style),
  } as object)
  return variants ? <LeadContext value={lead}>{shown}</LeadContext> : shown
}

/**
 * Elements that can be animated when they enter, change and leave. Their styles may contain motion values. Why not the package `motion`:
 * even its smallest form adds 112 kB to a new user's first sheet, which then appeared more than 100 ms later on a slow phone.
 */
export const motion = {
  div: (props: MovingProps<'div'>) => <Moving {...props} as="div" />,
  span: (props: MovingProps<'span'>) => <Moving {...props} as="span" />,
  section: (props: MovingProps<'section'>) => <Moving {...props} as="section" />,
  article: (props: MovingProps<'article'>) => <Moving {...props} as="article" />,
  button: (props: MovingProps<'button'>) => <Moving {...props} as="button" />,
  ul: (props: MovingProps<'ul'>) => <Moving {...props} as="ul" />,
  li: (props: MovingProps<'li'>) => <Moving {...props} as="li" />,
  svg: (props: MovingProps<'svg'>) => <Moving {...props} as="svg" />,
}
