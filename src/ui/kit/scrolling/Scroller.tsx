import { type ComponentProps, useEffect, useLayoutEffect, useRef } from 'react'
import { useDir } from '#/core/i18n/hooks'
import { cn } from '../cn'
import { useComposedRefs } from '../useComposedRefs'
import { type Axis, watchEdges } from './edgeFades'
import './Scroller.css'

interface ScrollerProps extends ComponentProps<'div'> {
  axis?: Axis
  /** Fades the edges beyond which there is more content. */
  fade?: boolean
}

export function Scroller({ axis = 'x', fade = true, ref, className, onScroll, ...rest }: ScrollerProps) {
  const element = useRef<HTMLDivElement>(null)
  const edges = useRef<ReturnType<typeof watchEdges>>(null)
  const dir = useDir()

  // biome-ignore lint/correctness/useExhaustiveDependencies: `dir` swaps the edges
  useLayoutEffect(() => {
    const watching = watchEdges(element.current!, axis)
    edges.current = watching
    return watching.stop
  }, [axis, dir])
  // New children may make the content longer without changing any observed size.
  useEffect(() => edges.current?.measure())

  return (
    <div
      {...rest}
      ref={useComposedRefs(element, ref)}
      // Padding leaves room for the shadows of the children, and a negative margin compensates for it.
      className={cn('scroller', axis === 'x' ? 'is-x soft:-my-2 soft:py-2' : 'is-y', fade && 'is-fading', className)}
      onScroll={(event) => {
        edges.current?.measure()
        onScroll?.(event)
      }}
    />
  )
}
