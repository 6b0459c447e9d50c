/*
 * Draws a row of tabs of equal width with a pill behind the chosen one. The choice belongs to the
 * caller: a click or an arrow key only reports a value through `onChange`, and the pill moves when
 * that value comes back as a prop. Everything is placed by the option's index, so the order of
 * `options` is the order on screen and for the keys.
 */
import type { CSSProperties, KeyboardEvent, ReactNode } from 'react'
import { haptic } from '#/core/device/haptics'
import { cn } from './cn'
import { T } from './motion'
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
}

const GLIDE = `transform ${T.swap.duration}s var(--kv-ease)`

export function Segmented<Value extends string | number>({ value, options, onChange }: SegmentedProps<Value>) {
  // -1 when no option has this value: then no pill is drawn.
  const chosen = options.findIndex((option) => option.value === value)
  const count = options.length

  // Runs for the chosen option too, so `onChange` may get the value that is already set.
  function choose(option: SegmentedOption<Value>): void {
    haptic('select')
    onChange(option.value)
  }

  function press(event: KeyboardEvent<HTMLElement>): void {
    // The arrow that leads to the next option follows the text direction, read from the element
    // itself.
    const onward = getComputedStyle(event.currentTarget).direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight'
    // The computed key comes last and overwrites its -1. From left to right, ArrowRight gives 1
    // and ArrowLeft -1; any other key gives undefined and keeps its normal effect.
    const next = { ArrowLeft: -1, ArrowRight: -1, [onward]: 1 }[event.key]
    if (!next) return
    event.preventDefault()
    // Adding `count` keeps the remainder from going negative: of three options, one step back from
    // 0 is (0 - 1 + 3) % 3 = 2, the last.
    const place = (chosen + next + count) % count
    choose(options[place]!)
    // The index fits only while each option holds a single button, so a label, icon or badge must
    // not contain another.
    event.currentTarget.querySelectorAll('button')[place]!.focus()
  }

  // The pill's width follows from the 4 px padding and gaps. With three options in 304 px it is
  // 300 / 3 - 4 = 96, and each step is 96 + 4 = 100. A change to either spacing must change both
  // formulas.
  return (
    <div
      role="tablist"
      className="relative grid w-full gap-1 rounded-2xl p-1"
      style={{ gridTemplateColumns: `repeat(${count}, minmax(0, 1fr))`, background: 'var(--kv-seg-track)' }}
      onKeyDown={press}
    >
      {chosen >= 0 && (
        <span
          aria-hidden="true"
          className="segmented-pill absolute inset-y-1 start-1 rounded-xl"
          style={
            {
              '--tone': options[chosen]!.tone ?? 'var(--kv-brand)',
              width: `calc((100% - 4px) / ${count} - 4px)`,
              transform: `translateX(calc((100% + 4px) * ${chosen} * var(--kv-mirror)))`,
              transition: GLIDE,
            } as CSSProperties
          }
        />
      )}
      {options.map((option, place) => {
        const selected = place === chosen
        // Tab stops at one option only, the chosen one or else the first; the arrows do the rest.
        return (
          <button
            key={option.value}
            type="button"
            role="tab"
            aria-selected={selected}
            tabIndex={selected || (chosen < 0 && place === 0) ? 0 : -1}
            className={cn(
              'small relative flex h-9 min-w-0 items-center justify-center gap-1.5 rounded-xl px-2 transition-colors duration-150',
              selected ? 'font-bold text-ink' : 'font-medium text-ink-muted',
            )}
            onClick={() => choose(option)}
          >
            {option.icon && (
              <span
                className={cn('shrink-0 transition-colors duration-150', !selected && 'text-ink-faint')}
                style={{ color: selected ? (option.tone ?? 'var(--kv-brand)') : undefined }}
              >
                {option.icon}
              </span>
            )}
            <span className="truncate">{option.label}</span>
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
          </button>
        )
      })}
    </div>
  )
}
