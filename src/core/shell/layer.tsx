import { type ComponentType, useEffect, useState, useSyncExternalStore } from 'react'
import { onDemand } from './onDemand'
import { PartBoundary } from './PartBoundary'

interface Gate {
  subscribe: (listener: () => void) => () => void
  isOpen: () => boolean
}

interface ReadableStore<State> {
  subscribe: (listener: () => void) => () => void
  getState: () => State
}

/** Opens a layer by what a store says. */
export const when = <State,>({ subscribe, getState }: ReadableStore<State>, opens: (state: State) => boolean): Gate => ({
  subscribe,
  isOpen: () => opens(getState()),
})

export interface LayerProps {
  /** One of the main pages shows: no game, conversation or other full screen is in the way of something that comes by itself. */
  active: boolean
}

export interface LayerLine {
  Body: ComponentType<LayerProps>
  gates: Gate[]
  /** Ends what goes on behind it, where it didn't come and the person does without. */
  giveUp?: () => void
}

/**
 * Something that can lie over every screen. Its code comes when the first of its gates opens, and it stays from then on, so that it
 * can leave with a movement. Without a gate it comes right after the first paint.
 */
export const layer = (load: () => Promise<ComponentType<LayerProps>>, ...gates: Gate[]): LayerLine => ({ Body: onDemand(load), gates })

/** `closes`: whether one can do without it. */
export function LayerFrame({ line: { Body, gates, giveUp }, active, closes = true }: LayerProps & { line: LayerLine; closes?: boolean }) {
  const open = useGates(gates)
  const [stage, setStage] = useState<'waiting' | 'mounted' | 'given up'>('waiting')
  if (open && stage === 'waiting') setStage('mounted')
  // Broken and closed: the next time that it opens is a new try.
  if (!open && stage === 'given up') setStage('waiting')
  useEffect(() => {
    // What would have closed it never came, so its store still says that it is open. Whoever opens it again tells the store so.
    if (stage === 'given up') return subscribeTo(gates, () => setStage('waiting'))
  }, [stage, gates])
  if (stage !== 'mounted') return null

  function leave(): void {
    setStage('given up')
    giveUp?.()
  }
  return (
    <PartBoundary shape={gates.length && open ? 'card' : 'nothing'} onBack={closes ? leave : undefined}>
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
