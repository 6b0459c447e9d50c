/*
 * Connects React to a PitchStage, which works on the canvas: new props are passed on after each
 * render, and the parent gets the stage itself as its handle. If the user has a side and shots are
 * handled, hidden buttons offer shots too and preview their aim on the same stage.
 */
import { type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { useEdgeDrags } from '#/games/platform/useEdgeDrags'
import { useRootTheme } from '#/ui/kit/rootTheme'
import { AccessiblePitch } from './AccessiblePitch'
import { type PitchCanvasHandle, PitchStage, type PitchState } from './pitchStage'

export type { PitchKit } from './drawPitch'
export type { PitchCanvasHandle } from './pitchStage'

interface PitchCanvasProps extends PitchState {
  handle?: Ref<PitchCanvasHandle>
  className?: string
}

/** Shows the pitch and plays shots. A drag on one of the user's discs shoots it. Fills its container. */
export function PitchCanvas({ handle, className = '', ...state }: PitchCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const stage = useRef<PitchStage>(null)
  useEdgeDrags(state.canAim && state.mySide !== null)
  const tier = usePerfMode()
  const theme = useRootTheme()
  const first = useRef(state)
  // Has to stay before the other effects, which run in this order on mounting and need
  // stage.current. The stage is made once, from the first props; later ones arrive through update.
  useLayoutEffect(() => {
    const made = new PitchStage(canvas.current!, first.current)
    stage.current = made
    return () => made.dispose()
  }, [])
  // Without a dependency list on purpose: state is a new object in each render.
  useLayoutEffect(() => stage.current!.update(state))
  // biome-ignore lint/correctness/useExhaustiveDependencies: either changes the colours
  useEffect(() => stage.current!.recolor(), [tier, theme])
  useImperativeHandle(handle, () => stage.current!, [])
  const { bodies, turn, mySide, canAim, onShot } = state
  return (
    <>
      <canvas ref={canvas} className={`block size-full touch-none select-none ${className}`} />
      {onShot && mySide && (
        <AccessiblePitch
          bodies={bodies}
          side={mySide}
          live={canAim && turn === mySide}
          onShot={onShot}
          onAim={(drag) => stage.current?.previewDrag(drag)}
        />
      )}
    </>
  )
}
