import { useEffect, useRef } from 'react'
import { useStore } from 'zustand'
import { isMe, useMyAvatar, useMyName } from '#/account/ownIdentity'
import { useCupRematch } from '#/competitions/cups/useCupRematch'
import { MINUTE } from '#/lib/time'
import { toPersonCached } from '#/people/toPersonCached'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { playedWith } from '../../platform/lobby/rematch'
import { useRematch } from '../../platform/lobby/useRematch'
import { type MatchMinutes, normalizeMinutes, useFootballStore } from '../footballStore'
import { sendSettings } from '../lobby/settings'
import { sideOfSeat } from '../rules/footballState'
import type { FootballSide } from '../rules/world'
import { type EndPlayer, FootballEndScreen } from './FootballEndScreen'
import { mySideIn, playerOf } from './footballView'
import type { FootballResultRow } from './footballWire'
import type { OpenedMatch } from './matchTools'

const LOBBY = '/football/lobby'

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
  match: OpenedMatch
  /** The user's experience during the match; null if they have opened it after its end. */
  xpBefore: number | null
  onGames: () => void
}

/** What shows once a match is over. */
export function MatchEnd({ match: { sync, screen }, xpBefore, onGames }: MatchEndProps) {
  const navigate = useNavigate()
  const myFace = useMyAvatar()
  const myName = useMyName()
  const gaveUp = useStore(screen, (state) => state.gaveUp)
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
  const isVoid = view.state === 'void' || result?.void === true
  const hasBot = rows.some((row) => row !== me && row.bot)
  const saveMinutes = useSavedMinutes()
  const again = useRematch({
    game: 'football',
    match: sync.id,
    others: mySide && (!isVoid || view.isArranged) && !hasBot ? playedWith(players) : [],
    cup,
    saveMatchKind: () => saveMinutes(String(minutes)),
    findOpponent: useCupRematch('football', cup),
  })
  return (
    <FootballEndScreen
      isVoid={isVoid}
      me={me}
      leaver={leaver ? faceOf(leaver).name : undefined}
      mySide={mySide}
      players={{ a: faceOf('a'), b: faceOf('b') }}
      winner={winner}
      gaveUp={gaveUp}
      xpBefore={xpBefore}
      score={view.score}
      shots={shots}
      misses={timeouts}
      again={again}
      onBack={() => (mySide ? navigate(LOBBY, { replace: true }) : onGames())}
    />
  )
}
