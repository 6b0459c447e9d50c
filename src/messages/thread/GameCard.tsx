import { ArrowRight, Gamepad2, Lightbulb, Swords } from 'lucide-react'
import { type ReactNode, use, useEffect } from 'react'
import { useMyAvatar } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import { InFrontContext } from '#/core/device/inFront'
import { localizeDigits } from '#/core/i18n/format'
import { useDir, useLocale, useNum, usePercent, useT } from '#/core/i18n/hooks'
import { type GameLink, inviteLink, roomLink } from '#/core/rules/gameLinks'
import { langAndDir } from '#/core/text/langAndDir'
import { chatGameNameKey, gameArtUrl, hasGameArt } from '#/games/platform/gameCatalogue'
import { GameArt } from '#/games/platform/hub/GameArt'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { refreshGamesHub } from '#/games/platform/hub/refreshHub'
import type { ChatGame, ChatMessage } from '#/messages/records'
import { Avatar } from '#/ui/identity/Avatar'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { runningMatch, usePendingAnswers } from './answerGame'
import { useEndedInvites } from './endedInvites'
import { useThreadTools } from './threadTools'

/** Text key for the game's state, as seen by the current user. */
function stateKey({ state, myScore = 0, theirScore = 0 }: ChatGame, mine: boolean) {
  if (state === 'result')
    return myScore > theirScore ? 'chat.game.wonMine' : theirScore > myScore ? 'chat.game.wonTheirs' : 'chat.game.drew'
  if (state === 'declined') return mine ? 'chat.game.declinedMine' : 'chat.game.declined'
  if (state === 'accepted') return mine ? 'chat.game.acceptedMine' : 'chat.game.accepted'
  return mine ? 'chat.game.inviteMine' : 'chat.game.invite'
}

interface SideProps {
  face: ReactNode
  won?: boolean
  children: ReactNode
}
const Side = ({ face, won = false, children }: SideProps) => (
  <span className="grid w-19 justify-items-center gap-1 text-center font-bold">
    <span className={cn('relative rounded-full p-[3px]', won ? 'bg-gold-metal shadow-glow-gold' : 'bg-ground')}>{face}</span>
    <span className="small max-w-full truncate tabular-nums">{children}</span>
  </span>
)

interface GameInviteCardProps {
  message: ChatMessage
  game: ChatGame
  /** This is the newest card: an unanswered invitation, or a match that may still be running. */
  open: boolean
}

