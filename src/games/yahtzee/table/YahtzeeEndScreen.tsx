import { RotateCcw } from 'lucide-react'
import { type CSSProperties, useEffect, useEffectEvent, useState } from 'react'
import { useMyAvatar } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { playSfx } from '#/core/sound/sfx'
import { langAndDir } from '#/core/text/langAndDir'
import { EndToy } from '#/games/platform/end/EndHero'
import { EndScreen } from '#/games/platform/end/EndScreen'
import { type Rematch, useRematch } from '#/games/platform/lobby/useRematch'
import { TOY_ART } from '#/rewards/toys'
import { Avatar } from '#/ui/identity/Avatar'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { Badge } from '#/ui/kit/text/Badge'
import { type YahtzeeRound, yahtzeesOf } from '../rules/yahtzeeSeat'
import { BOX_KEYS, BoxIcon, DieFace } from './YahtzeeIcons'
import type { Face } from './YahtzeeRivalStrip'
import { roundScore, type StoryRound, turningPoint, yahtzeeStory } from './yahtzeeStory'
import { useYahtzeeView, type YahtzeeTable, type YahtzeeView } from './yahtzeeTable'

interface EndActions {
  onAgain: () => void
  onBack: () => void
}

interface YahtzeeEndGateProps extends EndActions {
  table: YahtzeeTable
  /** The best practice game on this phone. */
  best?: number | null
  onBest?: (total: number) => void
}

/** Shows the end screen over a finished table, and reports a new best practice game. Needs a new `key` for each table. */
export function YahtzeeEndGate({ table, best = null, onBest, onAgain, onBack }: YahtzeeEndGateProps) {
  const view = useYahtzeeView(table)
  const [bestBefore] = useState(best)
  const done = view.state === 'done'
  const { total } = view.me
  const isBest = done && view.kind === 'practice' && total > (best ?? 0)
  const reportBest = useEffectEvent(() => onBest?.(total))
  useEffect(() => {
    if (isBest) reportBest()
  }, [isBest])
  return done && <YahtzeeEndScreen view={view} best={bestBefore} onAgain={onAgain} onBack={onBack} />
}

interface YahtzeeMatchEndProps {
  table: YahtzeeTable
  onBack: () => void
}

/** The same for a match against another player, with the choice to play again. */
export function YahtzeeMatchEnd({ table, onBack }: YahtzeeMatchEndProps) {
  const view = useYahtzeeView(table)
  return view.result && <EndOfMatch view={view} onBack={onBack} />
}

function EndOfMatch({ view, onBack }: { view: YahtzeeView; onBack: () => void }) {
  const person = view.opponent?.person
  const rematch = useRematch({
    game: 'yahtzee',
    match: view.matchId,
    others: person && !view.watching && (!view.result?.void || view.isArranged) ? [person] : [],
  })
  return <YahtzeeEndScreen view={view} best={null} rematch={rematch} onAgain={rematch.main.onClick} onBack={onBack} />
}

function headlineKey({ kind, result, opponent, watching }: YahtzeeView): TextKey {
  if (kind === 'practice') return 'yz.end.practice'
  if (result?.void) return 'yz.end.void'
  if (watching && (result?.outcome === 'win' || result?.outcome === 'lose')) return 'yz.end.watched'
  if (result?.outcome === 'win') return opponent?.forfeit ? 'yz.end.forfeitWin' : 'yz.end.win'
  return result?.outcome === 'lose' ? 'yz.end.lose' : 'yz.end.draw'
}

interface YahtzeeEndScreenProps extends EndActions {
  view: YahtzeeView
  /** After a match against another player. Replaces `onAgain`. */
  rematch?: Rematch
  /** The best practice game before this one. */
  best: number | null
}

