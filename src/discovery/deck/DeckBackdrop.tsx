import { useEffect } from 'react'
import { getPerfProfile } from '#/core/device/perfMode'
import { useDistanceText } from '#/core/text/distance'
import type { LngLat } from '#/lib/geo'
import { CELL_SIZE_M, halfDiagonal } from '#/lib/geo'
import { animate } from '#/ui/kit/animation/animate'
import type { MotionValue } from '#/ui/kit/animation/motionValue'
import { useTransform } from '#/ui/kit/animation/useMotionValue'
import { DeckMap } from '../map/DeckMap'
import { FuzzCircle } from '../map/FuzzCircle'
import { HereMarker } from '../map/HereMarker'
import { MapFog } from '../map/MapFog'
import { PersonPin } from '../map/PersonPin'
import { isCardDragged } from './cardGesture'
import { scopeCenter } from './discoveryStore'
import { remainingCards } from './pile'
import type { Deck } from './useDeck'
import { useRestingPile } from './useRestingPile'

const AHEAD = 10
/** Density of the clouds for a person whose place is unknown, from 0 to 1. */
const NOWHERE = 0.38
const CLEARS_S = 0.5
/** How much of the clear sky a full swipe covers, and the length of a full swipe in px. */
const DRAG_FOG = { share: 0.55, px: 180 }

/** The visible part of the map, from above. The rest is hidden by a gradient. */
const SEEN = 0.62

interface DeckBackdropProps {
  deck: Deck
  /** The tab is open. */
  active: boolean
  inset: MotionValue<number>
  lean: MotionValue<number>
  /** Density of the clouds while the cards change. */
  fog: MotionValue<number>
  /** Horizontal offset of the swipe, in px. */
  pan: MotionValue<number>
  focusY: number
}

/** The map behind the cards, at the place of the person on top. */
export function DeckBackdrop({ deck, active, inset, lean, fog, pan, focusY }: DeckBackdropProps) {
  const { play, deal, scope, instead } = deck
  const distance = useDistanceText()
  const rest = useRestingPile(play)
  const lying = remainingCards(deal, rest)
  const [top = null, next] = instead ? [] : lying
  const me = scope.mode === 'nearby' ? scope.at : null
  const at = top?.person.at ?? null
  const id = top?.person.id
  const clouds = top && !at ? NOWHERE : 0

  // biome-ignore lint/correctness/useExhaustiveDependencies: the fog clears again for each person
  useEffect(() => {
    pan.set(0)
    const clearing = animate(fog, clouds, { duration: CLEARS_S })
    return () => clearing.stop()
  }, [rest, id, clouds, fog, pan])
  /** If the current or the next person has no known place, clouds cover the move between them. */
  const gathers = getPerfProfile().swipeFog && !(at && next?.person.at)
  const cover = useTransform(() => {
    const drawn = DRAG_FOG.share * Math.min(1, Math.abs(pan.get()) / DRAG_FOG.px)
    return Math.max(fog.get(), gathers ? clouds + (1 - clouds) * drawn : 0)
  })

  return (
    <>
      <DeckMap
        me={me}
        them={at}
        fallback={scopeCenter(scope)}
        upcoming={active ? lying.slice(1, AHEAD).flatMap(({ person }): LngLat[] => (person.at ? [person.at] : [])) : []}
        seen={SEEN}
        deckInset={inset}
        cinematic
        lean={lean}
        isAnimating={() => isCardDragged() || play.isBusy()}
      >
        {me && <HereMarker at={me} />}
        {top && at && (
          <>
            <FuzzCircle at={at} radiusM={halfDiagonal(top.person.placeM ?? CELL_SIZE_M)} />
            <PersonPin beside person={top.person} at={at} distance={top.km === null ? null : distance(top.km)} />
          </>
        )}
      </DeckMap>
      <MapFog cover={cover} focusY={focusY} />
    </>
  )
}
