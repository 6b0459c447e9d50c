import { type ReactNode, type Ref, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { useT } from '#/ui/i18n/hooks'
import { cn } from './cn'
import { BELOW, CLEAR, comeAndGo } from './comeAndGo'
import { usePresence } from './moving/AnimatePresence'
import { motion } from './moving/motion'
import type { MotionValue } from './moving/motionValue'
import { Scroller } from './Scroller'

export interface SheetLook {
  /** The heading, and the sheet's name for those who don't see it. Where the content has a heading of its own: `header={null}`. */
  title: string | undefined
  /** In place of the heading; `null` for none. */
  header?: ReactNode
  /** Stays under the scrolling body. */
  footer?: ReactNode
  /** The body keeps 20 px at its sides. What runs to the edges takes `-mx-5`. */
  children?: ReactNode
  /** For long content. Any sheet grows up to nearly the whole screen, so this only says what is meant. */
  tall?: boolean
  /** A fixed height, as a fraction of the screen's. */
  size?: number
  /** Heights to rest at, as fractions, smallest first. A finger drags the sheet from one to another. */
  detents?: readonly number[]
  /** `grouped` has the page's ground, for lists of cards. */
  tone?: 'plain' | 'grouped'
  /** Soft edges of the scrolling body. */
  fade?: boolean
  /** No drag, tap beside it or back press closes it, and the page behind takes touches. */
  locked?: boolean
  /** Also on a locked sheet. */
  showGrabber?: boolean
  backdropClassName?: string
  className?: string
  /** A theme of its own. */
  scheme?: 'dark'
}

interface SheetLayerProps extends SheetLook {
  dialog: Ref<HTMLDivElement>
  /** The part that the mouse drags. */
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
  // On its way out it still catches touches and does nothing: the second of a double tap neither acts again nor goes through.
  const [wanted, gone] = usePresence()
  const present = wanted && !aside
  const leaving = { inert: !present }

  const layer = useRef<HTMLDivElement>(null)
  const travel = useEffectEvent(async (way: 'in' | 'out') => {
    const [shade, panel] = layer.current!.children
    const aside = still ? CLEAR : BELOW
    try {
      await Promise.all([comeAndGo(shade!, CLEAR, way), comeAndGo(panel!, aside, way)])
    } catch {
      return // It turned round on its way.
    }
    if (!wanted) gone()
  })
  // Somebody who is aside may be sent away.
  // biome-ignore lint/correctness/useExhaustiveDependencies: asked anew then
  useLayoutEffect(() => void travel(present ? 'in' : 'out'), [present, wanted])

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
        <button
          {...leaving}
          type="button"
          tabIndex={-1}
          aria-label={t('common.close')}
          className={scrim}
          onClick={() => {
            haptic('light')
            onClose()
          }}
        />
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
            {header === undefined ? title && <h2 className="h2 px-12 pb-3 text-center">{title}</h2> : header}
          </div>
          {/* Room above for the focus ring of what comes first. */}
          <Scroller axis="y" fade={fade} className="-mt-1 min-h-0 flex-auto px-5 pt-1 pb-5">
            {children}
          </Scroller>
          {footer && <div className="shrink-0 px-5 pt-2 pb-5">{footer}</div>}
          {/* What shows when the panel is pulled above its place. */}
          <span aria-hidden="true" className="pointer-events-none absolute inset-x-0 top-full -mt-px h-[50vh] bg-inherit" />
        </motion.div>
      </motion.div>
    </div>
  )
}
