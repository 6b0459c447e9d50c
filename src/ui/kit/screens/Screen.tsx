import { ArrowLeft, X } from 'lucide-react'
import { type ReactNode, type Ref, type UIEventHandler, use, useRef } from 'react'
import { useT } from '#/core/i18n/hooks'
import { handleBack, leaveScreen } from '#/ui/navigation/backStack'
import { Rise } from '../animation/Rise'
import { PlainButton } from '../buttons/PlainButton'
import { cn } from '../cn'
import { useFieldInView } from '../fields/useFieldInView'
import { PullRefresh } from '../scrolling/PullRefresh'
import { Scroller } from '../scrolling/Scroller'
import { useScrolledPast } from '../scrolling/useScrolledPast'
import { useScrollToRow } from '../scrolling/useScrollToRow'
import { useComposedRefs } from '../useComposedRefs'
import { HasCloseButton } from './hasCloseButton'
import './Screen.css'

/** Limits the content to a readable width on tablets. */
const COLUMN = 'mx-auto w-full soft:max-w-160'

interface ScreenProps {
  title?: string
  /** A line under the title. */
  hint?: ReactNode
  /**
   * Shows a cross instead of a back arrow. By default, this depends on the screen's place in the app. Set it only if that changes while the
   * screen is open.
   */
  close?: boolean
  /** Runs instead of leaving the screen, for example to ask for confirmation. For the phone's back button, use `useBackClose`. */
  onBack?: () => void
  /** Shown at the end of the header. */
  action?: ReactNode
  /** Replaces the title. */
  header?: ReactNode
  /** Stays below the header, for example chips or a search field. */
  bar?: ReactNode
  /** A picture across the full width at the top. The header is transparent above it until the picture has scrolled away. */
  picture?: ReactNode
  /** Stays at the bottom, above the keyboard. */
  footer?: ReactNode
  /** The body gets no default padding and gaps. */
  flush?: boolean
  onRefresh?: () => unknown
  onScroll?: UIEventHandler<HTMLDivElement>
  /** The scroll container. */
  ref?: Ref<HTMLDivElement>
  /** Classes of the body. */
  className?: string
  children?: ReactNode
}

/** The base of all full screens. Its children have gaps of 20 px and slide up into place. */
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
  useScrollToRow(scroller)
  useFieldInView(scroller)

  const hasCloseButton = use(HasCloseButton)
  const closes = close ?? hasCloseButton
  const Icon = closes ? X : ArrowLeft
  return (
    <div className="absolute inset-0 flex flex-col bg-bg pb-[var(--kv-kb)] text-ink">
      <header ref={top} className={cn('screen-head', picture && 'is-over')} data-clear={clear || undefined}>
        <div className={cn(COLUMN, 'flex min-h-14 flex-wrap items-center gap-1 px-2 py-1')}>
          <PlainButton
            data-back
            aria-label={t(closes ? 'common.close' : 'common.back')}
            className="screen-back"
            feel="select"
            onClick={() => {
              if (onBack) onBack()
              // A user who came by a link has no previous screen. `handleBack` then opens the parent of this address.
              else leaveScreen(handleBack)
            }}
          >
            <Icon size={22} className="mirror" />
          </PlainButton>
          <div className="screen-title">
            {header || (
              <>
                <div className="screen-name">{title && <h1 className="h1 line-clamp-2">{title}</h1>}</div>
                {hint && <div className={cn('tiny text-ink-muted', typeof hint === 'string' && 'line-clamp-2')}>{hint}</div>}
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
      {footer && <footer className={cn(COLUMN, 'hide-when-low shrink-0 px-4 pt-2 pb-[calc(12px+var(--kv-safe-bottom))]')}>{footer}</footer>}
    </div>
  )
}