export function YahtzeeEndScreen({ view, best, rematch, onAgain, onBack }: YahtzeeEndScreenProps) {
  const t = useT()
  const num = useNum()
  const ownFace = useMyAvatar()
  const { kind, me, opponent, result, watching } = view
  const myFace = me.person ? { src: me.person.photos[0], fallback: me.person.fallback } : ownFace
  const won = result?.outcome === 'win' && !result.void && !watching
  const record = kind === 'practice' && (best === null || me.total > best)
  const outcome = won || record ? 'win' : result?.outcome === 'lose' && !result.void && !watching ? 'lose' : 'draw'
  const story = yahtzeeStory(view)
  const turn = turningPoint(story)
  /** If a player leaves early, some rounds were played by nobody. */
  const played = story.filter(({ mine, theirs }) => mine || theirs)
  const yahtzees = watching ? 0 : yahtzeesOf(me)
  const winner = (result?.outcome === 'lose' ? opponent : me)?.person

  const playEndSound = useEffectEvent(() => {
    if (outcome === 'win') haptic('success')
    playSfx(outcome === 'win' ? 'win-match' : outcome === 'lose' ? 'lose' : 'reward')
  })
  useEffect(() => playEndSound(), [])

  return (
    <EndScreen
      outcome={outcome}
      confetti={record ? 'stars' : won ? undefined : null}
      hero={outcome === 'win' ? <EndToy src={TOY_ART.trophy} size={150} /> : <EndToy src="/toys/die-5.webp" size={112} />}
      word={t(headlineKey(view), { name: winner ? winner.name : '' })}
      line={
        record ? (
          <Badge tone="gold" className="small mt-1 px-3 py-1">
            {t('yz.end.record')}
          </Badge>
        ) : (
          kind === 'practice' && best !== null && t('yz.end.bestWas', { n: num(best) })
        )
      }
      coins={watching ? undefined : result?.coins}
      buttons={
        watching
          ? { main: { label: t('yz.end.back'), onClick: onBack } }
          : {
              ...(rematch ?? {
                main: {
                  label: t('lobby.again'),
                  icon: <RotateCcw size={19} />,
                  onClick: () => {
                    haptic('medium')
                    onAgain()
                  },
                },
              }),
              leave: { label: t('yz.end.back'), onClick: onBack },
            }
      }
      after={
        <>
          {won && result.coins === 0 && <p className="small text-center text-ink-muted">{t('game.match.nopay')}</p>}
          {yahtzees > 0 && <p className="h3 text-center text-gold">{t('yz.end.yahtzees', { n: num(yahtzees) })}</p>}
          {turn && opponent && !watching && (
            <Card className="flex flex-col items-center gap-2 rounded-[24px] px-4 py-3 text-center">
              <h2 className="h3">{t('yz.end.turn', { n: num(turn.r + 1) })}</h2>
              <span dir="ltr" className="flex gap-1.5">
                {(turn.mine.path[0] ?? turn.mine.dice).map((face, die) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the die
                  <DieFace key={die} n={face} size={18} />
                ))}
              </span>
              <p className="small text-ink-muted">
                {t('yz.end.turnBody', {
                  name: opponent.person ? opponent.person.name : '',
                  them: `${t(BOX_KEYS[turn.theirs.box])} ${num(roundScore(turn.theirs))}`,
                  mine: `${t(BOX_KEYS[turn.mine.box])} ${num(roundScore(turn.mine))}`,
                })}
              </p>
            </Card>
          )}
          {played.length > 0 && (
            <section>
              <h2 className="h3 px-1 pb-2">{t(opponent ? 'yz.end.story' : 'yz.total')}</h2>
              <Card className="divide-y divide-line overflow-hidden rounded-[24px]">
                {played.map((round) => (
                  <StoryRow key={round.r} round={round} duel={opponent !== null} isTurn={round.r === turn?.r} />
                ))}
              </Card>
            </section>
          )}
        </>
      }
    >
      <Card className="flex items-center justify-center gap-6 rounded-[26px] py-4">
        <EndScoreFace
          {...myFace}
          label={me.person ? me.person.name : t('yz.end.you')}
          total={me.total}
          lead={!opponent || me.total >= opponent.total}
        />
        {opponent && (
          <>
            <span aria-hidden="true" className="h1 text-ink-faint">
              :
            </span>
            <EndScoreFace
              src={opponent.person?.photos[0]}
              fallback={opponent.person?.fallback}
              label={opponent.person ? opponent.person.name : ''}
              total={opponent.total}
              lead={opponent.total > me.total}
            />
          </>
        )}
      </Card>
    </EndScreen>
  )
}

function EndScoreFace({ src, fallback, label, total, lead }: Face & { label: string; total: number; lead: boolean }) {
  const num = useNum()
  return (
    <span className="flex w-28 flex-col items-center text-center">
      <Avatar src={src} fallback={fallback} size={52} eager />
      <span {...langAndDir(label)} className="small mt-1 max-w-full truncate text-ink-muted">
        {label}
      </span>
      <b className={cn('text-[30px] leading-10 tabular-nums', !lead && 'text-ink-muted')}>{num(total)}</b>
    </span>
  )
}

function StoryRow({ round: { r, mine, theirs }, duel, isTurn }: { round: StoryRound; duel: boolean; isTurn: boolean }) {
  const num = useNum()
  const apart = mine && theirs ? roundScore(mine) - roundScore(theirs) : 0
  return (
    <div
      className={cn('yz-story flex min-h-10 items-stretch gap-2 px-3', isTurn && 'bg-gold-soft/60 inset-ring-2 inset-ring-gold-metal')}
      style={{ '--k': r } as CSSProperties}
    >
      <span className="tiny w-5 shrink-0 self-center text-center font-bold text-ink-muted">{num(r + 1)}</span>
      <StoryCell round={mine} won={apart > 0} />
      {duel && <StoryCell round={theirs} won={apart < 0} theirs />}
    </div>
  )
}

/** One player's box and points in a round. */
function StoryCell({ round, won, theirs = false }: { round?: YahtzeeRound; won: boolean; theirs?: boolean }) {
  const t = useT()
  const num = useNum()
  const color = won ? (theirs ? 'text-love' : 'text-brand') : 'text-ink-muted'
  return (
    <span className={cn('flex min-w-0 flex-1 items-center gap-1.5 py-1', theirs && 'border-line border-s ps-2')}>
      {round ? (
        <>
          <span className={cn('grid scale-90', color)}>
            <BoxIcon box={round.box} />
          </span>
          <span className="min-w-0 flex-1 text-[13px] leading-4">{t(BOX_KEYS[round.box])}</span>
          <b className={cn('h3 tabular-nums', won ? color : roundScore(round) === 0 && 'text-ink-faint')}>{num(roundScore(round))}</b>
        </>
      ) : (
        <span className="flex-1 text-center text-ink-faint">–</span>
      )}
    </span>
  )
}
