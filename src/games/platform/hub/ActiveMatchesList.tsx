import { ChevronRight } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { cn } from '#/ui/kit/cn'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import type { ActiveMatch, Pip } from '../tables'
import { Countdown } from './Countdown'
import { GameArt } from './GameArt'
import { MoreLink } from './MoreLink'

interface ActiveMatchesListProps {
  matches: readonly ActiveMatch[]
  /** Number of matches that aren't in the list. */
  hidden: number
  now: number
  onOpen: (match: ActiveMatch) => unknown
  onAll?: () => unknown
  /** Without the heading. */
  bare?: boolean
}

/** The matches that wait for the user's move, with the remaining time. */
export function ActiveMatchesList({ matches, hidden, now, onOpen, onAll, bare = false }: ActiveMatchesListProps) {
  const t = useT()
  if (!matches.length) return null
  return (
    <section>
      {!bare && <SectionHeader title={t('game.active')} onAll={onAll} />}
      <ListGroup>
        {matches.map((match) => (
          <MatchRow key={match.id} match={match} now={now} onOpen={onOpen} />
        ))}
      </ListGroup>
      {onAll && <MoreLink hidden={hidden} onAll={onAll} />}
    </section>
  )
}

/** In a quiz. */
const QUESTIONS = 6
const isOpen = (pip: Pip) => pip === 'open'

function MatchRow({ match, now, onOpen }: { match: ActiveMatch; now: number; onOpen: (match: ActiveMatch) => unknown }) {
  const t = useT()
  const num = useNum()
  const { game, opponent, pips, myTurn } = match
  const answered = pips?.filter((pip) => !isOpen(pip)).length ?? 0
  const status =
    game === 'quiz' && answered < QUESTIONS
      ? t('game.active.quiz', { n: num(answered + 1), total: num(QUESTIONS) })
      : t(game === 'quiz' || myTurn === false ? 'game.active.waiting' : 'game.active.turn')
  const isMine = game !== 'quiz' && myTurn !== false
  return (
    <ListRow
      id={`match-${match.id}`}
      className={cn(isMine && 'before:absolute before:inset-y-3 before:start-0 before:w-1 before:rounded-e-full before:bg-brand')}
      lead={<PersonAvatar person={opponent} presence />}
      title={<PersonName person={opponent} />}
      hint={
        <span className="flex items-center gap-1.5">
          <GameArt game={game} size="sm" />
          <span className={cn('truncate', isMine && 'font-medium text-brand')}>{status}</span>
          {pips && <Pips pips={pips} />}
        </span>
      }
      onClick={() => onOpen(match)}
      trailing={
        <span className="flex items-center gap-1">
          <Countdown left={match.expiresAt - now} />
          <ChevronRight aria-hidden="true" size={18} className="mirror text-ink-faint" />
        </span>
      }
    />
  )
}

const PIP_LOOKS = { hit: 'bg-success', wrong: 'bg-danger', open: 'bg-line-strong' } as const satisfies Record<Pip, string>

const Pips = ({ pips }: { pips: readonly Pip[] }) => (
  <span aria-hidden="true" className="flex shrink-0 gap-1">
    {pips.map((pip, k) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the question
      <i key={k} className={cn('size-1.5 rounded-full', PIP_LOOKS[pip])} />
    ))}
  </span>
)
