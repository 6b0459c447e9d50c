import { useEffect, useRef, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useStore } from 'zustand'
import { isMe, useMyAvatar, useMyName } from '#/account/ownIdentity'
import { useBackClose } from '#/core/device/backStack'
import { prefersReducedMotion, useMediaQuery } from '#/core/device/mediaQueries'
import { useT } from '#/core/i18n/hooks'
import { useChannelReady } from '#/core/realtime/useChannelReady'
import { MINUTE } from '#/lib/time'
import { useNavigate } from '#/lib/useNavigate'
import type { Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { useProgressStore } from '#/rewards/level/progressStore'
import { leaveTo } from '#/ui/kit/navigation'
import { playedWith } from '../../platform/lobby/rematch'
import { useRematch } from '../../platform/lobby/useRematch'
import { MatchLoading } from '../../platform/match/MatchLoading'
import { useNetQuality } from '../../platform/match/netQuality'
import { matchChannel } from '../../platform/match/transport'
import { otherSide, sideOfSeat } from '../footballState'
import { type MatchMinutes, normalizeMinutes, useFootballStore } from '../footballStore'
import { normalizeKit } from '../kit'
import type { FootballKit } from '../kitCatalogue'
import { sendSettings, useServerSettings } from '../lobby/settings'
import { PitchCanvas, type PitchKit } from '../stage/PitchCanvas'
import { useSchedule } from '../useSchedule'
import { warmUpPhysics } from '../warmUpPhysics'
import type { FootballSide } from '../world'
import { createMatchEffects, type MatchEffects } from './createMatchEffects'
import { type EndPlayer, FootballEndScreen } from './FootballEndScreen'
import { FootballPlayerCard } from './FootballPlayerCard'
import { FootballScoreboard } from './FootballScoreboard'
import { type FollowedFootball, followFootball } from './followFootball'
import { takeFootballPreload } from './footballCalls'
import { isFinished, mySideIn, playerOf } from './footballView'
import type { FootballPlayer, FootballResultRow } from './footballWire'
import { MatchHud } from './MatchHud'
import { MatchMoments } from './MatchMoments'
import { MatchSheets, type OpenSheet } from './MatchSheets'
import { usePitchClock, useTooLate, useTurnSpan } from './useMatchClock'
import { useMatchSound } from './useMatchSound'
import { useMatchTalk } from './useMatchTalk'
import { insetStyle, SMALL_PHONE, toStage, useInset, useStageLayout } from './useStageLayout'
import './match.css'

const LOBBY = '/football/lobby'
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
  const [match] = useState<MatchScreenProps | null>(() => {
    const preloadedMatch = takeFootballPreload(matchId)
    const id = preloadedMatch?.id ?? matchId
    if (id === null) return null
    const director = createMatchEffects(schedule)
    return { director, sync: followFootball(id, director.show, preloadedMatch, watching), code: String(preloadedMatch?.code ?? code) }
  })
  useEffect(() => {
    if (match) return match.sync.start()
    navigate('/game', { replace: true })
  }, [match, navigate])
  useEffect(warmUpPhysics, [])
  return match && <MatchScreen {...match} />
}

interface MatchScreenProps {
  sync: FollowedFootball
  director: MatchEffects
  /** The code with which friends find the match. */
  code: string
}

