import { useRef, useState } from 'react'
import { FOOTBALL_CATALOGUE, FOOTBALL_DEFAULTS } from '#/games/football/kitCatalogue'
import { applyShotLocally, newFootballState } from '#/games/football/rules/footballState'
import { DiscStrip } from '#/games/football/stage/DiscStrip'
import { KitArt } from '#/games/football/stage/KitArt'
import { KitPreview } from '#/games/football/stage/KitPreview'
import { PitchCanvas, type PitchCanvasHandle } from '#/games/football/stage/PitchCanvas'
import { Example, Row } from './Example'

const asked = new URLSearchParams(location.search)
const stadium = asked.get('stadium') ?? 'home'
const KIT = { stadium, ball: 'classic', discA: 'classic', discB: 'classic', clubA: 'kivora', clubB: 'catalonia' }

/** Both sides take turns on one phone. */
function Match() {
  const pitch = useRef<PitchCanvasHandle>(null)
  const [state, setState] = useState(() => newFootballState('a'))
  const [playing, setPlaying] = useState(false)
  const playShot = async (disc: number, ix: number, iy: number) => {
    const { state: next, turn, goal } = applyShotLocally(state, state.turn!, disc, ix, iy)
    setPlaying(true)
    await pitch.current!.play(turn.frames, turn.contacts)
    if (goal) pitch.current!.flash(goal)
    setState(next)
    setPlaying(false)
  }
  return (
    <div className="h-[640px] max-w-[390px] overflow-hidden rounded-card">
      <PitchCanvas
        handle={pitch}
        bodies={state.bodies}
        turn={state.turn}
        mySide={state.turn}
        canAim={!playing}
        kit={KIT}
        margins={{ side: 0.1, end: 0.16 }}
        onShot={playShot}
      />
    </div>
  )
}

export default function Football() {
  return (
    <>
      <Example title="PitchCanvas" note="pull a disc back and let go">
        <Match />
      </Example>
      <Example title="KitPreview">
        <div className="grid grid-cols-2 gap-3">
          <KitPreview kind="disc" id="gold" kit={FOOTBALL_DEFAULTS} />
          <KitPreview kind="club" id="paris" kit={FOOTBALL_DEFAULTS} />
          <KitPreview kind="stadium" id="night" kit={FOOTBALL_DEFAULTS} />
          <KitPreview kind="ball" id="galaxy" kit={FOOTBALL_DEFAULTS} />
        </div>
      </Example>
      {(['disc', 'club', 'stadium', 'ball', 'crowd'] as const).map((kind) => (
        <Example key={kind} title="KitArt" note={kind}>
          <Row>
            {FOOTBALL_CATALOGUE[kind].map((id) => (
              <KitArt key={id} kind={kind} id={id} size={kind === 'ball' ? 48 : 72} />
            ))}
          </Row>
        </Example>
      ))}
      <Example title="DiscStrip">
        <DiscStrip skin="wood" club="kivora" />
      </Example>
    </>
  )
}
