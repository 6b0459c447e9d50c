import { useNum, usePercent, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { ODDS_BOXES } from '../advice/yahtzeeAdvice'
import { allowedBoxes, scorePreview, type YahtzeeBox, type YahtzeeCard } from '../rules/yahtzeeScore'
import type { YahtzeeRound } from '../rules/yahtzeeSeat'
import { BOX_KEYS, BoxIcon, OddsRing } from './YahtzeeIcons'

interface YahtzeeScoreRowProps {
  box: YahtzeeBox
  card: YahtzeeCard
  /** The round in which it was filled. */
  entry?: YahtzeeRound
  /** Null before a round's first throw. */
  dice: readonly number[] | null
  /** Whether the game is still running. */
  live: boolean
  /** The chance to score here by the end of the round, from 0 to 1. */
  odds?: number
  /** The coach recommends this box now. */
  best: boolean
  /** The opponent's points in this box, once they may be shown. */
  theirs?: number
  onPick: (box: YahtzeeBox) => unknown
}

const MIN_ODDS = 0.005
const hasOdds = (box: YahtzeeBox) => (ODDS_BOXES as readonly string[]).includes(box)

/** A box of the card: its points, or what the current dice would score. */
export function YahtzeeScoreRow({ box, card, entry, dice, live, odds, best, theirs, onPick }: YahtzeeScoreRowProps) {
  const t = useT()
  const num = useNum()
  const points = card[box]
  const filled = points !== undefined
  const pickable = live && dice !== null && allowedBoxes(card, dice).includes(box)
  const preview = filled ? null : scorePreview(card, dice, box)
  const chance = !filled && !preview && hasOdds(box) && odds !== undefined && odds >= MIN_ODDS && odds < 1 ? odds : null
  const made = (points ?? 0) + (entry?.bonus ?? 0)
  return (
    <PlainButton
      data-box={box}
      disabled={!pickable}
      className={cn(
        'yz-row',
        pickable && 'is-open',
        !pickable && !filled && dice && 'opacity-45',
        pickable && !!preview && 'is-worth',
        pickable && best && 'is-best',
      )}
      onClick={() => onPick(box)}
    >
      <span className={cn('grid shrink-0', filled && 'table-quiet')}>
        <BoxIcon box={box} />
      </span>
      <span className="min-w-0 flex-1">
        <span className="yz-name">{t(BOX_KEYS[box])}</span>
        {entry?.auto && <span className="block text-[10px] text-warning leading-3">{t('yz.auto')}</span>}
      </span>
      {theirs !== undefined && <span className="yz-theirs">{num(theirs)}</span>}
      {filled ? (
        <b className={cn('yz-points', made === 0 && 'table-quiet')}>{num(made)}</b>
      ) : chance !== null ? (
        <Odds chance={chance} />
      ) : (
        <b className="yz-points">{preview === null ? '–' : num(preview)}</b>
      )}
    </PlainButton>
  )
}

function Odds({ chance }: { chance: number }) {
  const t = useT()
  const percent = usePercent()(chance * 100, chance < 0.1 ? 1 : 0)
  return (
    <span
      role="img"
      aria-label={`${t('yz.odds')} ${percent}`}
      className="flex shrink-0 items-center gap-1 table-quiet text-[11px] leading-4"
    >
      {percent}
      <OddsRing p={chance} size={14} />
    </span>
  )
}
