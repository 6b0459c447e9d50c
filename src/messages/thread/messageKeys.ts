import type { KeyboardEvent } from 'react'

const STEPS: Partial<Record<string, -1 | 1>> = { ArrowUp: -1, ArrowDown: 1 }

/** Moves the focus between messages with the arrow keys. The Tab key reaches the newest one. */
export function moveAmongMessages(event: KeyboardEvent<HTMLElement>): void {
  const row = document.activeElement
  const step = STEPS[event.key]
  if (!step || !row?.matches('[data-mid]')) return
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('[data-mid][tabindex]')]
  const next = rows[rows.indexOf(row as HTMLElement) + step]
  event.preventDefault()
  next?.focus({ preventScroll: true })
  next?.scrollIntoView({ block: 'nearest' })
}
