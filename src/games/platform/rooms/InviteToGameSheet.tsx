import { Check, Clock } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useMyName } from '#/account/ownIdentity'
import { useTickUntil } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { failureText } from '#/core/net/request/failure'
import { inviteLink } from '#/core/rules/gameLinks'
import { useSessionStore } from '#/core/session/sessionStore'
import type { Person } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { Rise } from '#/ui/kit/animation/Rise'
import { ShareRow } from '#/ui/kit/buttons/ShareRow'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useEndOnLeave } from '#/ui/navigation/visits'
import { GAME_NAME_KEYS, type GameId } from '../gameCatalogue'
import { friendPath } from '../gamePaths'
import { GameArt } from '../hub/GameArt'
import { GameFacts } from '../hub/GameFacts'
import { useGamesHub } from '../hub/hubStore'
import { gameCatalogue } from '../tables'
import { canInviteAgain, INVITE_COOLDOWN_MS, useGameInvitesSent } from './invitesSentStore'
import { type InviteError, inviteToGame, useCountsAsNewChat } from './inviteToGame'

interface InviteToGameSheetProps {
  /** The sheet is open while this is set. */
  who: Person | null
  onClose: () => unknown
  /** Shown below the games. */
  footer?: ReactNode
}

export function InviteToGameSheet({ who, onClose, footer }: InviteToGameSheetProps) {
  const t = useT()
  // Each new person starts with fresh state, even if the sheet was still closing.
  const [given, setGiven] = useState({ who, times: 0 })
  if (given.who !== who) setGiven({ who, times: given.times + 1 })
  return (
    <Sheet open={who !== null} onClose={onClose} title={t('gameInvite.title')} tone="grouped">
      {who && <Invitation key={given.times} who={who} footer={footer} onClose={onClose} />}
    </Sheet>
  )
}

function Invitation({ who, footer, onClose }: { who: Person; footer: ReactNode; onClose: () => unknown }) {
  const [sent, setSent] = useState<GameId | null>(null)
  return sent ? (
    <Sent who={who} game={sent} onClose={onClose} />
  ) : (
    <GameChoice who={who} footer={footer} onSent={setSent} onClose={onClose} />
  )
}

interface GameChoiceProps extends Omit<InviteToGameSheetProps, 'who'> {
  who: Person
  onSent: (game: GameId) => void
}

function GameChoice({ who, footer, onSent, onClose }: GameChoiceProps) {
  const t = useT()
  const [error, setError] = useState<InviteError | null>(null)
  const [busy, setBusy] = useState<GameId | null>(null)
  const invited = useGameInvitesSent(({ sent }) => sent)
  const last = invited[who.id]
  const now = useTickUntil(last ? last.at + INVITE_COOLDOWN_MS : null, true)
  const resting = !busy && !canInviteAgain(invited, who.id, now)
  const games = gameCatalogue(useGamesHub(({ catalogue }) => catalogue))
  const startsChat = useCountsAsNewChat(who.id)
  const navigate = useNavigate()

  async function sendInvite(game: GameId) {
    haptic('success')
    setError(null)
    setBusy(game)
    const why = await inviteToGame(who.id, game).catch(failureText)
    setBusy(null)
    if (why) setError(why)
    else onSent(game)
  }

  function chooseGame(game: GameId): void {
    const table = resting && friendPath(game)
    if (!table) return void sendInvite(game)
    onClose()
    navigate(table)
  }

  const warning = error ?? (resting ? 'gameInvite.cooldown' : null)
  return (
    <>
      <div className="mb-4 flex items-center gap-3">
        <PersonAvatar person={who} size={52} presence />
        <div className="min-w-0 flex-1">
          <PersonName person={who} className="h2" />
          <p className="small text-ink-muted">{t('gameInvite.sub')}</p>
          {startsChat && <p className="small text-ink-muted">{t('gameInvite.startsChat')}</p>}
        </div>
      </div>
      {warning && (
        <p role="status" className="small mb-3 flex items-center gap-2 rounded-field bg-warning-soft px-3 py-2.5 text-warning">
          <Clock aria-hidden="true" size={16} className="shrink-0" />
          <span>
            {t(warning)} {resting && t('game.invite.table')}
          </span>
        </p>
      )}
      <ListGroup>
        {games.map((game) => (
          <ListRow
            key={game.id}
            disabled={busy !== null || (resting && !friendPath(game.id))}
            lead={<GameArt game={game.id} size="sm" className="size-11 rounded-field" />}
            title={t(GAME_NAME_KEYS[game.id])}
            hint={<GameFacts game={game} />}
            onClick={() => chooseGame(game.id)}
          />
        ))}
      </ListGroup>
      {footer}
    </>
  )
}

function Sent({ who, game, onClose }: { who: Person; game: GameId; onClose: () => unknown }) {
  const t = useT()
  const myName = useMyName()
  const myId = useSessionStore(({ userId }) => userId)
  const names = { name: who.name, game: t(GAME_NAME_KEYS[game]) }
  useEndOnLeave(onClose)

  return (
    <Rise className="flex flex-col items-center pb-2 text-center">
      <span className="relative mt-2">
        <GameArt game={game} size="sm" className="size-24 rounded-card shadow-elev-1" />
        <span className="-end-2 -bottom-2 absolute grid size-9 place-items-center rounded-full bg-success text-surface ring-4 ring-ground">
          <Check aria-hidden="true" size={20} strokeWidth={3} />
        </span>
      </span>
      <h2 className="h1 mt-5">{t('gameInvite.sent')}</h2>
      <p className="mt-1 max-w-72 text-balance text-ink-muted">{t('gameInvite.sent.body', names)}</p>
      {myId && (
        <>
          <h3 className="small mt-6 pb-2.5 text-ink-muted">{t('gameInvite.sendLink')}</h3>
          <ShareRow
            title={t('gameInvite.title')}
            text={t('gameInvite.incoming.body', { name: myName, game: names.game })}
            link={inviteLink(myId, game)}
            className="w-full"
          />
        </>
      )}
    </Rise>
  )
}
