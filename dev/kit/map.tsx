import { useState } from 'react'
import { DEMO_ORIGIN } from '#/account/distanceOrigin'
import { DEFAULT_CENTER } from '#/core/text/cityCoords'
import { useDistanceText } from '#/core/text/distance'
import { DeckMap } from '#/discovery/map/DeckMap'
import { FuzzCircle } from '#/discovery/map/FuzzCircle'
import { HereMarker } from '#/discovery/map/HereMarker'
import { MapFog } from '#/discovery/map/MapFog'
import { MapInfoSheet } from '#/discovery/map/MapInfoSheet'
import { MapPlaceholderArt } from '#/discovery/map/MapPlaceholderArt'
import { PersonPin } from '#/discovery/map/PersonPin'
import { ClusterMarker } from '#/discovery/radar/ClusterMarker'
import { DistanceRings } from '#/discovery/radar/DistanceRings'
import { RadarMap } from '#/discovery/radar/RadarMap'
import { samplePeople } from '#/people/samplePeople'
import { animate } from '#/ui/kit/animation/animate'
import { useMotionValue } from '#/ui/kit/animation/useMotionValue'
import { Button } from '#/ui/kit/buttons/Button'
import { Example, Row } from './Example'

const PLACED = samplePeople().filter(({ at }) => at)

export default function Maps() {
  const [next, setNext] = useState(0)
  const [both, setBoth] = useState(false)
  const [cinematic, setCinematic] = useState(false)
  const [info, setInfo] = useState(false)
  const distance = useDistanceText()
  const cover = useMotionValue(0)
  const inset = useMotionValue(180)
  const person = PLACED[next % PLACED.length]!
  return (
    <>
      <Example title="DeckMap" note="with its pins, the area around one, and fog">
        <div className="relative h-[700px] overflow-hidden rounded-card">
          <DeckMap
            me={both ? DEMO_ORIGIN : null}
            them={person.at}
            fallback={DEMO_ORIGIN}
            upcoming={PLACED.flatMap(({ at }) => (at ? [at] : []))}
            deckInset={inset}
            cinematic={cinematic}
          >
            <FuzzCircle at={person.at} />
            {both && <HereMarker at={DEMO_ORIGIN} />}
            {PLACED.map((placed) => (
              <PersonPin key={placed.id} person={placed} at={placed.at!} selected={placed === person} distance={distance(1.4)} />
            ))}
          </DeckMap>
          <MapFog cover={cover} />
        </div>
        <Row>
          <Button onClick={() => setNext(next + 1)}>next</Button>
          <Button onClick={() => setBoth(!both)}>both</Button>
          <Button onClick={() => setCinematic(!cinematic)}>{cinematic ? 'cinematic' : 'travelling'}</Button>
          <Button onClick={() => inset.set(inset.get() === 180 ? 300 : 180)}>deck</Button>
          <Button onClick={() => setInfo(true)}>info</Button>
        </Row>
        <Row>
          {[0, 0.06, 0.12, 0.3, 1].map((thick) => (
            <Button key={thick} onClick={() => void animate(cover, thick, { duration: 0.6 })}>
              fog {thick}
            </Button>
          ))}
        </Row>
        <MapInfoSheet open={info} onClose={() => setInfo(false)} />
      </Example>
      <Example title="RadarMap" note="with distance rings and a cluster, and the whole country">
        <div className="relative h-96 overflow-hidden rounded-card">
          <RadarMap center={DEMO_ORIGIN} initialZoom={12} focus={null} interactive>
            <DistanceRings at={DEMO_ORIGIN} />
            <ClusterMarker at={DEMO_ORIGIN} people={PLACED.slice(0, 5)} onZoomIn={() => {}} />
          </RadarMap>
        </div>
        <div className="relative h-96 overflow-hidden rounded-card">
          <RadarMap center={DEFAULT_CENTER} initialZoom={4.6} focus={null} interactive={false} dimmed />
        </div>
      </Example>
      <Example title="MapPlaceholderArt" note="until the map is there, and where it can’t be">
        <div className="relative h-96 overflow-hidden rounded-card">
          <MapPlaceholderArt />
        </div>
      </Example>
    </>
  )
}
