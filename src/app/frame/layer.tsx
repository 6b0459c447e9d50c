import { type ComponentType, useEffect, useState, useSyncExternalStore } from 'react'
import { lazyComponent } from './lazyComponent'
import { PartBoundary } from './PartBoundary'

export interface Gate {
  subscribe: (listener: () => void) => () => void
  isOpen: () => boolean
}

interface ReadableStore<State> {
  subscribe: (listener: () => void) => () => void
  getState: () => State
}

/** Opens a layer while a store's state meets a condition. */
export const openWhen = <State,>({ subscribe, getState }: ReadableStore<State>, opens: (state: State) => boolean): Gate => ({
  subscribe,
  isOpen: () => opens(getState()),
})

export interface LayerProps {
  /** A main page is visible, so no game, conversation or other full screen would be interrupted. */
  active: boolean
}

export interface Layer {
  Body: ComponentType<LayerProps>
  gates: Gate[]
  /** Ends the process behind the layer if the layer failed to load and the user dismissed it. */
  giveUp?: () => void
}

/**
 * A component that can cover every screen. Its code loads when its first gate opens. Then it stays mounted, so that it can animate out.
 * Without a gate, it loads right after the first paint.
 */
export const layer = (load: () => Promise<ComponentType<LayerProps>>, ...gates: Gate[]): Layer => ({
  Body: lazyComponent(load),
  gates,
})

/** `closes`: whether the user can dismiss it after a failure. */
export function LayerFrame({ layer, active, closes = true }: LayerProps & { layer: Layer; closes?: boolean }) {
  const { Body, gates, giveUp } = layer
  const open = useGates(gates)
  const [stage, setStage] = useState<'waiting' | 'mounted' | 'given up'>('waiting')
  if (open && stage === 'waiting') setStage('mounted')
  // It failed and was closed, so the next opening is a new attempt.
  if (!open && stage === 'given up') setStage('waiting')
  useEffect(() => {
    // The component that would close it never loaded, so its store still says open. Any change of the store counts as a new opening.
    if (stage === 'given up') return subscribeTo(gates, () => setStage('waiting'))
  }, [stage, gates])
  if (stage !== 'mounted') return null

  function giveUpLayer(): void {
    setStage('given up')
    giveUp?.()
  }
  return (
    <PartBoundary shape={gates.length && open ? 'card' : 'nothing'} onBack={closes ? giveUpLayer : undefined}>
      <Body active={active} />
    </PartBoundary>
  )
}

function subscribeTo(gates: Gate[], listener: () => void): () => void {
  const stops = gates.map((gate) => gate.subscribe(listener))
  return () => {
    for (const stop of stops) stop()
  }
}

const useGates = (gates: Gate[]): boolean =>
  useSyncExternalStore(
    (listener) => subscribeTo(gates, listener),
    () => !gates.length || gates.some((gate) => gate.isOpen()),
  )
