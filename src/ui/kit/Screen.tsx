import { ArrowLeft, X } from 'lucide-react'
import { type ReactNode, type Ref, type UIEventHandler, use, useRef } from 'react'
import { handleBack, leaveScreen } from '#/core/device/backStack'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/ui/i18n/hooks'
import { cn } from './cn'
import { LiesOver } from './liesOver'
import { PullRefresh } from './PullRefresh'
import { Rise } from './Rise'
import { Scroller } from './Scroller'
import { useComposedRefs } from './useComposedRefs'
import { useFieldInView } from './useFieldInView'
import { useRowJump } from './useRowJump'
import { useScrolledPast } from './useScrolledPast'
import './Screen.css'

/** On a tablet the content keeps the width that one reads well. */
const COLUMN = 'mx-auto w-full soft:max-w-160'

interface ScreenProps {
  title?: string
  /** A line under the title. */
  hint?: ReactNode
  /** A cross and not an arrow. Without it, the screen's place in the app says which: only what changes its place while it is open needs it. */
  close?: boolean
  /** In place of leaving: to ask first, say. `useBackClose` does the same for the phone's own back button. */
  onBack?: () => void
  /** At the header's end. */
  action?: ReactNode
  /** In place of the title. */
  header?: ReactNode
  /** Stays under the header: chips, a search field. */
  bar?: ReactNode
  /** From edge to edge at the top. The header lies on it, clear, until it has gone under. */
  picture?: ReactNode
  /** Stays at the bottom, above the keyboard. */
  footer?: ReactNode
  /** The body brings its own margins and distances. */
  flush?: boolean
  onRefresh?: () => unknown
  onScroll?: UIEventHandler<HTMLDivElement>
  /** What scrolls. */
  ref?: Ref<HTMLDivElement>
  /** Of the body. */
  className?: string
  children?: ReactNode
}

/** What a full screen is made in. Its blocks lie 20 px apart and rise into place. */
export function Screen({
  title,
  hint,
  close,
  onBack,
  action,
  header,
  bar,
  picture,
  footer,
  flush = false,
  onRefresh,
  onScroll,
  ref,
  className,
  children,
}: ScreenProps) {
  const t = useT()
  const scroller = useRef<HTMLDivElement>(null)
  const scrollerRef = useComposedRefs(scroller, ref)
  const top = useRef<HTMLElement>(null)
  const end = useRef<HTMLSpanElement>(null)
  const under = useScrolledPast(end, top, !!picture)
  const clear = !!picture && !under
  useRowJump(scroller)
  useFieldInView(scroller)

  const liesOver = use(LiesOver)
  const closes = close ?? liesOver
  const Sign = closes ? X : ArrowLeft
  return (
    <div className="absolute inset-0 flex flex-col bg-bg pb-[var(--kv-kb)] text-ink">
      <header ref={top} className={cn('screen-head', picture && 'is-over')} data-clear={clear || undefined}>
        <div className={cn(COLUMN, 'flex min-h-14 flex-wrap items-center gap-1 px-2')}>
          <button
            type="button"
            data-back
            aria-label={t(closes ? 'common.close' : 'common.back')}
            className="screen-back"
            onClick={() => {
              haptic('select')
              if (onBack) onBack()
              // Who came by a link has no screen below: the phone's back button knows the parent of this address.
              else leaveScreen(handleBack)
            }}
          >
            <Sign size={22} className="mirror" />
          </button>
          <div className="screen-title">
            {header || (
              <>
                <div className="screen-name">{title && <h1 className="h1 line-clamp-2">{title}</h1>}</div>
                {hint && <div className={cn('tiny text-ink-muted', typeof hint === 'string' && 'truncate')}>{hint}</div>}
              </>
            )}
          </div>
          {action && <div className="ms-auto flex shrink-0 items-center gap-1">{action}</div>}
        </div>
        {bar && <div className={cn(COLUMN, 'px-4 pb-2')}>{bar}</div>}
      </header>
      <Scroller ref={scrollerRef} axis="y" className={cn('relative min-h-0 flex-1', picture && 'screen-under')} onScroll={onScroll}>
        {onRefresh && <PullRefresh onRefresh={onRefresh} />}
        {picture}
        {picture && <span ref={end} aria-hidden="true" className="block h-px" />}
        {flush ? (
          <div className={cn(COLUMN, className)}>{children}</div>
        ) : (
          <Rise
            className={cn(
              COLUMN,
              'flex flex-col soft:gap-5 soft:px-4 soft:pt-2 soft:pb-8',
              !footer && 'mb-[var(--kv-safe-bottom)]',
              className,
            )}
          >
            {children}
          </Rise>
        )}
      </Scroller>
      {footer && <footer className={cn(COLUMN, 'shrink-0 px-4 pt-2 pb-[calc(12px+var(--kv-safe-bottom))]')}>{footer}</footer>}
    </div>
  )
}
