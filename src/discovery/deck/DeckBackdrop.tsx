import { animate, type MotionValue } from 'motion/react'
import { useEffect } from 'react'
import type { LngLat } from '#/lib/geo'
import { CELL_SIZE_M, halfDiagonal } from '#/lib/geo'
import { useDistanceText } from '#/ui/text/distance'
import { DeckMap } from '../map/DeckMap'
import { FuzzCircle } from '../map/FuzzCircle'
import { HereMarker } from '../map/HereMarker'
import { MapFog } from '../map/MapFog'
import { PersonPin } from '../map/PersonPin'
import type { PersonCard } from './dealDeck'
import { type DiscoveryScope, scopeCenter } from './discoveryStore'

const AHEAD = 10
/** How thick the clouds are over somebody whose place nobody knows. */
const NOWHERE = 0.38
const CLEARS_S = 0.5

export const restingFog = (card: PersonCard | null): number => (card && !card.person.at ? NOWHERE : 0)

interface DeckBackdropProps {
  top: PersonCard | null
  /** Whose part of the map is fetched ahead. */
  next: readonly PersonCard[]
  scope: DiscoveryScope
  inset: MotionValue<number>
  lean: MotionValue<number>
  fog: MotionValue<number>
  focusY: number
}

/** The city under the cards, where the person on top is. */
export function DeckBackdrop({ top, next, scope, inset, lean, fog, focusY }: DeckBackdropProps) {
  const distance = useDistanceText()
  const me = scope.mode === 'nearby' ? scope.at : null
  const at = top?.person.at ?? null
  const id = top?.person.id
  const rest = restingFog(top)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the air clears over everybody anew
  useEffect(() => {
    const clearing = animate(fog, rest, { duration: CLEARS_S })
    return () => clearing.stop()
  }, [id, rest, fog])
  return (
    <>
      <DeckMap
        me={me}
        them={at}
        fallback={scopeCenter(scope)}
        upcoming={next.slice(0, AHEAD).flatMap(({ person }): LngLat[] => (person.at ? [person.at] : []))}
        deckInset={inset}
        cinematic
        lean={lean}
      >
        {me && <HereMarker at={me} />}
        {top && at && (
          <>
            <FuzzCircle at={at} radiusM={halfDiagonal(top.person.placeM ?? CELL_SIZE_M)} />
            <PersonPin key={id} person={top.person} at={at} distance={top.km === null ? null : distance(top.km)} />
          </>
        )}
      </DeckMap>
      <MapFog cover={fog} focusY={focusY} />
    </>
  )
}
