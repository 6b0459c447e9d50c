import { useEffect, useEffectEvent, useState } from 'react'
import { useNavigate } from 'react-router'
import { haptic } from '#/core/device/haptics'
import { shareLink } from '#/core/device/share'
import { onChannelReady } from '#/core/realtime/socket'
import { matchPath } from '#/games/platform/gamePaths'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { onRoomReaction } from '#/games/platform/match/matchEvents'
import { useReactionOverlay } from '#/games/platform/reactions/useReactionOverlay'
import { createRoom, fetchRoom, leaveRoom, sendRoomReaction, syncRoom } from '#/games/platform/rooms/roomCalls'
import { useMyUserId } from '#/people/ownIdentity'
import { localizeDigits } from '#/ui/i18n/format'
import { useLocale, useNum, usePick, useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { leaveTo } from '#/ui/kit/navigation'
import { roomLink } from '#/ui/rules/gameLinks'
import { playSfx } from '#/ui/sound/sfx'
import { LobbyView } from './LobbyView'
import type { LobbyProps } from './LudoLobby'
import { lobbyReaction } from './lobbyReaction'
import { lobbyOrder, othersIn, seatPeople } from './lobbySeats'
import { useLudoMatchStore } from './ludoMatchStore'
import { OWN_SEAT } from './ludoSeats'
import { useLudoPlayers } from './useLudoPlayers'

/** A table of the server's. As soon as the match begins there, everybody goes to the board. */
export function RoomLobby({ game, seats, room: given, cup }: LobbyProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const locale = useLocale()
  const navigate = useNavigate()
  const myId = useMyUserId()
  const [id, setId] = useState<number | null>(null)
  const room = useGamesHub(({ roomsWire }) => (id === null ? undefined : roomsWire[id]))
  const order = lobbyOrder(seats)
  const others = room ? othersIn(room, myId) : []
  const people = seatPeople(order, others)
  const players = useLudoPlayers({ people: [0, 1, 2, 3].map((seat) => people[seat]), own: OWN_SEAT, online: true })
  const [flights, fly] = useReactionOverlay()

  const toGames = () => leaveTo(navigate, '/game')

  const find = useEffectEvent(() => (Number(given) > 0 ? fetchRoom(given!) : createRoom(game, Number(cup) || null)))
  const leave = useEffectEvent(toGames)
  useEffect(() => {
    let here = true
    void find().then((found) => {
      if (!here) return
      if (found) setId(found.id)
      else leave()
    })
    return () => {
      here = false
    }
  }, [])

  useEffect(() => {
    if (id === null) return
    const sync = () => void syncRoom(id).catch(() => {})
    sync()
    return onChannelReady(sync)
  }, [id])

  const state = room?.state
  const matchId = state === 'started' ? room?.match_id : null
  const enter = useEffectEvent((match: number) => {
    useLudoMatchStore.getState().clear()
    haptic('success')
    navigate(matchPath(game, match), { replace: true })
  })
  useEffect(() => {
    if (matchId) enter(matchId)
    else if (state === 'closed') leave()
  }, [matchId, state])

  const hear = useEffectEvent((userId: number, emoji: string) => {
    const sender = players.find(({ person }) => person?.id === userId)
    if (!sender) return
    fly(emoji, lobbyReaction(sender, seats))
    playSfx('message')
  })
  useEffect(() => onRoomReaction((roomId, userId, emoji) => roomId === id && hear(userId, emoji)), [id])

  const free = order.filter((seat) => people[seat] === undefined).length
  const missing = others.find((person) => person && !person.online)
  const waiting = free
    ? t('ludo.lobby.seatOpen')
    : missing && state === 'open'
      ? t('ludo.lobby.waitingFor', { name: pick(missing.name) })
      : null

  function invite(): void {
    if (room) void shareLink({ title: t('ludo.title'), text: t('ludo.lobby.inviteText', { n: num(free) }), url: roomLink(room.code) })
  }
  return (
    <LobbyView
      {...{ game, order, people, flights }}
      code={room ? localizeDigits(room.code, locale) : '…'}
      note={waiting}
      onInvite={invite}
      onBack={toGames}
      onQuit={() => {
        if (id !== null) void leaveRoom(id)
        toGames()
      }}
      onReact={(emoji) => {
        fly(emoji, lobbyReaction(players[OWN_SEAT]!, seats))
        if (id !== null) sendRoomReaction(id, emoji).catch(() => {})
      }}
    >
      <Button variant="primary" size="lg" block disabled={!room} onClick={invite}>
        {t('ludo.lobby.invite')}
      </Button>
    </LobbyView>
  )
}
