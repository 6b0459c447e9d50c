/*
 * Lists the questions of a match again, with the right choice and one mark for each player, below
 * the race of both runs. The texts aren't passed in but looked up by id in the question cache,
 * while the marks come ready-made in `runs` and are matched to the questions by position. A
 * section at the end folds open to name the authors and reports the one chosen through `onAuthor`.
 */
import { Check, ChevronDown, Minus, X } from 'lucide-react'
import { useState } from 'react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { useIsBlocked } from '#/people/blocked'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { questionById } from '../rules/questionCache'
import { useQuizSeconds } from './QuizPieces'
import { QuizRace, type RoundMark, type Runs } from './QuizRace'

interface QuizReviewSheetProps {
  open: boolean
  onClose: () => void
  runs: Runs
  /** Opens the profile of a question's author. */
  onAuthor: (id: number) => void
}

/** The six questions again, with their answers. */
export function QuizReviewSheet({ open, onClose, runs, onAuthor }: QuizReviewSheetProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const opponentName = runs.them.name
  return (
    <Sheet open={open} onClose={onClose} title={t('quiz.review.title')}>
      <QuizRace {...runs} />
      <div className="small mt-5 flex gap-2 font-bold">
        <span className="flex-1" />
        <span className="is-me w-16 truncate text-center text-(--c)">{t('quiz.you')}</span>
        <span {...langAndDir(opponentName)} className="is-them w-16 truncate text-center text-(--c)">
          {opponentName}
        </span>
      </div>
      <ol className="divide-y divide-line">
        {runs.questionIds.map((id, k) => {
          // Destructured without a check, so `questionById` must return an object for each id in
          // the list. The right choice is left out if `choices` has nothing at `answer`. An empty
          // id uses its position as the key, so that several of them don't share one.
          const { text, choices, answer } = questionById(id)
          return (
            <li key={id || k} className="flex items-center gap-2 py-2.5">
              <span className="min-w-0 flex-1">
                {num(k + 1)}. {pick(text)}
                {choices[answer] && <b className="small block text-success">{pick(choices[answer])}</b>}
              </span>
              <Cell mark={runs.mine[k]!} className="is-me" />
              <Cell mark={runs.theirs[k]!} className="is-them" />
            </li>
          )
        })}
      </ol>
      <QuestionAuthors ids={runs.questionIds} onOpen={onAuthor} />
    </Sheet>
  )
}

function Cell({ mark: { ok, ms }, className }: { mark: RoundMark; className: string }) {
  const t = useT()
  const seconds = useQuizSeconds()
  // `ok` has three states: null for no answer, true for right and false for wrong. The text below
  // follows it: a right answer with `ms` 3200 shows its time, one with `ms` 0 shows the word for
  // right, and null ignores `ms`.
  const Icon = ok === null ? Minus : ok ? Check : X
  return (
    <span className={cn('grid w-16 shrink-0 justify-items-center gap-0.5', className)}>
      <Icon size={18} strokeWidth={3} aria-hidden="true" className={ok === null ? 'text-ink-muted' : ok ? 'text-success' : 'text-danger'} />
      <span className="tiny text-center text-(--c)">
        {ok === null ? t('quiz.peek.none') : ms > 0 ? seconds(ms) : t(ok ? 'quiz.peek.right' : 'quiz.peek.wrong')}
      </span>
    </span>
  )
}

/**
 * Names each author once and leaves out blocked ones. An author whose id is null appears as plain
 * text, since `onOpen` needs an id.
 */
function QuestionAuthors({ ids, onOpen }: { ids: readonly string[]; onOpen: (id: number) => void }) {
  const t = useT()
  const num = useNum()
  const [open, setOpen] = useState(false)
  // Filters and maps in one step: a question without an author, or with a blank author name,
  // contributes an empty list.
  const named = ids.flatMap((id) => (questionById(id).author?.name.trim() ? [questionById(id).author!] : []))
  const isBlocked = useIsBlocked()
  // Keeps a name only where it first occurs in `named`: of A, B, A, positions 0 and 1 remain. The
  // names are then unique, which the keys below rely on.
  const authors = named.filter(({ id, name }, k) => !isBlocked(id) && named.findIndex((other) => other.name === name) === k)
  // Without authors the whole section is dropped, so the title never announces zero.
  if (!authors.length) return null
  return (
    <section className="mt-3 rounded-card bg-fill px-4">
      <PlainButton
        aria-expanded={open}
        className="flex min-h-11 w-full items-center gap-2 text-start font-bold"
        feel="select"
        onClick={() => setOpen(!open)}
      >
        <span className="flex-1">{t('quiz.authors.title', { n: num(authors.length) })}</span>
        <ChevronDown size={18} aria-hidden="true" className={cn('transition-transform duration-200', open && 'rotate-180')} />
      </PlainButton>
      {open && (
        <p className="flex flex-wrap gap-x-4 pb-2">
          {authors.map(({ id, name }) =>
            id === null ? (
              <span key={name} className="py-2">
                {name}
              </span>
            ) : (
              <PlainButton key={name} className="py-2 font-bold text-brand" onClick={() => onOpen(id)}>
                {name}
              </PlainButton>
            ),
          )}
        </p>
      )}
    </section>
  )
}
