/*
 * Shows how a match ended, from finished values in its props; only the current XP is read from a
 * store. Three values decide what is seen: `watching` (no side of one's own), `ownSide` (whose
 * numbers stand first) and `paid` (the result row, if it may show earnings). The helpers below
 * draw a player and a line of the statistics.
 */
import { useNum, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { useProgressStore } from '#/rewards/level/progressStore'
import { Avatar } from '#/ui/identity/Avatar'
import { Card } from '#/ui/kit/Card'
import { EndAvatar, EndToy } from '../../platform/end/EndHero'
import { EndScreen } from '../../platform/end/EndScreen'
import { LevelCard } from '../../platform/end/LevelCard'
import type { Rematch } from '../../platform/lobby/useRematch'
import { otherSide } from '../rules/footballState'
import type { FootballSide } from '../rules/world'
import type { FootballResultRow } from './footballWire'
import { sideColor } from './useMatchTalk'
import './match.css'

type PerSide<T> = Record<FootballSide, T>

/**
 * `src` is tried first; an empty or absent one gives way to `fallback`.
 */
export interface EndPlayer {
  name: string
  src?: string | null
  fallback?: string | null
}

interface FootballEndScreenProps {
  /** The match doesn't count. */
  isVoid: boolean
  /**
   * The user's own row of the result. Without it a player's title and line are those of a draw,
   * and no earnings are shown.
   */
  me: FootballResultRow | null
  /** Name of another player who has left or missed too many turns. */
  leaver?: string
  /** Null for spectators, who see side a first. */
  mySide: FootballSide | null
  players: PerSide<EndPlayer>
  /**
   * Null puts a trophy in the place of the winner's picture.
   */
  winner: FootballSide | null
  /** The user has resigned, rather than missed too many turns. */
  gaveUp: boolean
  /** See `XpRewardCard`. */
  xpBefore: number | null
  /**
   * Like `shots` and `misses`, kept by side and not by "mine" and "theirs"; `ownSide` decides at
   * drawing which comes first.
   */
  score: PerSide<number>
  shots: PerSide<number>
  misses: PerSide<number>
  /**
   * Its buttons are for players only; spectators get nothing but the way back.
   */
  again: Rematch
  onBack: () => void
}

/** The winner, the user's earnings, statistics and the next steps. */
export function FootballEndScreen(props: FootballEndScreenProps) {
  const { isVoid, me, leaver, mySide, players, winner, gaveUp, xpBefore, score, shots, misses, again, onBack } = props
  const t = useT()
  const num = useNum()
  // The XP as it is now, for the level card. The reward counts from `xpBefore` instead.
  const xp = useProgressStore((progress) => progress.xp)
  const watching = mySide === null
  const ownSide = mySide ?? 'a'
  const other = otherSide(ownSide)
  const outcome = me?.outcome ?? 'draw'
  // The one gate for earnings: null for spectators and void matches, which hides coins, XP, the
  // note about no pay and the line about rewards.
  const paid = watching || isVoid ? null : me

  // Void comes first, so spectators of a void match read that too, and not just that it has ended.
  const word = isVoid ? t('football.end.void') : watching ? t('football.match.end') : t(`football.end.title.${outcome}`)
  // The order matters. A void match outranks everything, and the user's own forfeit outranks
  // somebody else's leaving. The leaver is checked before `watching`, so spectators also learn who
  // left; otherwise they get no line.
  function outcomeText(): string | undefined {
    if (isVoid) return t('football.end.sub.void')
    if (me?.forfeit) return t(gaveUp ? 'football.end.forfeit.you' : 'football.end.walkout.you')
    if (leaver) return t('football.end.forfeit.them', { name: leaver })
    return watching ? undefined : t(`football.end.sub.${outcome}`)
  }
  // The winner's name is left out when it is the user. For spectators `mySide` is null, so the
  // name is shown.
  const hero = winner ? (
    <EndAvatar
      src={players[winner].src}
      fallback={players[winner].fallback}
      color={sideColor(winner)}
      name={winner === mySide ? undefined : players[winner].name}
      crown
    />
  ) : (
    <EndToy src="/toys/trophy.webp" size={132} />
  )
  // Spectators and void matches get the look of a draw. XP of 0 counts as none: then no reward is
  // passed on and a player sees the plain level card, so the two never appear together. The note
  // about no pay needs a row with exactly 0 coins and no forfeit. The line about rewards needs
  // coins, and names the goals only if the user's side scored.
  return (
    <EndScreen
      outcome={watching || isVoid ? 'draw' : outcome}
      hero={hero}
      word={word}
      line={outcomeText()}
      coins={paid?.coins}
      xp={paid?.xp ? { before: xpBefore, gained: paid.xp } : undefined}
      after={
        <>
          {paid?.coins === 0 && !paid.forfeit && <p className="small text-center text-ink-muted">{t('football.end.nopay')}</p>}
          <Card className="rounded-[26px] px-4 py-3.5">
            <section aria-label={t('football.end.stats')} className="flex flex-col gap-1.5">
              <StatLine label={t('football.end.goals')} counts={score} own={ownSide} />
              <StatLine label={t('football.end.shots')} counts={shots} own={ownSide} />
              <StatLine label={t('football.end.misses')} counts={misses} own={ownSide} />
            </section>
          </Card>
          {!watching && !paid?.xp && <LevelCard xp={xp} />}
        </>
      }
      buttons={
        watching
          ? { main: { label: t('football.end.back'), onClick: onBack } }
          : { ...again, leave: { label: t('football.end.back'), onClick: onBack } }
      }
    >
      <Card className="end-slide rounded-[26px] px-4 py-3.5">
        <div className="flex items-center">
          <Player {...players[ownSide]} side={ownSide} />
          <p className="flex items-center gap-3 px-2 font-bold text-[40px] tabular-nums leading-12">
            <span style={{ color: sideColor(ownSide) }}>{num(score[ownSide])}</span>
            <span className="text-[24px] text-ink-faint">–</span>
            <span style={{ color: sideColor(other) }}>{num(score[other])}</span>
          </p>
          <Player {...players[other]} side={other} />
        </div>
      </Card>
      {paid && paid.coins > 0 && (
        <p className="end-earned small -mb-1 flex justify-between px-1 text-ink-muted">
          <b className="text-ink">{t('football.end.rewards')}</b>
          {score[ownSide] > 0 ? t('football.end.forGoals', { n: num(score[ownSide]) }) : t('football.end.forPlay')}
        </p>
      )}
    </EndScreen>
  )
}

/**
 * The frame has the colour of the side, as the score and the bars do. `min-w-0` lets the column
 * shrink, so a long name is cut off and doesn't push the score aside.
 */
const Player = ({ name, src, fallback, side }: EndPlayer & { side: FootballSide }) => (
  <span className="flex min-w-0 flex-1 flex-col items-center gap-1.5">
    <Avatar src={src || fallback} fallback={fallback} size={48} frame={sideColor(side)} eager />
    <b {...langAndDir(name)} className="small max-w-full truncate">
      {name}
    </b>
  </span>
)

/** Both bars start at the label between them. */
function StatLine({ label, counts, own }: { label: string; counts: PerSide<number>; own: FootballSide }) {
  const num = useNum()
  const other = otherSide(own)
  // Both bars share this scale: 3 against 1 gives widths of 100% and 33.3%. At least 1, so that 0
  // against 0 gives two empty bars and no division by zero.
  const most = Math.max(1, counts.a, counts.b)
  // The own bar stands left of the label in a left-to-right layout and grows from its end, the
  // other one from its start.
  const statBar = (side: FootballSide) => (
    <span className="fm-stat" data-from={side === own ? 'end' : 'start'}>
      <i style={{ width: `${(100 * counts[side]) / most}%`, background: sideColor(side) }} />
    </span>
  )
  return (
    <div className="small flex items-center gap-2">
      <b className="w-6 text-center tabular-nums">{num(counts[own])}</b>
      {statBar(own)}
      <span className="min-w-20 text-center text-ink-muted">{label}</span>
      {statBar(other)}
      <b className="w-6 text-center tabular-nums">{num(counts[other])}</b>
    </div>
  )
}
