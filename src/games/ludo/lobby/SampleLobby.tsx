import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { useReactionOverlay } from '#/games/platform/reactions/useReactionOverlay'
import { OWN_TABLE, useMyTableStore } from '#/games/platform/rooms/myTableStore'
import { useSampleGames } from '#/games/platform/sampleGames'
import { useBotPeople } from '#/people/loadSamplePeople'
import { Button } from '#/ui/kit/buttons/Button'
import { ConfirmSheet } from '#/ui/kit/sheets/ConfirmSheet'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { freshSavedMatch, useLudoMatchStore } from '../bot/ludoMatchStore'
import { botsAt, OWN_SEAT } from '../rules/ludoSeats'
import { useLudoPlayers } from '../table/useLudoPlayers'
import { LobbyView } from './LobbyView'
import type { LobbyProps } from './LudoLobby'
import { lobbyReaction } from './lobbyReaction'
import { assignSeats, lobbyOrder, openingSeat } from './lobbySeats'
import { setLudoHandoff } from './ludoHandoff'

/** When each built-in opponent throws, by seat, and when the user's die rolls by itself. */
const THROW_AFTER_MS: Record<number, number> = { 0: 700, 1: 1500, 2: 2400, [OWN_SEAT]: 5000 }
const COME_MS = 1600
const ENTER_MS = 1700
const COOL_MS = 520

/** The table for users without an account. Sample people join it, and the highest throw gets the first turn. */
export function SampleLobby({ game, seats, room, cup }: LobbyProps) {
  const t = useT()
  const navigate = useNavigate()
  const order = lobbyOrder(seats)
  const table = useSampleGames().rooms.find((sample) => sample.id === room && sample.game === game)
  const [come, setCome] = useState(0)
  const guests = botsAt(useBotPeople()).filter(({ id }) => !table?.players.some((player) => player.id === id))
  const people = assignSeats(order, [...(table?.players ?? []), ...guests.slice(0, come)])
  const players = useLudoPlayers({ people: [0, 1, 2, 3].map((seat) => people[seat]), own: OWN_SEAT, online: false })
  const [throws, setThrows] = useState<Record<number, number>>({})
  const [flights, throwFace] = useReactionOverlay()
  const entered = useRef(false)
  /** There is an unfinished game, which a new one replaces. */
  const [asks, setAsks] = useState(() => freshSavedMatch(useLudoMatchStore.getState().saved, serverNow()) !== null)
  const isOwn = room === null || room === OWN_TABLE

  const full = order.every((seat) => people[seat] !== undefined)
  const first = full && order.every((seat) => throws[seat]) ? openingSeat(order, throws) : null

  // No other users can join this table, so the built-in opponents take the free seats one by one.
  useEffect(() => {
    if (full || asks) return
    const timer = setInterval(() => setCome((before) => before + 1), COME_MS)
    return () => clearInterval(timer)
  }, [full, asks])

  function throwDieFor(seat: number): void {
    if (throws[seat]) return
    if (seat === OWN_SEAT) haptic('launch')
    playSfx('dice-roll', { seat })
    setThrows((before) => (before[seat] ? before : { ...before, [seat]: 1 + Math.floor(Math.random() * 6) }))
  }
  const throwLater = useEffectEvent(throwDieFor)
  const key = order.join()
  useEffect(() => {
    if (!full || asks) return
    const timers = key.split(',').map((seat) => setTimeout(() => throwLater(Number(seat)), THROW_AFTER_MS[Number(seat)]))
    return () => timers.forEach(clearTimeout)
  }, [full, asks, key])

  function enterGame(): void {
    if (entered.current) return
    entered.current = true
    setLudoHandoff({ order, first, people: [0, 1, 2, 3].map((seat) => people[seat] ?? null), cup })
    useLudoMatchStore.getState().clear()
    if (isOwn) useMyTableStore.getState().close()
    navigate('/ludo', { replace: true })
  }
  const announceFirstSeat = useEffectEvent(() => {
    const isOwnSeat = first === OWN_SEAT
    haptic(isOwnSeat ? 'success' : 'light')
    playSfx(isOwnSeat ? 'turn' : 'dice-land', { seat: first! })
  })
  const showCheer = useEffectEvent(() => first !== OWN_SEAT && throwFace('cool', lobbyReaction(players[first!]!, seats)))
  const enterLater = useEffectEvent(enterGame)
  useEffect(() => {
    if (first === null) return
    announceFirstSeat()
    const timers = [setTimeout(() => showCheer(), COOL_MS), setTimeout(() => enterLater(), ENTER_MS)]
    return () => timers.forEach(clearTimeout)
  }, [first])

  const openOwnTable = useEffectEvent(() => room === null && useMyTableStore.getState().open(game))
  useEffect(() => {
    if (!asks) openOwnTable()
  }, [asks])

  const toGames = () => leaveTo(navigate, '/game')
  return (
    <>
      <LobbyView
        game={game}
        order={order}
        people={people}
        first={first}
        flights={flights}
        throws={full ? throws : null}
        onReact={(id) => throwFace(id, lobbyReaction(players[OWN_SEAT]!, seats))}
        onBack={toGames}
        onQuit={
          first === null
            ? () => {
                if (isOwn) useMyTableStore.getState().close()
                toGames()
              }
            : undefined
        }
      >
        {first !== null ? (
          <Button variant="gold" size="lg" block onClick={enterGame}>
            {t(first === OWN_SEAT ? 'ludo.lobby.firstYou' : 'ludo.lobby.go')}
          </Button>
        ) : (
          <Button variant="primary" size="lg" block disabled={!full || !!throws[OWN_SEAT]} onClick={() => throwDieFor(OWN_SEAT)}>
            {t(!full ? 'ludo.lobby.seatOpen' : throws[OWN_SEAT] ? 'ludo.lobby.waiting' : 'ludo.lobby.roll')}
          </Button>
        )}
      </LobbyView>
      <ConfirmSheet
        open={asks}
        onClose={toGames}
        // The sheet closes with the state, and `onClose` would leave the lobby.
        onConfirm={() => {
          setAsks(false)
          return false
        }}
        title={t('ludo.lobby.replace')}
        text={t('ludo.lobby.replace.body')}
        confirm={t('ludo.lobby.replace.yes')}
        danger
      />
    </>
  )
}