/** The two players and the picture of their game. */
export function GameInviteCard({ message, game, open }: GameInviteCardProps) {
  const t = useT()
  const num = useNum()
  const percent = usePercent()
  const me = useMyAvatar()
  const { person, answerGame, openMatch } = useThreadTools()
  const isInFront = use(InFrontContext)
  const isAccepted = open && game.state === 'accepted'
  const match = useGamesHub((hub) => (open ? runningMatch(game, person, hub) : undefined))
  // An earlier invitation stays open while another one follows it.
  const isListed = useGamesHub(({ invites }) => invites.some(({ id }) => id === game.inviteId))
  const isEnded = useEndedInvites(({ ids }) => ids.some((id) => id === game.inviteId))
  const isPending = usePendingAnswers(({ ids }) => ids.some((id) => id === game.inviteId))
  const waits = (open || (isListed && !message.mine)) && !isEnded && game.state === 'invite'
  // When the user comes back from the match, checks whether it is still running, so that the card can lead there again.
  useEffect(() => {
    if (isAccepted && isInFront) void refreshGamesHub()
  }, [isAccepted, isInFront])
  const { myScore = 0, theirScore = 0 } = game
  const isResult = game.state === 'result'
  const name = t(chatGameNameKey(game.game))
  const art = !isResult && hasGameArt(game.game) ? gameArtUrl(game.game) : undefined
  const Icon = game.game === 'quiz' ? Lightbulb : isResult ? Gamepad2 : Swords
  const handleAnswer = (how: 'accept' | 'decline') => () => {
    haptic(how === 'accept' ? 'medium' : 'select')
    answerGame(message, how)
  }
  return (
    <span dir={useDir()} className="block w-64 whitespace-normal text-center">
      {art && <GameArt game={game.game} className="aspect-2/1 rounded-none" />}
      <span dir="ltr" className={cn('relative flex items-start justify-between px-5', art ? '-mt-7.5' : 'pt-3.5')}>
        <Side face={<PersonAvatar person={person} size={54} />} won={isResult && theirScore > myScore}>
          {isResult ? num(theirScore) : person.match > 0 && percent(person.match)}
        </Side>
        <span className={cn('grid size-7.5 place-items-center rounded-full bg-(--tint) text-(--quiet)', art ? 'mt-9' : 'mt-4')}>
          <Icon size={16} />
        </span>
        <Side face={<Avatar src={me.src} fallback={me.fallback} size={54} />} won={isResult && myScore > theirScore}>
          {isResult ? num(myScore) : t('chat.game.you')}
        </Side>
      </span>
      <span className="block px-3.5 pb-3.5">
        <b className="h2 block">{name}</b>
        <span className="small block text-(--quiet)">{t(stateKey(game, message.mine), { game: name })}</span>
        {waits && message.mine && <span className="tiny mt-1 block text-(--quiet)">{t('chat.game.waiting')}</span>}
        {waits && !message.mine && (
          <span data-claims="tap" className="mt-3 flex flex-wrap justify-center gap-2 whitespace-nowrap">
            <Button
              variant="primary"
              className="flex-1 px-3"
              loading={isPending}
              trailing={<ArrowRight size={18} className="mirror" />}
              onClick={handleAnswer('accept')}
            >
              {t('chat.game.accept')}
            </Button>
            <Button className="px-3" disabled={isPending} onClick={handleAnswer('decline')}>
              {t('chat.game.decline')}
            </Button>
          </span>
        )}
        {match && (
          <span data-claims="tap" className="mt-3 block">
            <Button
              variant="primary"
              block
              trailing={<ArrowRight size={18} className="mirror" />}
              onClick={() => {
                haptic('medium')
                openMatch(match)
              }}
            >
              {t('lobby.begun.go')}
            </Button>
          </span>
        )}
      </span>
    </span>
  )
}

/** A card for a text with a link to a game or a table. */
export function GameLinkCard({ link, rest }: { link: GameLink; rest: string }) {
  const t = useT()
  const locale = useLocale()
  const { openPiece } = useThreadTools()
  const isRoom = link.kind === 'room'
  const openGameLink = () => {
    haptic('medium')
    openPiece('link', isRoom ? roomLink(link.code) : inviteLink(link.from, link.game))
  }
  return (
    <span dir={useDir()} className="block w-57 whitespace-normal py-1">
      {rest && (
        <span {...langAndDir(rest)} className="block pb-2">
          {rest}
        </span>
      )}
      <span className="flex items-center gap-2.5 pb-2.5">
        {!isRoom && hasGameArt(link.game) ? (
          <GameArt game={link.game} size="sm" className="size-10 rounded-full" />
        ) : (
          <span className="grid size-10 shrink-0 place-items-center rounded-full bg-(--tint)">
            <Gamepad2 size={20} />
          </span>
        )}
        <span className="min-w-0">
          <b className="small block truncate">
            {isRoom ? t('chat.table.title') : t('chat.game.invite2', { game: t(chatGameNameKey(link.game)) })}
          </b>
          <span className="tiny block text-(--quiet)">
            {isRoom ? t('chat.table.code', { n: localizeDigits(link.code, locale) }) : t('chat.table.sub')}
          </span>
        </span>
      </span>
      <span data-claims="tap" className="block">
        <Button variant="ink" size="sm" block icon={<Gamepad2 size={16} />} className="bg-(--tint) text-current" onClick={openGameLink}>
          {t('chat.table.go')}
        </Button>
      </span>
    </span>
  )
}
