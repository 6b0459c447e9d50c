import { type ReactNode, type Ref, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { useT } from '#/core/i18n/hooks'
import { usePresence } from '../animation/AnimatePresence'
import { animateInOut, BELOW, CLEAR } from '../animation/animateInOut'
import { motion } from '../animation/motion'
import type { MotionValue } from '../animation/motionValue'
import { PlainButton } from '../buttons/PlainButton'
import { cn } from '../cn'
import { Scroller } from '../scrolling/Scroller'

export interface SheetLook {
  /** The heading, and the sheet's name for screen readers. If the content has its own heading, use `header={null}`. */
  title: string | undefined
  /** Replaces the heading; `null` for none. */
  header?: ReactNode
  /** Stays below the scrolling content. */
  footer?: ReactNode
  /** The content has side margins of 20 px. Elements with the full width need `-mx-5`. */
  children?: ReactNode
  /** For long content. Every sheet can grow to nearly the whole height of the screen, so this only documents the intent. */
  tall?: boolean
  /** A fixed height, as a fraction of the screen height. */
  size?: number
  /** The heights at which the sheet can rest, as fractions, smallest first. The user drags the sheet from one to another. */
  detents?: readonly number[]
  /** `grouped` uses the page's background, for lists of cards. */
  tone?: 'plain' | 'grouped'
  /** Fades the edges of the scrolling content. */
  fade?: boolean
  /** The user can't close the sheet by dragging, tapping next to it or going back, and the page behind it receives touches. */
  locked?: boolean
  /** Shows the grabber on a locked sheet too. */
  showGrabber?: boolean
  backdropClassName?: string
  className?: string
  /** A theme only for this sheet. */
  scheme?: 'dark'
}

interface SheetLayerProps extends SheetLook {
  dialog: Ref<HTMLDivElement>
  /** The part that can be dragged with the mouse. */
  handle: Ref<HTMLDivElement>
  drop: MotionValue<number>
  height: MotionValue<number>
  onClose: () => unknown
  aside?: boolean
}

export function SheetLayer({ dialog, handle, drop, height, onClose, aside = false, ...look }: SheetLayerProps) {
  const { title, header, footer, children, size, detents, tone = 'plain', fade, locked, showGrabber, scheme } = look
  const t = useT()
  const still = usePrefersReducedMotion()
  const sized = !!(size || detents)
  const scrim = cn('soft:bg-scrim absolute inset-0 size-full touch-none', look.backdropClassName)
  // While the sheet closes, it still catches touches but ignores them. The second tap of a double tap neither repeats the action nor
  // reaches the page below.
  const [wanted, finishExit] = usePresence()
  const present = wanted && !aside
  const leaving = { inert: !present }

  const layer = useRef<HTMLDivElement>(null)
  const animateLayer = useEffectEvent(async (way: 'in' | 'out') => {
    const [shade, panel] = layer.current!.children
    const aside = still ? CLEAR : BELOW
    try {
      await Promise.all([animateInOut(shade!, CLEAR, way), animateInOut(panel!, aside, way)])
    } catch {
      return // The animation was reversed halfway.
    }
    if (!wanted) finishExit()
  })
  // A sheet that is `aside` can be closed too.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of `wanted` runs it again
  useLayoutEffect(() => void animateLayer(present ? 'in' : 'out'), [present, wanted])

  return (
    <div
      ref={layer}
      data-layer
      className={cn(
        'fixed inset-0 z-50',
        aside || (locked && present) ? 'pointer-events-none' : 'pointer-events-auto',
        aside && 'invisible transition-[visibility] duration-300',
      )}
    >
      {locked ? (
        <div className={scrim} />
      ) : (
        <PlainButton {...leaving} tabIndex={-1} aria-label={t('common.close')} className={scrim} feel="light" onClick={() => onClose()} />
      )}
      <motion.div
        {...leaving}
        className="pointer-events-auto absolute inset-x-0 mx-auto max-w-120 will-change-transform"
        style={{
          bottom: 'var(--kv-kb, 0px)',
          height: detents ? height : size && `calc((var(--kv-vh, 100dvh) + var(--kv-shrunk, 0px)) * ${size})`,
          maxHeight: `calc(var(--kv-vh, 100dvh) - var(--kv-safe-top, 0px) - var(--kv-kb, 0px) - ${sized ? 8 : 24}px)`,
        }}
      >
        <motion.div
          ref={dialog}
          role="dialog"
          aria-modal="true"
          aria-label={title}
          tabIndex={-1}
          data-theme={scheme}
          className={cn(
            'relative flex max-h-[inherit] flex-col rounded-t-sheet pb-[var(--kv-safe-bottom)] text-ink shadow-elev-sheet outline-none will-change-transform',
            sized && 'h-full',
            tone === 'grouped' ? 'soft:bg-bg' : 'soft:bg-surface',
            look.className,
          )}
          style={{ y: drop }}
        >
          <div ref={handle} className={cn('shrink-0', !locked && 'cursor-grab touch-none select-none')}>
            <div className="grid h-6 place-items-center">
              {(!locked || showGrabber) && <span className="h-1 w-9 rounded-full bg-line-strong" />}
            </div>
            <div className="hide-when-low">
              {header === undefined ? title && <h2 className="h2 px-12 pb-3 text-center">{title}</h2> : header}
            </div>
          </div>
          {/* Space for the focus ring of the first element. */}
          <Scroller axis="y" fade={fade} className="-mt-1 min-h-0 flex-auto px-5 pt-1 pb-5">
            {children}
          </Scroller>
          {footer && <div className="hide-when-low shrink-0 px-5 pt-2 pb-5">{footer}</div>}
          {/* Visible when the panel is pulled above its position. */}
          <span aria-hidden="true" className="pointer-events-none absolute inset-x-0 top-full -mt-px h-[50vh] bg-inherit" />
        </motion.div>
      </motion.div>
    </div>
  )
}
