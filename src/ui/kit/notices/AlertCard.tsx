/*
 * Draws one notice and decides how long it stays and what makes it go. The timer, a tap, a drag, a
 * button or a sent reply ends it through `clearAlert` with its id, which empties the store and so
 * unmounts the card. The timer and the drag live in refs because they change without a new render,
 * while the reply field is state because it changes what is drawn. A drag stops the timer and then
 * either dismisses the notice or starts the timer again. Text left in the reply field is handed
 * over on unmount, so each way out keeps it.
 */
import { Reply, SendHorizontal, X } from 'lucide-react'
import { type PointerEvent, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { prefersReducedMotion } from '#/core/device/mediaQueries'
import { getPerfMode } from '#/core/device/perfMode'
import { useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { SECOND } from '#/lib/time'
import { foregroundTimeout } from '#/lib/whileForeground'
import { useBackClose } from '#/ui/navigation/backStack'
import { hasOpenedByItself } from '#/ui/navigation/guardNavigation'
import { canInterrupt } from '#/ui/navigation/interruptions/whenFree'
import { EASE_KV } from '../animation/transitions'
import { IconButton } from '../buttons/IconButton'
import { PlainButton } from '../buttons/PlainButton'
import { cn } from '../cn'
import { TONES } from '../tones'
import { AlertFace } from './AlertFace'
import { type AlertSpec, clearAlert, isBottomClear } from './alertStore'

/** How far a notice must be dragged to dismiss it, in px. */
const DISMISS_AT = 44
/** A finger that was already on its way when a notice came by itself still reaches what is below. */
const ON_ITS_WAY_MS = 500
/** A slow reader's time to look up, and for each letter. Long texts are cut off, so they don't need more than the longest time. */
const LOOK_UP_MS = 3 * SECOND
const LETTER_MS = 95
const LONGEST_MS = 15 * SECOND
/** A notice that covers buttons, a match, a camera or what the user is writing goes after this share of that time. */
const SHARE_IN_THE_WAY = 2 / 3
/**
 * Shared by the entrance and by the way back after a short drag, so both move alike.
 */
const easing = `cubic-bezier(${EASE_KV})`

/** One notice. Its callbacks run after it has been removed, so they may show another notice with the same id. */
export function AlertCard({ spec }: { spec: AlertSpec }) {
  // The default `ms` is only a minimum: `startTimer` extends it when the text takes longer to
  // read.
  const { id, title, body, tone = 'brand', ms = 4200, onPress, action, reply, unsent, replyLabel, sendLabel } = spec
  const t = useT()
  // Decided once, on mount. An update with the same id keeps the card mounted, so it can't jump to
  // the other edge halfway. A bottom that must stay clear outweighs the place that the spec asks
  // for.
  const [place] = useState(() => (isBottomClear() ? 'top' : (spec.place ?? 'top')))
  // The sign of the way to the nearest edge: -1 is up, 1 is down. An offset multiplied by it is
  // positive when the card moves off the screen.
  const away = place === 'top' ? -1 : 1
  const isLarge = spec.own !== undefined
  // A notice without an action disappears by itself. It lets touches through to the content below.
  const isPassing = ms > 0 && !onPress && !reply
  const card = useRef<HTMLDivElement>(null)
  const field = useRef<HTMLInputElement>(null)
  // Cancels the running timeout. It begins as a function that does nothing, so it can be called
  // before there is a timer.
  const stopTimer = useRef(() => {})
  // `from` is where the finger came down and `offset` is how far the card has moved, which may be
  // less than the finger. Null means that no drag is going on.
  const drag = useRef<{ pointer: number; from: number; offset: number } | null>(null)
  const [replying, setReplying] = useState(false)
  const [text, setText] = useState('')
  // Must be set before the notice is removed. Otherwise the cleanup on unmount would also pass the
  // sent text to `unsent`.
  const isSent = useRef(false)

  // Cancels the previous timer first, so at most one runs. A text of 100 letters takes 3000 + 95 ×
  // 100 = 12500 ms to read, or about 8333 ms if the notice is in the way. A text of 5 letters
  // takes 3475 ms, so the default of 4200 ms applies. From 127 letters on, the longest time is the
  // limit.
  function startTimer(): void {
    stopTimer.current()
    // Nothing may remove the notice while the user is writing in it.
    if (ms === 0 || replying) return
    // Counts all text in the card, including the labels of its buttons, so it has to run after the
    // card has been rendered.
    const readingMs = Math.min(LOOK_UP_MS + LETTER_MS * card.current!.textContent.length, LONGEST_MS)
    // A card that takes touches itself blocks what is below, whatever the user is doing there.
    const isInTheWay = !isPassing || !canInterrupt()
    stopTimer.current = foregroundTimeout(() => clearAlert(id), Math.max(ms, isInTheWay ? readingMs * SHARE_IN_THE_WAY : readingMs))
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: each notice has its full time, also if it replaces one with the same id
  useEffect(() => {
    // Opening the reply field also runs this effect again: the cleanup stops the old timer, and
    // `startTimer` then returns without a new one.
    startTimer()
    return () => stopTimer.current()
  }, [spec, replying])

  // An effect event reads the latest `text` and `unsent`. A plain closure in the effect below
  // would still hold the empty text of the first render.
  const saveUnsentReply = useEffectEvent(() => {
    if (text.trim() && !isSent.current) unsent?.(text.trim())
  })
  // With no dependencies, the cleanup runs when the card goes, also when a notice with another id
  // takes its place. It doesn't run for an update with the same id.
  useEffect(() => () => saveUnsentReply(), [])

  useEffect(() => {
    if (!replying) return
    // The keyboard opens only for a field that has been rendered.
    const wait = setTimeout(() => field.current?.focus(), 30)
    // Stops the pending focus if the card goes within those 30 ms.
    return () => clearTimeout(wait)
  }, [replying])

  // biome-ignore lint/correctness/useExhaustiveDependencies: it enters once
  useLayoutEffect(() => {
    // Animating from `none` to `none` holds that value for the given time and leaves no style to
    // remove. The buttons need their own animation because a button that sets `pointer-events`
    // itself doesn't inherit the card's value. This comes before the return for lite mode, so it
    // applies there too.
    if (hasOpenedByItself())
      for (const part of [card.current!, ...card.current!.querySelectorAll('button')])
        part.animate({ pointerEvents: ['none', 'none'] }, ON_ITS_WAY_MS)
    if (getPerfMode() === 'lite') return
    const still = prefersReducedMotion()
    // A card at the top starts 18 px higher and one at the bottom 18 px lower, so it comes from
    // its own edge. With reduced motion it only fades in.
    const from = still ? { opacity: 0 } : { opacity: 0, translate: `0 ${away * 18}px`, scale: 0.96 }
    // The empty last keyframe stands for the card's own styles, so the animation ends there
    // without repeating them.
    card.current!.animate([from, {}], { duration: 320, easing })
  }, [])

  // The notice is removed before `then` runs. In the opposite order, a notice with the same id
  // that `then` pushes would be removed at once.
  function dismissAlert(kind: 'select' | 'success', then?: () => void): void {
    haptic(kind)
    clearAlert(id)
    then?.()
  }
  // Leaving this way doesn't set `isSent`, so a reply that was begun still reaches `unsent`.
  useBackClose(replying, () => dismissAlert('select'))

  // Writes to the element directly, so following a finger needs no render. The card has no `style`
  // prop, so a render in between doesn't undo it.
  function moveCard(offset: number, transition: string): void {
    card.current!.style.transition = transition
    card.current!.style.transform = `translateY(${offset}px)`
  }

  // Buttons and the form are marked with `data-own-touch` and keep their touches. The capture lets
  // the card receive moves and the release even when the finger has left it. The timer stops so
  // that the notice doesn't vanish under the finger.
  function startDrag(event: PointerEvent): void {
    if (event.pointerType === 'mouse' || (event.target as Element).closest('[data-own-touch]')) return
    card.current!.setPointerCapture(event.pointerId)
    stopTimer.current()
    drag.current = { pointer: event.pointerId, from: event.clientY, offset: 0 }
  }

  function followDrag(event: PointerEvent): void {
    // Ignores a second finger, and moves that come without a drag.
    if (drag.current?.pointer !== event.pointerId) return
    const travel = event.clientY - drag.current.from
    // Towards its edge the card follows the finger exactly; the other way it resists. A top notice
    // pulled down by 100 px moves only 18 px.
    drag.current.offset = travel * away > 0 ? travel : travel * 0.18
    moveCard(drag.current.offset, 'none')
  }

  function endDrag(event: PointerEvent): void {
    if (drag.current?.pointer !== event.pointerId) return
    const { offset } = drag.current
    drag.current = null
    // For a top notice, an offset of -50 gives 50 and dismisses it. An offset of -44 is not
    // enough, and the card slides back. A pull the other way gives a negative number, so it can't
    // dismiss.
    if (offset * away > DISMISS_AT) {
      dismissAlert('select')
    } else {
      moveCard(0, `transform 180ms ${easing}`)
      // The notice gets its full time again, not what was left of it.
      startTimer()
    }
  }

  // `pointer-events-auto` keeps these buttons usable on a passing notice, whose card lets touches
  // through.
  const pill = 'hit pointer-events-auto small min-h-8 shrink-0 rounded-full px-3 font-medium transition active:scale-95'
  const actionButton = action && !replying && (
    <PlainButton
      data-own-touch
      className={cn(pill, isLarge ? 'mt-3 min-h-11 w-full bg-tone text-surface' : 'bg-brand-soft text-brand')}
      onClick={(event) => {
        // Otherwise the click would go on to the card, which would dismiss again and also run the
        // notice's own `onPress`.
        event.stopPropagation()
        dismissAlert('select', action.onPress)
      }}
    >
      {action.label}
    </PlainButton>
  )
  return (
    <div
      className="pointer-events-none fixed inset-x-0 z-120 flex justify-center px-3"
      style={
        place === 'top'
          ? { top: 'calc(var(--kv-safe-top) + 8px)' }
          : { bottom: 'calc(var(--kv-kb) + var(--kv-safe-bottom) + var(--kv-stack, 0px) + 80px)' }
      }
    >
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: keys press the button inside, and its click arrives here */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the same */}
      <div
        ref={card}
        className={cn(
          'glass w-full max-w-md touch-none select-none rounded-[14px] bg-surface/92 p-2.5',
          !isPassing && 'pointer-events-auto',
          TONES[tone],
          isLarge && 'lit-start relative rounded-card p-3.5',
        )}
        onClick={() => replying || dismissAlert('select', onPress)}
        onPointerDown={startDrag}
        onPointerMove={followDrag}
        onPointerUp={endDrag}
        onPointerCancel={endDrag}
      >
        <div className="flex items-center gap-2.5">
          <PlainButton className="flex min-w-0 flex-1 items-center gap-2.5 rounded-lg text-start">
            <AlertFace tone={tone} avatar={spec.avatar} name={spec.name} own={spec.own} toy={spec.toy} />
            <span className="min-w-0 flex-1">
              <span
                className={cn(
                  'small wrap-anywhere text-balance font-semibold text-ink',
                  body && !isLarge && !action ? 'line-clamp-2' : 'block',
                )}
              >
                {title}
              </span>
              {body && (
                <span
                  {...langAndDir(body)}
                  className="wrap-anywhere -me-4 line-clamp-2 pe-4 text-[12px] text-ink-muted leading-4 [text-align:-webkit-match-parent]"
                >
                  {body}
                </span>
              )}
            </span>
          </PlainButton>
          {reply && !replying && (
            <PlainButton
              data-own-touch
              className={cn(pill, 'inline-flex items-center gap-1 bg-surface-2 text-ink')}
              onClick={(event) => {
                // The card's click handler still sees `replying` as false here, so it would
                // dismiss the notice instead of letting the field open.
                event.stopPropagation()
                haptic('select')
                setReplying(true)
              }}
            >
              <Reply size={15} className="mirror" />
              {replyLabel}
            </PlainButton>
          )}
          {replying && (
            <IconButton data-own-touch label={t('common.close')} className="size-8 rounded-full" onClick={() => dismissAlert('select')}>
              <X size={16} />
            </IconButton>
          )}
          {!isLarge && actionButton}
        </div>
        {isLarge && actionButton}
        {replying && (
          <form
            data-own-touch
            className="mt-2.5 flex items-center gap-2"
            onSubmit={(event) => {
              // Without this, the browser would submit the form itself and load a page.
              event.preventDefault()
              const line = text.trim()
              // Enter can submit a field with only spaces in it. The notice then stays open.
              if (!line) return
              isSent.current = true
              dismissAlert('success', () => reply?.(line))
            }}
            onKeyDown={(event) => {
              if (event.key !== 'Escape') return
              // A sheet below stays open.
              event.stopPropagation()
              dismissAlert('select')
            }}
          >
            <input
              ref={field}
              {...langAndDir(text)}
              enterKeyHint="send"
              placeholder={replyLabel}
              aria-label={replyLabel}
              value={text}
              className="small min-h-10 min-w-0 flex-1 select-text rounded-full bg-surface-2 px-4 text-ink outline-none placeholder:text-ink-faint"
              onChange={(event) => setText(event.target.value)}
            />
            <PlainButton
              type="submit"
              aria-label={sendLabel}
              disabled={!text.trim()}
              className="hit grid size-10 shrink-0 place-items-center rounded-full bg-brand text-on-brand transition active:scale-95 disabled:bg-surface-3 disabled:text-ink-faint"
            >
              <SendHorizontal size={18} className="mirror" />
            </PlainButton>
          </form>
        )}
      </div>
    </div>
  )
}
