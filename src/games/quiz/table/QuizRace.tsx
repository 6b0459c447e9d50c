import { Check, Minus, X } from 'lucide-react'
import { useState } from 'react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import type { Identity } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { questionById } from '../rules/questionCache'
import { isAnswered, NO_ANSWER, type TheirAnswer } from '../rules/quizMatch'
import { isRightChoice } from '../rules/quizRules'
import { useQuizSeconds } from './QuizPieces'

/** The result of one answer. `ok` is null if nothing was chosen, or if the result isn't known. */
export interface RoundMark {
  ok: boolean | null
  ms: number
}

export const marksOf = (questionIds: readonly string[], run: readonly (TheirAnswer | null)[]): RoundMark[] =>
  run.map((answer, k) => {
    if (!answer || !isAnswered(answer)) return { ok: null, ms: 0 }
    const { choice, ms, ok = choice < 0 ? null : isRightChoice(questionIds[k]!, choice) } = answer
    return { ok: choice === NO_ANSWER ? null : ok, ms }
  })

export interface Runs {
  me: Identity
  them: Identity
  questionIds: readonly string[]
  mine: readonly RoundMark[]
  theirs: readonly RoundMark[]
}

/** The results of both players, one mark per question. Each opens its question. */
export function QuizRace({ me, them, questionIds, mine, theirs }: Runs) {
  const num = useNum()
  const [open, setOpen] = useState<number | null>(null)
  return (
    <div className="grid grid-cols-[26px_repeat(6,minmax(0,1fr))_24px] items-center gap-x-1 gap-y-2 text-center">
      <span />
      {questionIds.map((id, k) => (
        <span key={id || k} className="tiny font-bold text-ink-muted">
          {num(k + 1)}
        </span>
      ))}
      <span />
      <Row person={me} marks={mine} onOpen={setOpen} className="is-me" />
      <Row person={them} marks={theirs} onOpen={setOpen} className="is-them" />
      <QuizPeekSheet runs={{ me, them, questionIds, mine, theirs }} round={open} onClose={() => setOpen(null)} />
    </div>
  )
}

function Row({
  person,
  marks,
  onOpen,
  className,
}: {
  person: Identity
  marks: readonly RoundMark[]
  onOpen: (round: number) => void
  className: string
}) {
  const t = useT()
  const num = useNum()
  return (
    <div className={cn('contents', className)}>
      <PersonAvatar person={person} size={26} named />
      {marks.map((mark, k) => (
        <PlainButton
          // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the question
          key={k}
          aria-label={t('quiz.peek.title', { n: num(k + 1) })}
          className="hit mx-auto w-full max-w-7.5"
          feel="select"
          onClick={() => onOpen(k)}
        >
          <MarkDisc ok={mark.ok} />
        </PlainButton>
      ))}
      <b className="text-(--c) text-[20px]/7">{num(marks.filter(({ ok }) => ok).length)}</b>
    </div>
  )
}

const MarkDisc = ({ ok }: Pick<RoundMark, 'ok'>) => {
  const Icon = ok === null ? Minus : ok ? Check : X
  return (
    <span
      className={cn(
        'grid aspect-square place-items-center rounded-full',
        ok === null ? 'bg-fill text-ink-muted' : ok ? 'bg-success text-surface' : 'bg-danger-soft text-danger',
      )}
    >
      <Icon size={16} strokeWidth={3} aria-hidden="true" />
    </span>
  )
}

/** One question again, with the answers of both players. */
function QuizPeekSheet({ runs, round, onClose }: { runs: Runs; round: number | null; onClose: () => void }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  /** Keeps the content while the sheet closes. */
  const [shown, setShown] = useState(0)
  if (round !== null && round !== shown) setShown(round)
  const { text, choices, answer } = questionById(runs.questionIds[shown]!)
  const right = choices[answer]
  return (
    <Sheet open={round !== null} onClose={onClose} title={t('quiz.peek.title', { n: num(shown + 1) })}>
      <p className="h2 text-balance text-center">{pick(text)}</p>
      {right && (
        <p className="mt-2 flex items-center justify-center gap-1.5 font-bold text-success">
          <Check size={18} strokeWidth={3} aria-hidden="true" />
          {pick(right)}
        </p>
      )}
      <div className="mt-4 grid grid-cols-2 gap-2">
        <AnswerBox label={t('quiz.you')} mark={runs.mine[shown]!} />
        <AnswerBox label={runs.them.name} mark={runs.theirs[shown]!} />
      </div>
    </Sheet>
  )
}

function AnswerBox({ label, mark: { ok, ms } }: { label: string; mark: RoundMark }) {
  const t = useT()
  const seconds = useQuizSeconds()
  return (
    <div className="min-w-0 rounded-card bg-fill px-3 py-2.5 text-center">
      <span className="small block truncate text-ink-muted">{label}</span>
      <b className={cn(ok === null ? 'text-ink-muted' : ok ? 'text-success' : 'text-danger')}>
        {t(ok === null ? 'quiz.peek.none' : ok ? 'quiz.peek.right' : 'quiz.peek.wrong')}
      </b>
      {ok !== null && ms > 0 && <span className="small text-ink-muted"> · {seconds(ms)}</span>}
    </div>
  )
}
