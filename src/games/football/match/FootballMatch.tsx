import { useEffect, useRef, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useStore } from 'zustand'
import { useMediaQuery } from '#/core/device/mediaQueries'
import { useT } from '#/core/i18n/hooks'
import { useProgressStore } from '#/rewards/level/progressStore'
import { useBackClose } from '#/ui/navigation/backStack'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { MatchLoading } from '../../platform/match/MatchLoading'
import { takeStashedMatch } from '../../platform/match/stashedMatch'
import { useFootballStore } from '../footballStore'
import { normalizeKit } from '../kit'
import type { FootballKit } from '../kitCatalogue'
import { useServerSettings } from '../lobby/settings'
import { warmUpPhysics } from '../rules/warmUpPhysics'
import { PitchCanvas, type PitchKit } from '../stage/PitchCanvas'
import { useSchedule } from '../useSchedule'
import { createMatchEffects } from './createMatchEffects'
import { followFootball } from './followFootball'
import { playerOf, turnOf } from './footballView'
import type { FootballPlayer } from './footballWire'
import { MatchEnd } from './MatchEnd'
import { MatchHud } from './MatchHud'
import { MatchMoments } from './MatchMoments'
import { MatchSheets } from './MatchSheets'
import { createMatchScreen, MatchContext, type OpenedMatch } from './matchTools'
import { useIsTooLate, usePitchClock, useTurnSpan } from './useMatchClock'
import { useMatchSound } from './useMatchSound'
import { useMatchTalk } from './useMatchTalk'
import { insetStyle, SMALL_PHONE, toStage, useInset, useStageLayout } from './useStageLayout'
import './match.css'

const WIDE_MARGINS = { side: 0.1 }
/** On a small phone there is less grass behind the goals, which leaves space for larger discs. */
const SMALL_MARGINS = { end: 0.1 }

/** An online match that the user plays or watches: `/football?match=7&watch=1`. */
export function FootballMatch() {
  const [query] = useSearchParams()
  const match = query.get('match') ?? ''
  return <Opened key={match} matchId={Number(match) || null} watching={query.get('watch') === '1'} code={query.get('code') ?? ''} />
}

interface OpenedProps {
  matchId: number | null
  watching: boolean
  code: string
}

function Opened({ matchId, watching, code }: OpenedProps) {
  const navigate = useNavigate()
  const schedule = useSchedule()
  const [match] = useState<OpenedMatch | null>(() => {
    const preloadedMatch = takeStashedMatch(matchId)
    const id = preloadedMatch?.id ?? matchId
    if (id === null) return null
    const effects = createMatchEffects(schedule)
    const sync = followFootball(id, effects.createShow, preloadedMatch, watching)
    return { sync, effects, screen: createMatchScreen(), code: String(preloadedMatch?.code ?? code) }
  })
  useEffect(() => {
    if (match) return match.sync.startFollowing()
    navigate('/game', { replace: true })
  }, [match, navigate])
  useEffect(warmUpPhysics, [])
  return match && <MatchScreen match={match} />
}

function MatchScreen({ match }: { match: OpenedMatch }) {
  const { sync, effects, screen } = match
  const t = useT()
  const navigate = useNavigate()
  const state = useStore(sync.store)
  const { view, phase, busy, bodies } = state
  const { finished, runs, mySide, own: ownSide, shooter, deadline, isMyTurn } = turnOf(state)
  const toGames = () => leaveTo(navigate, '/game')

  const isGone = phase === 'gone'
  useEffect(() => {
    if (isGone) navigate('/game', { replace: true })
  }, [isGone, navigate])

  // Once the end screen shows, it stays, even if there are turns left to play back. The result may arrive after the end.
  const [isOver, setOver] = useState(false)
  if (!isOver && view.result && !busy) setOver(true)
  /** The user's experience during the match. Later, the account's value may already include the match's reward. */
  const [xpBefore, setXpBefore] = useState<number | null>(null)
  useEffect(() => {
    if (runs) setXpBefore((known) => known ?? useProgressStore.getState().xp)
  }, [runs])

  const talk = useMatchTalk(sync)
  useMatchSound(runs, mySide !== null, view.version)
  const isLate = useIsTooLate(deadline)
  const span = useTurnSpan(view.deadline, busy)
  usePitchClock(effects.pitch, { side: view.turn, deadline, span, mine: isMyTurn })

  const { wide, turned } = useStageLayout()
  const small = useMediaQuery(SMALL_PHONE)
  const first = useRef<HTMLDivElement>(null)
  const second = useRef<HTMLDivElement>(null)
  const inset = useInset(wide, first, second)

  useServerSettings()
  const kit = useFootballStore((football) => football.kit)
  const onBack = () => (mySide && !finished ? screen.setState({ sheet: { kind: 'leave' } }) : toGames())
  useBackClose(runs, onBack)

  return (
    <MatchContext value={{ ...match, talk, span, wide, small }}>
      <div className="fm" data-theme="dark">
        <h1 className="sr-only">{t('game.football')}</h1>
        <div ref={effects.stage} className="fm-stage" data-turned={turned || undefined}>
          <div className="absolute inset-0">
            <PitchCanvas
              handle={effects.pitch}
              bodies={bodies}
              turn={shooter}
              mySide={mySide}
              canAim={isMyTurn && !isLate}
              kit={pitchKit(kit, playerOf(view, 'a')?.kit, playerOf(view, 'b')?.kit)}
              view={wide ? 'wide' : ownSide}
              inset={inset}
              margins={wide ? WIDE_MARGINS : small ? SMALL_MARGINS : undefined}
              onShot={(disc, ix, iy) => void sync.shootDisc(disc, ix, iy)}
              onContact={effects.onContact}
              onDrag={(isAiming) => screen.setState(isAiming ? { isAiming, aimedIn: view.version } : { isAiming })}
              toLocal={turned ? (x, y) => toStage(effects.stage.current!.getBoundingClientRect(), turned, x, y) : undefined}
            />
          </div>
          {!isOver && <MatchHud first={first} second={second} onBack={onBack} />}
          <MatchMoments inset={insetStyle(inset)} />
        </div>
        {phase === 'booting' && (
          <div className="fm flex">
            <MatchLoading onLeave={toGames} />
          </div>
        )}
      </div>
      <MatchSheets onLeave={toGames} />
      {isOver && <MatchEnd match={match} xpBefore={xpBefore} onGames={toGames} />}
    </MatchContext>
  )
}

/** Each phone shows its own stadium and ball, but both players' discs. */
function pitchKit(ownKit: FootballKit, a: FootballPlayer['kit'], b: FootballPlayer['kit']): PitchKit {
  const { stadium, ball } = normalizeKit(ownKit)
  const [kitA, kitB] = [normalizeKit(a), normalizeKit(b)]
  return { stadium, ball, discA: kitA.disc, clubA: kitA.club, discB: kitB.disc, clubB: kitB.club }
}
