import type { KeyboardEvent } from 'react'

const STEPS: Partial<Record<string, -1 | 1>> = { ArrowUp: -1, ArrowDown: 1 }

/** The arrows lead from message to message. The newest is the one that the Tab key finds. */
export function moveAmongMessages(event: KeyboardEvent<HTMLElement>): void {
  const row = document.activeElement
  const step = STEPS[event.key]
  if (!step || !row?.matches('[data-mid]')) return
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('[data-mid]')]
  const next = rows[rows.indexOf(row as HTMLElement) + step]
  event.preventDefault()
  next?.focus({ preventScroll: true })
  next?.scrollIntoView({ block: 'nearest' })
}
