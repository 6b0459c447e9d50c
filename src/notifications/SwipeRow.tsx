import { Check, type LucideIcon, Trash2 } from 'lucide-react'
import { type PointerEvent, type ReactNode, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { getPerfMode } from '#/core/device/perfMode'
import { useT } from '#/core/i18n/hooks'
import { EASE_KV } from '#/ui/kit/animation/transitions'
import { cn } from '#/ui/kit/cn'
import './swipeRow.css'

/** In px. */
const SLOP = 10
const ACTS_AT = 84
const GOES_MS = 180
const easing = `cubic-bezier(${EASE_KV})`

interface SwipeRowProps {
  /** Absent if the row has already been seen. */
  onSee?: () => void
  onRemove: () => void
  children: ReactNode
}

/** A row that can be swiped: against the reading direction to remove it, along it to mark it as seen. */
export function SwipeRow({ onSee, onRemove, children }: SwipeRowProps) {
  const t = useT()
  const frame = useRef<HTMLDivElement>(null)
  const finger = useRef<{ id: number; x: number; y: number; sign: number; along: number; moves: boolean }>(null)
  const [hasMoved, setHasMoved] = useState(false)

  /** `along`: distance in px in the reading direction. `sign`: 1 for left to right, -1 for right to left. */
  function moveRow(along: number, sign: number, eased: boolean): void {
    const { style } = frame.current!
    style.setProperty('--along', `${along}px`)
    style.setProperty('--across', `${along * sign}px`)
    frame.current!.classList.toggle('is-eased', eased)
  }

  function startSwipe({ pointerId, clientX, clientY, button }: PointerEvent): void {
    if (button !== 0 || finger.current) return
    const sign = getComputedStyle(frame.current!).direction === 'rtl' ? -1 : 1
    finger.current = { id: pointerId, x: clientX, y: clientY, sign, along: 0, moves: false }
  }

  function continueSwipe({ pointerId, clientX, clientY, pointerType, buttons }: PointerEvent): void {
    const now = finger.current
    if (now?.id !== pointerId) return
    // A mouse button can be released outside the row before the swipe has started.
    if (pointerType === 'mouse' && !buttons) {
      finger.current = null
      return
    }
    const across = clientX - now.x
    if (!now.moves) {
      if (Math.max(Math.abs(across), Math.abs(clientY - now.y)) < SLOP) return
      if (Math.abs(across) < Math.abs(clientY - now.y)) {
        finger.current = null
        return
      }
      now.moves = true
      setHasMoved(true)
      // From here on, the release doesn't press what is under the finger.
      frame.current!.setPointerCapture(pointerId)
    }
    const wanted = across * now.sign
    const along = wanted > 0 && !onSee ? wanted * 0.15 : wanted
    if (Math.abs(along) >= ACTS_AT !== Math.abs(now.along) >= ACTS_AT) haptic('select')
    now.along = along
    moveRow(along, now.sign, false)
  }

  async function endSwipe({ pointerId, type }: PointerEvent): Promise<void> {
    const now = finger.current
    if (now?.id !== pointerId) return
    finger.current = null
    if (!now.moves) return
    const acts = type === 'pointerup' && Math.abs(now.along) >= ACTS_AT
    if (!acts || now.along > 0) {
      moveRow(0, now.sign, true)
      if (acts) onSee?.()
      return
    }
    if (getPerfMode() !== 'lite') {
      const box = frame.current!
      moveRow(-box.offsetWidth, now.sign, true)
      await box.animate([{ opacity: 1 }, { opacity: 0 }], { duration: GOES_MS, easing, fill: 'forwards' }).finished
    }
    onRemove()
  }

  return (
    <div
      ref={frame}
      className="swipe-row relative touch-pan-y overflow-hidden rounded-card"
      onPointerDown={startSwipe}
      onPointerMove={continueSwipe}
      onPointerUp={endSwipe}
      onPointerCancel={endSwipe}
    >
      {hasMoved && (
        <>
          <Ground Icon={Check} label={t('notifications.act.seen')} className="swipe-sees bg-brand text-on-brand" />
          <Ground Icon={Trash2} label={t('notifications.act.remove')} className="swipe-removes bg-danger text-ground" />
        </>
      )}
      <div className="swipe-moves">{children}</div>
    </div>
  )
}

const Ground = ({ Icon, label, className }: { Icon: LucideIcon; label: string; className: string }) => (
  <span
    aria-hidden="true"
    className={cn('tiny absolute inset-y-0 flex items-center justify-center gap-1.5 overflow-hidden rounded-card font-bold', className)}
  >
    <Icon size={18} className="shrink-0" />
    <span className="truncate">{label}</span>
  </span>
)