function MatchScreen({ sync, director, code }: MatchScreenProps) {
  const navigate = useNavigate()
  const state = useStore(sync.store)
  const { view, phase, busy, bodies } = state
  const finished = isFinished(state)
  const mySide = mySideIn(state)
  const plays = mySide !== null
  const own = mySide ?? 'a'
  const other = otherSide(own)
  const runs = phase === 'playing' && !finished
  const deadline = runs && !busy ? view.deadline : null
  const isMyTurn = runs && !busy && plays && view.turn === mySide
  const toGames = () => leaveTo(navigate, '/game')
  const t = useT()

  /** The user's experience during the match. The account's value may already include the match's reward. */
  const [xpBefore, setXpBefore] = useState<number | null>(null)
  useEffect(() => {
    if (runs) setXpBefore((known) => known ?? useProgressStore.getState().xp)
  }, [runs])

  const isGone = phase === 'gone'
  useEffect(() => {
    if (isGone) navigate('/game', { replace: true })
  }, [isGone, navigate])

  const [sheet, setSheet] = useState<OpenSheet | null>(null)
  const [person, setPerson] = useState<Person | null>(null)
  const [dragging, setDragging] = useState(false)
  /** Version of the turn in which the user has started to aim. */
  const [aimed, setAimed] = useState<number | null>(null)
  const [gaveUp, setGaveUp] = useState(false)
  const talk = useMatchTalk(sync)
  useMatchSound(runs, plays, view.version)
  const isLive = useChannelReady(matchChannel(sync.id))
  const slow = useNetQuality((quality) => quality.slow)
  const isLate = useTooLate(deadline)
  const span = useTurnSpan(view.deadline, busy)
  usePitchClock(director.pitch, { side: view.turn, deadline, span, mine: isMyTurn })

  const { wide, turned } = useStageLayout()
  const small = useMediaQuery(SMALL_PHONE)
  const stage = useRef<HTMLDivElement>(null)
  const first = useRef<HTMLDivElement>(null)
  const second = useRef<HTMLDivElement>(null)
  const digits = useRef<HTMLElement>(null)
  const inset = useInset(wide, first, second)
  const order = wide ? (['a', 'b'] as const) : ([other, own] as const)

  const shakes = useStore(director.moments, (moments) => moments.shakes)
  const flies = useStore(director.moments, ({ goal }) => goal !== null)
  useEffect(() => {
    if (shakes && !prefersReducedMotion()) stage.current?.firstElementChild?.animate(SHAKE, 300)
  }, [shakes])

  useServerSettings()
  const hintSeen = useFootballStore((football) => football.hintSeen)
  const kit = useFootballStore((football) => football.kit)
  const opponent = plays ? toPersonCached(playerOf(view, other)?.user) : null
  const onBack = () => (plays && !finished ? setSheet('leave') : toGames())
  useBackClose(runs && sheet === null, onBack)

  // Once the end screen shows, it stays, even if there are turns left to play back.
  const [isOver, setOver] = useState(false)
  if (!isOver && phase === 'over' && !busy) setOver(true)
  return (
    <>
      <div className="fm" data-theme="dark">
        <h1 className="sr-only">{t('game.football')}</h1>
        <div ref={stage} className="fm-stage" data-turned={turned || undefined}>
          <div className="absolute inset-0">
            <PitchCanvas
              handle={director.pitch}
              bodies={bodies}
              turn={finished || busy ? null : view.turn}
              mySide={mySide}
              canAim={isMyTurn && !isLate}
              kit={pitchKit(kit, playerOf(view, 'a')?.kit, playerOf(view, 'b')?.kit)}
              view={wide ? 'wide' : own}
              inset={inset}
              margins={wide ? WIDE_MARGINS : small ? SMALL_MARGINS : undefined}
              onShot={(disc, ix, iy) => void sync.shootDisc(disc, ix, iy)}
              onContact={director.onContact}
              onDrag={(begins) => {
                setDragging(begins)
                if (begins) setAimed(view.version)
              }}
              toLocal={turned ? (x, y) => toStage(stage.current!.getBoundingClientRect(), turned, x, y) : undefined}
            />
          </div>
          {!isOver && (
            <MatchHud
              wide={wide}
              small={small}
              plays={plays}
              finished={finished}
              order={order}
              card={(side) => (
                <FootballPlayerCard
                  key={side}
                  view={view}
                  side={side}
                  mine={side === mySide}
                  vertical={wide}
                  onTurn={runs && !busy && view.turn === side}
                  deadline={view.turn === side ? deadline : null}
                  span={span}
                  talk={talk}
                  onOpen={setPerson}
                />
              )}
              board={
                <FootballScoreboard
                  score={view.score}
                  order={order}
                  startedAt={view.startedAt}
                  endsAt={view.endsAt}
                  finished={finished}
                  slim={wide}
                  code={view.players.length ? code : ''}
                  onReport={opponent ? () => setSheet('report') : undefined}
                  digits={digits}
                  away={flies}
                />
              }
              code={view.players.length ? code : ''}
              canReport={opponent !== null}
              canSay={view.phrases.length > 0}
              talk={talk}
              first={first}
              second={second}
              onBack={onBack}
              onSheet={setSheet}
              onPerson={setPerson}
            />
          )}
          <MatchMoments
            director={director}
            order={order}
            bottom={wide ? null : own}
            mySide={mySide}
            turn={isMyTurn && aimed !== view.version ? view.version : null}
            hint={isMyTurn && !isLate && !hintSeen && !dragging}
            slow={runs && (!isLive || slow)}
            digits={digits}
            stage={stage}
            inset={insetStyle(inset)}
          />
        </div>
        {phase === 'booting' && (
          <div className="fm flex">
            <MatchLoading onLeave={toGames} />
          </div>
        )}
      </div>
      <MatchSheets
        open={sheet}
        onOpen={setSheet}
        person={person}
        onPerson={setPerson}
        opponent={opponent}
        phrases={view.phrases}
        finished={finished}
        onLeave={() => {
          setGaveUp(true)
          return sync.leave().then((isConfirmed) => isConfirmed || toGames())
        }}
        onSay={talk.sendPhrase}
      />
      {isOver && <MatchEnd sync={sync} gaveUp={gaveUp} xpBefore={xpBefore} onGames={toGames} />}
    </>
  )
}

