/*
 * Shows one upcoming game as a card with two separate actions: the upper part opens its details
 * through `onOpen`, and the button at the bottom toggles the user's vote. They are siblings
 * because a button can't contain another one. The card keeps no state of its own, so the vote and
 * the sums it shows are those of the `game` it is given.
 */
import { ThumbsUp } from 'lucide-react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { NextGameArt } from './NextGameArt'
import type { NextGame } from './nextGamesStore'
import { ProposerChip } from './ProposerChip'
import { toggleVote } from './toggleVote'

/** A game that users can vote for. */
export function NextGameCard({ game, onOpen }: { game: NextGame; onOpen: () => void }) {
  const t = useT()
  const num = useNum()
  // Chooses the text to show from the title and the blurb. The title is also part of the vote
  // button's label, because that button shows just a thumb and a number, which wouldn't tell a
  // screen reader which game it is for.
  const pick = usePick()
  // `mine` is the user's own share: `mine.coins` appears over the picture once it is above 0, and
  // `mine.voted` colours the vote button. `coins` and `votes` are the game's figures in the bottom
  // row.
  const { title, blurb, votes, coins, mine, proposer } = game
  return (
    <Card className="flex min-w-0 flex-col overflow-hidden">
      <PlainButton className="flex flex-1 flex-col text-start transition-opacity active:opacity-80" feel="select" onClick={onOpen}>
        <span className="relative w-full">
          <NextGameArt game={game} />
          {mine.coins > 0 && (
            <span className="over-photo tiny absolute end-2 top-2 flex items-center gap-1 rounded-full py-0.5 ps-1 pe-2 font-bold">
              <CurrencySum currency="coin" value={mine.coins} size={14} />
            </span>
          )}
        </span>
        <span className="w-full px-3 pt-2.5">
          <b className="h3 line-clamp-2">{pick(title)}</b>
          <span className="tiny line-clamp-2 text-ink-muted">{pick(blurb)}</span>
        </span>
      </PlainButton>
      {proposer && <ProposerChip proposer={proposer} className="mx-3 mt-2" />}
      <div className="flex flex-wrap items-center justify-between gap-2 p-3 pt-2">
        <span className="small flex items-center gap-1 font-bold tabular-nums">
          <CurrencySum currency="coin" value={coins} size={17} />
        </span>
        <PlainButton
          aria-pressed={mine.voted}
          aria-label={`${t('next.vote')}: ${pick(title)}, ${num(votes)}`}
          className={cn(
            'hit small inline-flex h-8 items-center gap-1.5 rounded-full px-3 font-bold tabular-nums transition duration-150 ease-kv active:scale-90',
            mine.voted ? 'bg-brand bg-sheen text-on-brand' : 'bg-brand-soft text-brand',
          )}
          onClick={() => toggleVote(game)}
        >
          <ThumbsUp aria-hidden="true" size={15} strokeWidth={2.4} />
          {num(votes)}
        </PlainButton>
      </div>
    </Card>
  )
}
