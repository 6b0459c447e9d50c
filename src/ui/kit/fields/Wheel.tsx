import { type KeyboardEvent, type MouseEvent, memo, useEffect, useId, useLayoutEffect, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { clamp } from '#/lib/clamp'
import './Wheel.css'

const ROW = 44
/** How long the wheel rests on a disabled row, and how long it may then roll. In ms. */
const REST = 150
const ROLL = 400

interface WheelItem<Value> {
  value: Value
  label: string
  disabled?: boolean
}

interface WheelProps<Value> {
  items: readonly WheelItem<Value>[]
  value: Value
  onChange: (value: Value) => void
  label: string
  /** The number of visible rows. */
  visible?: number
  /** A unit, shown at the end of the centre row. */
  suffix?: string
}

/** The closest enabled row. If two are equally close, it is the upper one. */
function nearestEnabled(items: readonly WheelItem<unknown>[], row: number): number {
  for (let far = 1; far < items.length; far++)
    for (const near of [row - far, row + far]) if (items[near] && !items[near].disabled) return near
  return -1
}

export function Wheel<Value extends string | number>({ items, value, onChange, label, visible = 5, suffix }: WheelProps<Value>) {
  const id = useId()
  const list = useRef<HTMLDivElement>(null)
  /** The row that was last reported or scrolled to. It isn't reported again. */
  const reportedRow = useRef(-1)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const rolling = useRef(false)
  const chosen = items.findIndex((item) => item.value === value)

  // A value that this wheel has just reported is already under the finger. Scrolling to it would disturb the gesture.
  useLayoutEffect(() => {
    if (chosen < 0 || chosen === reportedRow.current) return
    reportedRow.current = chosen
    list.current!.scrollTop = chosen * ROW
  }, [chosen])
  useEffect(() => () => clearTimeout(timer.current), [])

  function scrollToRow(row: number): void {
    list.current!.scrollTo({ top: row * ROW, behavior: scrollBehavior() })
  }

  function reportCenterRow(): void {
    if (rolling.current) return
    const row = clamp(Math.round(list.current!.scrollTop / ROW), 0, items.length - 1)
    const item = items[row]
    if (!item || row === reportedRow.current) return
    reportedRow.current = row
    haptic('select')
    clearTimeout(timer.current)
    if (item.disabled) timer.current = setTimeout(() => latest.current.rollToEnabled(row), REST)
    else onChange(item.value)
  }

  function rollToEnabled(from: number): void {
    const row = nearestEnabled(items, from)
    if (row < 0) return
    reportedRow.current = row
    rolling.current = true
    timer.current = setTimeout(() => {
      rolling.current = false
      latest.current.reportCenterRow()
    }, ROLL)
    scrollToRow(row)
    // On a busy phone, the wheel may still pass the disabled row when its time is up, and roll once more.
    if (row !== chosen) onChange(items[row]!.value)
  }

  // Timers outlive the render that started them, so they call the latest functions.
  const latest = useRef({ reportCenterRow, rollToEnabled })
  useLayoutEffect(() => {
    latest.current = { reportCenterRow, rollToEnabled }
  })

  function handleTap({ target }: MouseEvent): void {
    const row = [...list.current!.children].indexOf(target as Element)
    const item = items[row]
    if (!item || item.disabled) return
    // The centre row may not have been chosen yet, and without a scroll nothing would report it.
    if (row === chosen) onChange(item.value)
    else scrollToRow(row)
  }

  function handleKey(event: KeyboardEvent): void {
    const enabled = [...items.keys()].filter((row) => !items[row]!.disabled)
    const row = {
      ArrowUp: enabled.findLast((other) => other < chosen),
      ArrowDown: enabled.find((other) => other > chosen),
      Home: enabled[0],
      End: enabled.at(-1),
    }[event.key]
    if (row === undefined) return
    event.preventDefault()
    list.current!.scrollTop = row * ROW
  }

  return (
    <div data-own-touch className="wheel" style={{ height: visible * ROW }}>
      <div className="wheel-band">{suffix}</div>
      <div
        ref={list}
        role="listbox"
        tabIndex={0}
        aria-label={label}
        aria-activedescendant={chosen < 0 ? undefined : `${id}${chosen}`}
        className="wheel-rows scrollbar-none"
        style={{ paddingBlock: ((visible - 1) / 2) * ROW }}
        onScroll={reportCenterRow}
        onKeyDown={handleKey}
        onClick={handleTap}
      >
        {items.map((item, row) => (
          <Row key={item.value} id={`${id}${row}`} label={item.label} selected={row === chosen} disabled={!!item.disabled} />
        ))}
      </div>
    </div>
  )
}

/** A separate component with `memo`, so that turning the wheel renders two rows instead of a hundred. */
const Row = memo(function Row({ id, label, selected, disabled }: { id: string; label: string; selected: boolean; disabled: boolean }) {
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the list has the focus
    <div id={id} role="option" aria-selected={selected} aria-disabled={disabled} className="wheel-row">
      {label}
    </div>
  )
})