const SHAKE: Keyframe[] = [0, -5, 4, -3, 2, 0].map((x, k) => ({ transform: `translate(${x}px, ${k % 2 ? 2 : 0}px)` }))

/** Each phone shows its own stadium and ball, but both players' discs. */
function pitchKit(ownKit: FootballKit, a: FootballPlayer['kit'], b: FootballPlayer['kit']): PitchKit {
  const { stadium, ball } = normalizeKit(ownKit)
  const [kitA, kitB] = [normalizeKit(a), normalizeKit(b)]
  return { stadium, ball, discA: kitA.disc, clubA: kitA.club, discB: kitB.disc, clubB: kitB.club }
}

/**
 * Returns a function that saves the length of a match for its rematch. When the screen closes, the length that the user has chosen for
 * other matches returns.
 */
function useSavedMinutes(): (minutes: string) => Promise<string | null> {
  const defaultMinutes = useRef<MatchMinutes>(null)
  useEffect(
    () => () => {
      if (defaultMinutes.current) useFootballStore.getState().setMinutes(defaultMinutes.current)
    },
    [],
  )
  return (minutes) => {
    const football = useFootballStore.getState()
    defaultMinutes.current = defaultMinutes.current ?? football.minutes
    football.setMinutes(normalizeMinutes(minutes))
    return sendSettings()
  }
}

interface MatchEndProps {
  sync: FollowedFootball
  gaveUp: boolean
  xpBefore: number | null
  onGames: () => void
}

function MatchEnd({ sync, gaveUp, xpBefore, onGames }: MatchEndProps) {
  const navigate = useNavigate()
  const myFace = useMyAvatar()
  const myName = useMyName()
  const [xp] = useState(() => useProgressStore.getState().xp)
  const state = useStore(sync.store)
  const { view, shots, timeouts } = state
  const { result, players, cup_id: cup } = view
  const mySide = mySideIn(state)

  const rows = (result?.players ?? []) as readonly FootballResultRow[]
  const me = mySide ? (rows.find(({ user_id }) => isMe(user_id)) ?? null) : null
  const sideOf = (row: FootballResultRow | undefined): FootballSide | null => {
    const player = row && players.find(({ user }) => user?.id === row.user_id)
    return player ? sideOfSeat(player.seat) : null
  }
  const winner = result?.void ? null : sideOf(rows.find(({ outcome }) => outcome === 'win'))
  const leaver = sideOf(rows.find((row) => row !== me && row.forfeit))

  const faceOf = (side: FootballSide): EndPlayer => {
    if (side === mySide) return { ...myFace, name: myName }
    const person = toPersonCached(playerOf(view, side)?.user)
    return person ? { name: person.name, src: person.photos[0], fallback: person.fallback } : { name: '—' }
  }
  const minutes = normalizeMinutes(view.startedAt && view.endsAt && Math.round((view.endsAt - view.startedAt) / MINUTE))
  const hasBot = rows.some((row) => row !== me && row.bot)
  const saveMinutes = useSavedMinutes()
  const again = useRematch({
    game: 'football',
    match: sync.id,
    others: mySide && !result?.void && !hasBot ? playedWith(players) : [],
    cup,
    save: () => saveMinutes(String(minutes)),
  })
  return (
    <FootballEndScreen
      isVoid={view.state === 'void' || result?.void === true}
      me={me}
      leaver={leaver ? faceOf(leaver).name : undefined}
      mySide={mySide}
      players={{ a: faceOf('a'), b: faceOf('b') }}
      winner={winner}
      gaveUp={gaveUp}
      xp={xpBefore ?? Math.max(0, xp - (me?.xp ?? 0))}
      score={view.score}
      shots={shots}
      misses={timeouts}
      again={again}
      onBack={() => (mySide ? navigate(LOBBY, { replace: true }) : onGames())}
    />
  )
}
