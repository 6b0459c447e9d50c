import type { ReactNode } from 'react'
import { useT } from '#/core/i18n/hooks'
import type { Identity } from '#/people/person'
import { levelOf, useProgressStore } from '#/rewards/level/progressStore'
import { PersonName } from '#/ui/identity/PersonName'
import { SlidingNumber } from '#/ui/kit/animation/SlidingNumber'
import { cn } from '#/ui/kit/cn'
import { LevelBadge } from '#/ui/kit/pictures/LevelBadge'
import type { PipMark, QuizMatch } from '../rules/quizMatch'
import { opponentLevel } from './opponentLevel'
import { hitsIn, myPips, theirPips } from './pips'
import { QuizAvatar, QuizPips, QuizSayBubble, useQuestionMark } from './QuizPieces'
import type { QuizReactions } from './useQuizReactions'

interface QuizHeaderProps {
  match: QuizMatch
  me: Identity
  /** Whether the opponent's answer to this question may be shown. */
  peek: boolean
  reactions: QuizReactions
  /** Leaves out the opponent for now, because the screen renders in several steps. */
  withoutThem: boolean
}

/** Both players and their progress. */
export function QuizHeader({ match, me, peek, reactions, withoutThem }: QuizHeaderProps) {
  const t = useT()
  const { level } = levelOf(useProgressStore(({ xp }) => xp))
  const unknown = useQuestionMark()
  const [mine, theirs] = [myPips(match), theirPips(match, peek)]
  const lead = hitsIn(mine) - hitsIn(theirs)
  const { opponent } = match
  return (
    <div className="quiz-players relative mx-auto mt-2.5 flex w-full max-w-120 gap-2 px-3">
      <Player
        side="me"
        pips={mine}
        score={mine.includes('done') ? unknown : undefined}
        leading={lead > 0}
        name={<PersonName person={{ ...me, name: t('quiz.you') }} className="small" />}
      >
        <QuizAvatar person={me} size={48} face={reactions.myFace} said={reactions.mine}>
          <LevelBadge level={level} size={24} className="-end-1.5 -bottom-1.5 absolute" />
        </QuizAvatar>
      </Player>
      {/* biome-ignore lint/a11y/useSemanticElements: an `hr` would draw a line */}
      <span role="separator" aria-label={t('quiz.vs')} dir="ltr" className="quiz-versus">
        VS
      </span>
      {!withoutThem && (
        <Player side="them" pips={theirs} leading={lead < 0} name={<PersonName person={opponent} className="small" />}>
          <QuizAvatar person={opponent} size={48} said={reactions.theirs}>
            <LevelBadge level={opponentLevel(opponent)} size={24} className="-start-1.5 -bottom-1.5 absolute" />
          </QuizAvatar>
        </Player>
      )}
      <QuizSayBubble said={reactions.theirs.said} end below />
    </div>
  )
}

interface PlayerProps {
  side: 'me' | 'them'
  pips: readonly PipMark[]
  /** Replaces the number of right answers. */
  score?: string
  leading: boolean
  name: ReactNode
  children: ReactNode
}

const Player = ({ side, pips, score, leading, name, children }: PlayerProps) => (
  <div className={cn('quiz-player', side === 'me' ? 'is-me' : 'is-them', leading && 'is-leading')}>
    {children}
    <span className={cn('min-w-0 flex-1', side === 'them' && 'text-end')}>
      {name}
      <QuizPips pips={pips} className={cn('mt-1.5', side === 'them' && 'flex-row-reverse')} />
    </span>
    <span className="quiz-score">{score ?? <SlidingNumber value={hitsIn(pips)} />}</span>
  </div>
)
