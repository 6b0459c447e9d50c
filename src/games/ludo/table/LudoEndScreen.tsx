/*
 * Turns the standings of a finished game into the shared end screen, with headline, hero picture,
 * rewards, ranking rows and buttons. Standings run from best to last, and their seat numbers index
 * `players`. LudoEndScreen finds the user's position there and derives headline, mood and haptic
 * from it, while void and watched games switch that position off. LudoMatchEnd wraps it for online
 * matches: it prepares a rematch and passes it down, where it takes the place of the local "again"
 * button.
 */
import { Play, RotateCcw } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { useCupRematch } from '#/competitions/cups/useCupRematch'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { EndAvatar, EndToy } from '#/games/platform/end/EndHero'
import { EndRows } from '#/games/platform/end/EndRows'
import { EndScreen } from '#/games/platform/end/EndScreen'
import { roomPath } from '#/games/platform/gamePaths'
import { playedWith } from '#/games/platform/lobby/rematch'
import { type Rematch, useRematch } from '#/games/platform/lobby/useRematch'
import { type GameMatch, isArranged } from '#/games/platform/match/gameMatch'
import { isHighUserId } from '#/games/platform/reactions/PlayerSheet'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { pawnArt, pawnSetOf } from '../stall/ludoPawnSets'
import { LUDO_PLACES, type LudoEnd } from './ludoResults'
import type { LudoPlayer } from './useLudoPlayers'

interface LudoEndScreenProps extends LudoEnd {
  /** By seat number. */
  players: readonly LudoPlayer[]
  watching: boolean
  /** Replaces `onAgain` after an online match. */
  rematch?: Rematch
  /**
   * Runs from the main button only when there is no `rematch`.
   */
  onAgain: () => void
  onLeave: () => void
}

export function LudoEndScreen(props: LudoEndScreenProps) {
  const { standings, coins, xpBefore, xp, void: isVoid = false, players, watching, rematch, onAgain, onLeave } = props
  const t = useT()
  const num = useNum()
  // Stays -1 for a watcher or a void game, so `won` is false and no place is claimed for the user.
  // Otherwise it counts from zero: the user in `standings[1]` gets 1 and so the second entry of
  // LUDO_PLACES.
  const at = watching || isVoid ? -1 : standings.findIndex(({ seat }) => players[seat]!.me)
  // Index -1 reads undefined from the array, so the last place of this game fills in: with three
  // standings that is `LUDO_PLACES[2]`.
  const place = LUDO_PLACES[at] ?? LUDO_PLACES[standings.length - 1] ?? 'p4'
  const won = at === 0
  /** In a duel, the second place is the last one. */
  const line = place === 'p2' && standings.length === 2 ? 'p4' : place
  const [first, second] = standings
  // Read before `isVoid` is considered, so `standings` needs at least one entry even for a void
  // game.
  const winner = players[first!.seat]!
  /** The others left before the user had all pawns home. */
  const isAlone = won && first!.home < first!.pawns
  // The order of the checks matters: a void game has no result to describe, and a watcher has no
  // place. What remains is the user's own result.
  function howItEnded(): string {
    if (isVoid) return t('ludo.end.void.sub')
    if (watching) return t('ludo.end.watch.sub')
    // Only a duel can name the one who left. With three or more standings, a general sentence is
    // used, so `second` is read only when it exists.
    if (isAlone) return standings.length === 2 ? t('game.match.theyLeft', { name: players[second!.seat]!.name }) : t('ludo.end.alone')
    return t(`ludo.end.${line}.sub`)
  }
  // An effect event reads the current `won` without becoming a dependency, so the haptic plays
  // when the screen mounts and not on later renders.
  const playEndHaptic = useEffectEvent(() => haptic(won ? 'reward' : 'light'))
  useEffect(() => playEndHaptic(), [])
  return (
    <EndScreen
      outcome={isVoid ? 'draw' : won || watching ? 'win' : 'lose'}
      confetti={won ? undefined : null}
      label={t('ludo.end.title')}
      hero={
        isVoid ? (
          <EndToy src="/toys/ludo.webp" size={132} />
        ) : (
          <EndAvatar
            src={winner.src}
            fallback={winner.fallback}
            color={winner.color}
            name={winner.me || watching ? undefined : winner.name}
            crown
          />
        )
      }
      word={isVoid ? t('ludo.end.void') : watching ? t('ludo.end.watch.title', { name: winner.name }) : t(`ludo.end.${place}`)}
      line={howItEnded()}
      coins={watching || isVoid ? undefined : coins}
      xp={watching || !xp ? undefined : { before: xpBefore, gained: xp }}
      after={
        <>
          {rematch && won && coins === 0 && <p className="small text-center text-ink-muted">{t('game.match.nopay')}</p>}
          <AdSlot slot="ludo.end" />
        </>
      }
      buttons={{
        ...(rematch ?? {
          main: {
            label: t(watching ? 'ludo.end.watch.play' : 'lobby.again'),
            icon: watching ? <Play size={19} /> : <RotateCcw size={19} />,
            onClick: () => {
              haptic('medium')
              playSfx('tap')
              onAgain()
            },
          },
        }),
        leave: { label: t('common.back'), onClick: onLeave },
      }}
    >
      {!isVoid && (
        <EndRows
          rows={standings.map(({ seat, captures, home, pawns }, k) => {
            const { name, src, fallback, color, me, person } = players[seat]!
            // The seat is the key because it identifies the player, while the shown place is the
            // index plus one. A person whose ID passes isHighUserId is handed on as null, but the
            // row itself stays.
            return {
              key: seat,
              place: k + 1,
              src,
              fallback,
              color,
              me,
              person: person && !isHighUserId(person.id) ? person : null,
              name: me ? t('ludo.end.you') : name,
              line: `${t('ludo.end.home', { n: num(home), of: num(pawns) })} · ${t('ludo.end.kills', { n: num(captures) })}`,
              toy: <img src={pawnArt(pawnSetOf('classic'), seat)} alt="" width={26} height={43} />,
            }
          })}
        />
      )}
    </EndScreen>
  )
}

/**
 * Leaves out the props that LudoMatchEnd fills in itself.
 */
interface LudoMatchEndProps extends Omit<LudoEndScreenProps, 'watching' | 'rematch' | 'onAgain'> {
  match: GameMatch
}

/** The end screen of an online match, which can start a rematch. */
export function LudoMatchEnd({ match, ...end }: LudoMatchEndProps) {
  const navigate = useNavigate()
  // Every value other than `monch2` is treated as `monch`, and the result selects the rematch, the
  // cup lookup and the room path alike.
  const game = match.game === 'monch2' ? 'monch2' : 'monch'
  // A void match that wasn't arranged passes no former players on. In all other cases they come
  // from `playedWith`.
  const rematch = useRematch({
    game,
    match: match.id,
    others: end.void && !isArranged(match) ? [] : playedWith(match.players),
    cup: match.cup_id,
    // Replaces the history entry, so going back from the new table doesn't return to this finished
    // match.
    toTable: (table) => navigate(roomPath(game, table), { replace: true }),
    findOpponent: useCupRematch(game, match.cup_id),
  })
  // `onAgain` is required by the props, but the visible button comes from `rematch`, which
  // replaces the local one.
  return <LudoEndScreen {...end} watching={false} rematch={rematch} onAgain={rematch.main.onClick} />
}
