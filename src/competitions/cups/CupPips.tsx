/*
 * Shows each match as a pill with its points and gives screen readers a fuller description. The
 * best matches are picked on a sorted copy, so the pills keep the order in which the entry lists
 * them.
 */
import { DoorOpen } from 'lucide-react'
import { useList, useNum, useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { isLudoCup } from './CupRulesSheet'
import { CUP_QUESTIONS, type Cup, type CupEntry, type CupMatch } from './cup'

/** The matches that count: the best ones, and of equal ones the earlier. */
const countedMatches = ({ matches }: CupEntry, { counted }: Cup) =>
  [...matches]
    .sort((a, b) => b.points - a.points)
    .slice(0, counted)
    .filter(({ points }) => points > 0)

interface CupPipsProps {
  cup: Cup
  entry: CupEntry
}

/** The user's matches in order, with their points and whether they count. */
export function CupPips({ cup, entry }: CupPipsProps) {
  const t = useT()
  const num = useNum()
  const list = useList()
  // With points of 80, 0, 80 and 50 and two that count, these are the first and the third. Zeros
  // are removed after the cut, so fewer than `counted` may remain.
  const counted = countedMatches(entry, cup)

  /** Empty if the server hasn't sent the details, and for games where the points say everything. */
  function describeMatch({ correct, goals, against, place, seats = 2 }: CupMatch): string | false {
    // Compares with undefined because 0 right answers is a real result that should be read out.
    if (cup.game === 'quiz') return correct !== undefined && t('cup.pip', { c: num(correct), n: num(CUP_QUESTIONS) })
    if (cup.game === 'football')
      return goals !== undefined && against !== undefined && t('cup.pip.football', { g: num(goals), a: num(against) })
    return isLudoCup(cup) && place !== undefined && t('cup.pip.ludo', { p: num(place), n: num(seats) })
  }
  return (
    <ul aria-label={t('cup.mine.played')} className="flex flex-wrap gap-1.5">
      {entry.matches.map((match) => {
        const { id, points, flags } = match
        // Compares by reference, which works because `countedMatches` copies the array but not the
        // matches in it. Equal points therefore can't highlight the wrong match.
        const counts = counted.includes(match)
        const away = flags.includes('away')
        // Parts that don't apply are false instead of text.
        const label = [
          describeMatch(match),
          t('cup.pip.points', { n: num(points) }),
          counts && t('cup.pip.counted'),
          away && t('cup.pip.away'),
        ]
        return (
          <li
            key={id}
            className={cn(
              'small inline-flex h-8 min-w-11 items-center justify-center gap-1 rounded-full px-2.5 font-bold tabular-nums',
              counts ? 'bg-brand-soft text-brand' : 'bg-fill text-ink-faint',
            )}
          >
            <span className="sr-only">{list(label)}</span>
            {away && <DoorOpen size={14} aria-hidden="true" />}
            <span aria-hidden="true">{num(points)}</span>
          </li>
        )
      })}
    </ul>
  )
}
