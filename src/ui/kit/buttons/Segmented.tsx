/*
 * Renders a row of tabs with a pill that glides behind the chosen one. The caller owns the value:
 * a click or an arrow key calls `onChange`, and the pill moves once the new `value` arrives. React
 * renders the pill without a position; a layout effect then measures the chosen button and writes
 * to the pill's style directly. Buttons and `options` are addressed by the same index, so their
 * order must match.
 */
import { type CSSProperties, type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { useDir } from '#/core/i18n/hooks'
import { T } from '../animation/transitions'
import { cn } from '../cn'
import { PlainButton } from './PlainButton'
import './Segmented.css'

interface SegmentedOption<Value> {
  value: Value
  label: ReactNode
  icon?: ReactNode
  badge?: ReactNode
  /** A CSS colour for the icon and the pill's edge. */
  tone?: string
}

interface SegmentedProps<Value> {
  value: Value
  options: readonly SegmentedOption<Value>[]
  onChange: (value: Value) => void
  /** The name of the choice, for screen readers. */
  label?: string
}

const GLIDE = ['translate', 'width'].map((property) => `${property} ${T.swap.duration}s var(--kv-ease)`).join()

export function Segmented<Value extends string | number>({ value, options, onChange, label }: SegmentedProps<Value>) {
  const track = useRef<HTMLDivElement>(null)
  const pill = useRef<HTMLSpanElement>(null)
  // This is -1 if no option has the value. Then there is no pill, and the first segment takes the
  // Tab key.
  const chosen = options.findIndex((option) => option.value === value)
  const count = options.length
  const dir = useDir()

  // Segments have different widths, so the pill's position is measured, also after the text direction has changed.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `dir` changes the positions
  useLayoutEffect(() => {
    // Finds every button in the track, so a label, icon or badge must not contain one, or the
    // indexes would shift.
    const tabs = track.current!.querySelectorAll('button')
    const tab = tabs[chosen]
    if (!tab) return
    const movePill = () => {
      const { style } = pill.current!
      // Without a previous position there is no transition.
      style.transition = style.width && GLIDE
      // `offsetLeft` counts from the track, because that is `relative`, and so does the pill's
      // `left-0`.
      style.translate = `${tab.offsetLeft}px`
      style.width = `${tab.offsetWidth}px`
    }
    movePill()
    // With large text, the segments may not fit. Scroll so that the chosen one is visible.
    const [room, here] = [track.current!.getBoundingClientRect(), tab.getBoundingClientRect()]
    // Only one term can be non-zero, unless the segment is wider than the track. With a track from
    // 0 to 300 and a segment from 280 to 360, this scrolls by 60.
    track.current!.scrollLeft += Math.min(0, here.left - room.left) + Math.max(0, here.right - room.right)
    const sizes = new ResizeObserver(movePill)
    // All are observed, because a segment that grows can move the chosen one without changing its
    // size.
    for (const each of tabs) sizes.observe(each)
    return () => sizes.disconnect()
  }, [chosen, dir])

  function chooseOption(option: SegmentedOption<Value>): void {
    haptic('select')
    onChange(option.value)
  }

  function handleKey(event: KeyboardEvent<HTMLElement>): void {
    const onward = getComputedStyle(event.currentTarget).direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight'
    // The computed key comes last and overrides its -1, so in right-to-left text ArrowLeft gives
    // 1. Other keys give undefined and keep their usual effect.
    const next = { ArrowLeft: -1, ArrowRight: -1, [onward]: 1 }[event.key]
    if (!next) return
    event.preventDefault()
    // Wraps around at both ends: of 3 segments, going back from 0 gives 2, and going on from 2
    // gives 0. Adding `count` keeps the remainder from being negative.
    const place = (chosen + next + count) % count
    chooseOption(options[place]!)
    // The new segment may still have a `tabIndex` of -1 here, which doesn't prevent focus by
    // script.
    event.currentTarget.querySelectorAll('button')[place]!.focus()
  }

  return (
    <div
      ref={track}
      role="tablist"
      aria-label={label}
      className="scrollbar-none relative flex w-full gap-1 overflow-x-auto overflow-y-hidden rounded-2xl p-1"
      style={{ background: 'var(--kv-seg-track)' }}
      onKeyDown={handleKey}
    >
      {chosen >= 0 && (
        <span
          ref={pill}
          aria-hidden="true"
          className="segmented-pill absolute inset-y-1 left-0 rounded-xl"
          style={{ '--tone': options[chosen]!.tone ?? 'var(--kv-brand)' } as CSSProperties}
        />
      )}
      {options.map((option, place) => {
        const selected = place === chosen
        return (
          <PlainButton
            key={option.value}
            role="tab"
            aria-selected={selected}
            tabIndex={selected || (chosen < 0 && place === 0) ? 0 : -1}
            className={cn(
              // With large text, the icon moves above the label, and the label wraps.
              'hit small flex min-h-9 min-w-min flex-auto flex-wrap content-center items-center justify-center gap-x-1.5 rounded-xl px-2 font-medium transition-colors duration-150',
              selected ? 'text-ink' : 'text-ink-muted',
            )}
            onClick={() => chooseOption(option)}
          >
            {option.icon && (
              <span
                className={cn('shrink-0 transition-colors duration-150', !selected && 'text-ink-faint')}
                style={{ color: selected ? (option.tone ?? 'var(--kv-brand)') : undefined }}
              >
                {option.icon}
              </span>
            )}
            <span>{option.label}</span>
            {option.badge != null && (
              <span
                className={cn(
                  'tiny min-w-5 shrink-0 rounded-full px-1.5 py-0.5 text-center font-bold',
                  selected ? 'bg-surface-2 text-ink' : 'bg-line text-ink-muted',
                )}
              >
                {option.badge}
              </span>
            )}
          </PlainButton>
        )
      })}
    </div>
  )
}
