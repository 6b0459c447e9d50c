/*
 * Shows how a game or match ended and offers what comes next. NardResultSheet opens and closes by
 * the phase of the current view, but draws its content from a kept copy of the last view that was
 * open. NardMatchEnd wraps it for matches against another player and supplies the buttons for a
 * rematch. Result fills the body; the user's rewards and statistics appear there only after a
 * whole match, and not for someone who is watching.
 */
import { useState } from 'react'
import { useDigits, useT } from '#/core/i18n/hooks'
import { EarnedChips } from '#/games/platform/end/EarnedChips'
import { EndButtons } from '#/games/platform/end/EndButtons'
import { ResultTitle } from '#/games/platform/end/ResultTitle'
import { playedWith } from '#/games/platform/lobby/rematch'
import { type Rematch, useRematch } from '#/games/platform/lobby/useRematch'
import { victoryConfetti } from '#/games/platform/style/victoryConfetti'
import { PrizeArt } from '#/rewards/celebrations/PrizeArt'
import { useMyStyle } from '#/rewards/style/styleStore'
import { TOY_ART } from '#/rewards/toys'
import { cn } from '#/ui/kit/cn'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { readNardLength } from '../lobby/nardLength'
import { saveNardLength } from '../online/nardCalls'
import { otherNardSide } from '../rules/nardBoard'
import type { NardGameResult } from '../rules/nardMatch'
import { NardStoryChart } from './NardStoryChart'
import type { NardView } from './useNardView'
import '../../platform/end/end.css'

interface NardResultSheetProps {
  view: NardView
  /** After a match against another player. Replaces `onNext`. */
  rematch?: Rematch
  onNext: () => void
  onLeave: () => void
}

/** The result of a game or of the whole match. Stays open until the user chooses what comes next. */
export function NardResultSheet({ view, rematch, onNext, onLeave }: NardResultSheetProps) {
  const t = useT()
  const look = useMyStyle()
  const open = view.state.last !== null && (view.state.phase === 'gameover' || view.state.phase === 'over')
  // While the sheet closes, it still shows the game that has ended, not the next one.
  const [shown, setShown] = useState(view)
  // Setting state while rendering makes React render this component again at once, now with the
  // new view. The comparison ends that after one round. When `open` turns false, the copy is no
  // longer updated, so the sheet keeps its text while it closes.
  if (open && shown !== view) setShown(view)
  const { last, phase } = shown.state
  // Before the first result there is nothing to show, not even a closed sheet. This has to stay
  // below the hooks, which must run on every render.
  if (!last) return null
  const over = phase === 'over'
  const { me, watching, seats } = shown
  // Someone watching gets the winner's look whichever side wins. `how` therefore tests `watching`
  // first, so that the title doesn't say that the watcher won.
  const won = watching || last.winner === me
  const how = watching ? 'watched' : won ? 'won' : 'lost'
  const word = t(`nard.${over ? 'match' : 'game'}.${how}`, { name: seats[last.winner].name })
  // The main button after a watched match, and the second one after a match the user played.
  // Between games it isn't offered.
  const exit = { label: t('nard.exit'), onClick: onLeave }
  return (
    <Sheet
      open={open}
      onClose={() => {}}
      locked
      title={word}
      className="end-sheet"
      header={
        // Small phones have no room for the picture above the sheet.
        <div className="[@media(min-height:541px)_and_(max-height:720px)]:pt-11">
          <PrizeArt tone={won ? 'gold' : 'neutral'} confetti={won ? (watching ? 'pop' : victoryConfetti(look, 'pop')) : undefined}>
            <img
              src={TOY_ART.trophy}
              alt=""
              width={132}
              height={132}
              draggable={false}
              className={cn('object-contain', !won && 'opacity-80 grayscale')}
            />
          </PrizeArt>
        </div>
      }
      footer={
        over && watching ? (
          <EndButtons main={exit} />
        ) : (
          <EndButtons
            {...(rematch ?? { main: { label: t(over ? 'lobby.again' : 'nard.next'), onClick: onNext } })}
            leave={over ? exit : undefined}
          />
        )
      }
    >
      <ResultTitle as="h2" lost={!won}>
        {word}
      </ResultTitle>
      <Result view={shown} last={last} over={over} />
    </Sheet>
  )
}

interface NardMatchEndProps {
  id: number
  view: NardView
  onLeave: () => void
}

/** The end of a match against another player, with the choice to play again. */
export function NardMatchEnd({ id, view, onLeave }: NardMatchEndProps) {
  // Taken from the match just played, so a rematch has the same length even if the user has since
  // chosen another.
  const length = readNardLength(String(view.state.match.target))
  const rematch = useRematch({
    game: 'nard',
    match: id,
    others: playedWith([{ seat: otherNardSide(view.me), user: view.opponent }]),
    // Only for the next match: the lobby sends the user's own choice again.
    saveMatchKind: () => saveNardLength(length),
  })
  // `onNext` is required, but the sheet doesn't use it when `rematch` is given, because the
  // buttons then come from `rematch`.
  return <NardResultSheet view={view} rematch={rematch} onNext={rematch.main.onClick} onLeave={onLeave} />
}

/**
 * `last` is passed separately because the caller has already ruled out null, which the type of
 * `view.state.last` still allows.
 */
function Result({ view, last, over }: { view: NardView; last: NardGameResult; over: boolean }) {
  const t = useT()
  const digits = useDigits()
  const { me, watching, seats, samples, stats, state, prize } = view
  const { target, score } = state.match
  // The order decides the text: a dropped game is named as such first, and `kind` counts only if
  // nobody resigned. If the user resigned, the result is null and the line shows the points alone.
  // `me` is set even while watching, so `watching` has to be tested too, or a watcher could miss
  // the name of the player who left.
  function howItEnded(): string | null {
    const loser = otherNardSide(last.winner)
    if (last.dropped) return t('nard.kind.drop')
    if (!last.resigned) return t(`nard.kind.${last.kind}`)
    return loser === me && !watching ? null : t('game.match.theyLeft', { name: seats[loser].name })
  }
  const how = howItEnded()
  return (
    <div className="flex flex-col gap-4 text-center">
      <p className="text-ink-muted">
        {how && `${how} · `}
        {t('nard.points', { n: digits(last.points) })}
      </p>
      {target > 1 && (
        <p>
          <b className="block font-bold text-[34px] leading-11">
            {digits(score[me])} – {digits(score[otherNardSide(me)])}
          </b>
          <span className="small text-ink-muted">{t('nard.to', { n: digits(target) })}</span>
        </p>
      )}
      {over && !watching && <EarnedChips coins={prize?.coins} xp={prize?.xp} />}
      {over && !watching && samples.length > 2 && <NardStoryChart samples={samples} me={me} />}
      {over && !watching && (
        <dl className="flex gap-2">
          {(['turns', 'hits', 'doubles'] as const).map((counter) => (
            <NardStatTile key={counter} label={t(`nard.stats.${counter}`)} value={digits(stats[counter][me])} />
          ))}
        </dl>
      )}
    </div>
  )
}

/**
 * In a `dl` the label has to come before its value, so the markup keeps that order and
 * `flex-col-reverse` shows the value on top.
 */
const NardStatTile = ({ label, value }: { label: string; value: string }) => (
  <div className="flex flex-1 flex-col-reverse rounded-2xl bg-fill py-2">
    <dt className="tiny text-ink-muted">{label}</dt>
    <dd className="h1">{value}</dd>
  </div>
)
