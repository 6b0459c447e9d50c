import { useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import { useMyUserId } from '#/account/ownIdentity'
import { cupPlayers } from '#/competitions/cups/cupPlayers'
import { haptic } from '#/core/device/haptics'
import { localizeDigits } from '#/core/i18n/format'
import { useLocale, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { playSfx } from '#/core/sound/sfx'
import { enterMatch } from '#/games/platform/hub/hubRoutes'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { FriendRoomTicketSheet } from '#/games/platform/lobby/FriendRoomTicketSheet'
import { TableCodeSheet } from '#/games/platform/lobby/TableCodeSheet'
import { useLobby } from '#/games/platform/lobby/useLobby'
import { onRoomReaction } from '#/games/platform/match/matchEvents'
import { useReactionOverlay } from '#/games/platform/reactions/useReactionOverlay'
import { RoomInviteSheet } from '#/games/platform/rooms/RoomInviteSheet'
import { sendRoomReaction } from '#/games/platform/rooms/roomCalls'
import { Button } from '#/ui/kit/buttons/Button'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { OWN_SEAT } from '../rules/ludoSeats'
import { useLudoPlayers } from '../table/useLudoPlayers'
import { LobbyView } from './LobbyView'
import type { LobbyProps } from './LudoLobby'
import { lobbyReaction } from './lobbyReaction'
import { assignSeats, hasMovesLeft, lobbyOrder, othersIn } from './lobbySeats'

/** A table on the server. When its match begins, all players go to the board. */
export function RoomLobby({ game, seats, cup }: LobbyProps) {
  const t = useT()
  const locale = useLocale()
  const navigate = useNavigate()
  const myId = useMyUserId()
  const lobby = useLobby({ game, isPublic: true, cupPlayers, isWanted: hasMovesLeft }, false)
  const { table, found, notice, tableToConfirm, entering, codeError } = useStore(lobby.store)
  const id = table?.id ?? null
  const room = useGamesHub(({ roomsWire }) => (id === null ? undefined : roomsWire[id]))
  const [inviting, setInviting] = useState(false)
  /** The table of the invitation, also while its sheet closes. */
  const [ticket, setTicket] = useState(table)
  if (inviting && ticket !== table) setTicket(table)
  const order = lobbyOrder(seats)
  const others = room ? othersIn(room, myId) : []
  const people = assignSeats(order, others)
  const players = useLudoPlayers({ people: [0, 1, 2, 3].map((seat) => people[seat]), own: OWN_SEAT, online: true })
  const [flights, throwFace] = useReactionOverlay()

  const toGames = () => leaveTo(navigate, '/game')
  const enterFoundMatch = useEffectEvent(() => {
    if (!found) return
    haptic('success')
    const noCup = cup !== null && found.cup_id !== cup
    void enterMatch(found, (path) => navigate(path, { replace: true, state: { noCup } }))
  })
  useEffect(() => {
    if (found) enterFoundMatch()
  }, [found])
  const showNotice = useEffectEvent((why: TextKey) => {
    const playComputer = { label: t('ludo.lobby.computer'), onPress: () => navigate(`/ludo?seats=${seats}`) }
    const action = !table && why === 'lobby.offline' ? playComputer : undefined
    pushAlert({ id: 'ludo.lobby', tone: 'warning', title: t(why), action })
    lobby.showNotice(null)
    setInviting(false)
    // This page contains nothing but the table, so the user leaves it if there is none.
    if (!table) toGames()
  })
  useEffect(() => {
    if (notice !== null) showNotice(notice)
  }, [notice])

  const showReaction = useEffectEvent((userId: number, emoji: string) => {
    const sender = players.find(({ person }) => person?.id === userId)
    if (!sender) return
    throwFace(emoji, lobbyReaction(sender, seats))
    playSfx('message')
  })
  useEffect(() => onRoomReaction((roomId, userId, emoji) => roomId === id && showReaction(userId, emoji)), [id])

  const free = order.some((seat) => people[seat] === undefined)
  const missing = others.find((person) => person && !person.online)
  const waiting = free
    ? t('ludo.lobby.seatOpen')
    : missing && room?.state === 'open'
      ? t('ludo.lobby.waitingFor', { name: missing.name })
      : null
  function openInvitation(): void {
    lobby.inviteOthers()
    setInviting(true)
  }
  return (
    <>
      <LobbyView
        game={game}
        order={order}
        people={people}
        flights={flights}
        code={room?.private ? localizeDigits(room.code, locale) : undefined}
        note={waiting}
        forCup={cup !== null}
        onInvite={openInvitation}
        onBack={toGames}
        onQuit={() => {
          lobby.leaveTable()
          toGames()
        }}
        onReact={(emoji) => {
          throwFace(emoji, lobbyReaction(players[OWN_SEAT]!, seats))
          if (id !== null) sendRoomReaction(id, emoji).catch(() => {})
        }}
      >
        <div className="flex flex-wrap gap-2 *:grow">
          <Button variant="primary" size="lg" disabled={!table} onClick={openInvitation}>
            {t('ludo.lobby.invite')}
          </Button>
          <Button onClick={lobby.enterCode}>{t('lobby.code.title')}</Button>
        </div>
      </LobbyView>
      <FriendRoomTicketSheet
        open={inviting}
        game={game}
        code={ticket?.code ?? null}
        until={ticket?.until}
        waiting={room?.private === false ? 'ludo.lobby.host.filling' : undefined}
        onShared={lobby.noteShared}
        onClose={() => {
          setInviting(false)
          lobby.endInvitation()
        }}
      />
      <TableCodeSheet open={entering} trouble={codeError} onClose={lobby.closeCode} onGo={lobby.findTable} />
      <RoomInviteSheet room={tableToConfirm} onJoin={() => tableToConfirm && lobby.join(tableToConfirm.id)} onClose={lobby.declineTable} />
    </>
  )
}
