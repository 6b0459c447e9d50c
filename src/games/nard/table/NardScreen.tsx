/*
 * Draws a running match and turns the user's input into calls on `act`; the state of the match
 * comes in through `view` and isn't changed here. On each render `nardChoices` derives what the
 * user may do, and the board, the accessible board and the main key all work from that one result.
 * Taps, drags and the accessible board end in `playStep`. Two timers act without the user: one
 * rolls the dice, the other, in `NardFuse`, commits a complete move. Local state covers the
 * selected checker, the risk display, the open sheet and the player whose sheet is shown.
 */
import { Check, LogOut, Percent, Settings, Undo2, Volume2, VolumeX } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { serverMsUntil } from '#/core/clock/serverClock'
import { useServerNow } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useDigits, useT } from '#/core/i18n/hooks'
import { useReachability } from '#/core/net/connection/reachability'
import { preloadSoundGroups } from '#/core/sound/samples'
import { LudoDie } from '#/games/dice/LudoDie'
import { useDiceSkin } from '#/games/dice/wornDice'
import { keepInView } from '#/games/platform/keepInView'
import { PlayerSheet } from '#/games/platform/reactions/PlayerSheet'
import { useSeatReactions } from '#/games/platform/reactions/useSeatReactions'
import { useGameSound } from '#/games/platform/useGameSound'
import { clamp } from '#/lib/clamp'
import type { Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { useBackClose } from '#/ui/navigation/backStack'
import { leaveTo, useCoverShell } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { type NardSide, otherNardSide } from '../rules/nardBoard'
import { nardHitRisk } from '../rules/nardHitRisk'
import { canDouble, cubeInPlay } from '../rules/nardMatch'
import type { NardStep } from '../rules/nardMoves'
import { AccessibleNardBoard } from './AccessibleNardBoard'
import { NardBoardView } from './NardBoardView'
import { NardCheckers } from './NardCheckers'
import { NardMatchEnd, NardResultSheet } from './NardResultSheet'
import { NardSeatChip } from './NardSeatChip'
import { NardLeaveSheet, NardOfferSheet, NardSettingsSheet } from './NardSheets'
import { playNardSound, readNardFlag, writeNardFlag } from './nardFlags'
import type { NardPlace } from './nardGeometry'
import { type NardChoices, nardChoices, readNardTap, stepBetween, targetsFrom } from './nardMove'
import type { NardActions } from './nardTable'
import type { NardView } from './useNardView'
import '../../platform/table.css'
import './nardScreen.css'

/** Time in ms in which a complete move can still be undone. Then it is committed. */
const NARD_AUTO_COMMIT_MS = 1600
/** A move is sent at least this long before the end of the turn. */
const SENDING_MS = 1500
/**
 * Pause before the automatic roll. The timer is cancelled if rolling stops being possible in the
 * meantime.
 */
const AUTO_ROLL_MS = 450
/**
 * The clock in the status line appears from this many seconds on, and is marked as urgent from
 * `URGENT_SECONDS` on.
 */
const LAST_SECONDS = 15
const URGENT_SECONDS = 5

interface NardScreenProps {
  view: NardView
  act: NardActions
  /** Only for a match against another player. */
  id?: number
}

/** The screen of a match, against the bot or another player. */
export function NardScreen({ view, act, id }: NardScreenProps) {
  const t = useT()
  const navigate = useNavigate()
  // The point or bar place the user picked. It may be out of date, so the rest of the code reads
  // `from`, which is checked against the current steps.
  const [selected, setSelected] = useState<number | null>(null)
  const [risky, setRisky] = useState(() => readNardFlag('risk'))
  // A single value for both sheets, so the settings and the leave question can't be open together.
  const [open, setOpen] = useState<'leave' | 'settings' | null>(null)
  const skin = useDiceSkin()
  const [player, setPlayer] = useState<Person | null>(null)

  // `board` and `state.board` have different jobs: `nardChoices` takes the rule for the whole turn
  // from `state.board` and `state.dice`, but the next steps from `board` and the dice that are
  // left.
  const { state, me, watching, board, dice, busy, practice, error } = view
  const { phase, turn, cube } = state
  const opponent = otherNardSide(me)
  const { nearFlights, opponentFlights, sendReaction } = useSeatReactions(id ?? null, view.near?.id, playNardSound)
  const choices = nardChoices(view)
  const { canMove, canRoll, steps } = choices
  const movable = new Set(steps.map(({ from }) => from))
  // A selection counts only while a step starts there. When the turn ends or a call is running,
  // `steps` is empty and `from` becomes null.
  const from = selected !== null && movable.has(selected) ? selected : null
  // Otherwise it would be selected again in the next turn, and a tap on one of its targets would play it.
  if (selected !== from) setSelected(from)
  // Decides two things: whether the double key is enabled, and whether the automatic roll has to
  // wait for the user's decision.
  const mayDouble = canDouble(state, me) && !busy && !watching
  // Risks appear while the user moves and while the opponent is about to roll. They are hidden
  // once the opponent's dice are being played.
  const showsRisk = risky && !watching && (canMove || (phase === 'roll' && turn === opponent))

  useCoverShell()
  useEffect(() => preloadSoundGroups(['game']), [])
  const leaveToLobby = () => leaveTo(navigate, '/nard/lobby')
  // Spectators and players of a finished match have nothing to lose, so they leave without being
  // asked. The back action below takes the same way as the button in the header.
  const confirmLeaving = () => (watching || phase === 'over' ? leaveToLobby() : setOpen('leave'))
  useBackClose(true, confirmLeaving)

  // Rolls automatically, unless the user could offer a double first. After a failed call it waits until the error message has gone.
  const rollsItself = !practice && canRoll && phase === 'roll' && !mayDouble && !error
  // Calls the latest `act` without making it a dependency of the effect. Otherwise a new `act`
  // object during the pause would restart the timer.
  const rollDice = useEffectEvent(() => act.roll())
  // Runs again only when `rollsItself` changes. The opening phase isn't part of that condition, so
  // there the user taps the key.
  useEffect(() => {
    if (!rollsItself) return
    const timer = setTimeout(() => rollDice(), AUTO_ROLL_MS)
    return () => clearTimeout(timer)
  }, [rollsItself])

  // Shared end of taps, drags and the accessible board. The selection is cleared because the
  // source may still hold checkers with possible steps, and would otherwise stay selected.
  function playStep(step: NardStep): void {
    haptic('select')
    setSelected(null)
    act.step(step)
  }

  // Uses `from` instead of `selected`, so an outdated selection can't play a step. A tap that
  // means neither a step nor a selection clears the current one.
  function handleTap(place: NardPlace): void {
    if (!canMove) return
    const meant = readNardTap(steps, from, place)
    if (meant.do === 'select') haptic('select')
    setSelected(meant.do === 'select' ? meant.from : null)
    if (meant.do === 'step') playStep(meant.step)
  }

  // Returns whether a step was played, so the caller can tell a valid drop from one that changed
  // nothing.
  function handleDrag(source: number, target: NardPlace): boolean {
    const step = stepBetween(steps, source, target)
    if (step) playStep(step)
    return step !== undefined
  }

  // The stored flag is read only on mount, so the state has to be set as well for the board to
  // change at once.
  function switchRisk(on: boolean): void {
    writeNardFlag('risk', on)
    setRisky(on)
  }

  // Reactions can be sent only from the user's own seat, in an unfinished match against another
  // player. Without a person, for example, the chip gets no `onOpen` and can't be opened.
  const seatChip = (side: NardSide) => {
    const person = toPersonCached(side === me ? view.near : view.opponent)
    return (
      <NardSeatChip
        view={view}
        side={side}
        flights={side === me ? nearFlights : opponentFlights}
        onReact={side === me && !practice && !watching && phase !== 'over' ? sendReaction : undefined}
        onOpen={person ? () => setPlayer(person) : undefined}
      />
    )
  }

  // The cube stays visible after it has been doubled, even when it is no longer in play. The third
  // key offers the double while the cube is in play and otherwise switches the risk display, which
  // remains available in the settings. A finished match with an `id` ends in `NardMatchEnd`;
  // spectators and practice games without an `id` get `NardResultSheet`.
  return (
    <div className="nard-place scrollbar-none">
      <NardHeader view={view} onLeave={confirmLeaving} onSettings={() => setOpen('settings')} />
      {seatChip(opponent)}
      <div className="nard-fit">
        {/* Touches belong to the board while the user plays. Otherwise they scroll the page. */}
        <div className={cn('nard-board', !watching && phase !== 'over' && 'touch-none')}>
          <NardBoardView />
          <NardCheckers
            layout={view.layout}
            me={me}
            selected={from}
            targets={targetsFrom(steps, from)}
            movable={movable}
            risk={showsRisk ? nardHitRisk(board, me) : null}
            dice={dice && { ...dice, turn: view.diceTurn, rolling: view.rolling, skin }}
            cube={cubeInPlay(state) || cube.value > 1 ? cube : null}
            onTap={handleTap}
            onDrag={handleDrag}
            snap={view.snap}
          />
        </div>
      </div>
      {seatChip(me)}
      <AccessibleNardBoard view={view} steps={steps} onStep={playStep} onAim={setSelected} />
      <footer ref={keepInView} className="nard-dock">
        <NardStatus view={view} />
        {!watching && (
          <div className="nard-keys">
            <PlainButton className="table-lip nard-side" disabled={!canMove || !view.played.length} onClick={act.undo}>
              <Undo2 size={24} />
              <span>{t('nard.undo')}</span>
            </PlainButton>
            <NardKey view={view} choices={choices} act={act}>
              <LudoDie value={dice?.side === me ? dice.values[0]! : null} turn={0} ready={canRoll} skin={skin} />
            </NardKey>
            {cubeInPlay(state) ? (
              <DoubleKey value={cube.value * 2} disabled={!mayDouble} onClick={act.double} />
            ) : (
              <PlainButton aria-pressed={risky} className="table-lip nard-side" feel="select" onClick={() => switchRisk(!risky)}>
                <Percent size={22} className={cn(!risky && 'opacity-40')} />
                <span className={cn(!risky && 'opacity-60')}>{t('nard.risk')}</span>
              </PlainButton>
            )}
          </div>
        )}
      </footer>

      <NardOfferSheet view={view} onTake={act.take} onDrop={act.drop} />
      {phase === 'over' && id !== undefined && !watching ? (
        <NardMatchEnd id={id} view={view} onLeave={leaveToLobby} />
      ) : (
        <NardResultSheet view={view} onNext={act.next} onLeave={leaveToLobby} />
      )}
      <PlayerSheet person={player} onClose={() => setPlayer(null)} />
      <NardSettingsSheet open={open === 'settings'} risk={risky} onRisk={switchRisk} onClose={() => setOpen(null)} />
      <NardLeaveSheet
        open={open === 'leave' && phase !== 'over'}
        practice={practice}
        onClose={() => setOpen(null)}
        onLeave={() => {
          // Leaving practice costs nothing, so there is nothing to resign. The sheet's `open` also
          // requires an unfinished match: if the match ends while the question is showing, it
          // disappears and no resignation can be sent from it.
          if (!practice) act.resign()
          leaveToLobby()
        }}
      />
    </div>
  )
}

function NardHeader({ view, onLeave, onSettings }: { view: NardView; onLeave: () => void; onSettings: () => void }) {
  const t = useT()
  const digits = useDigits()
  const [plays, setPlays] = useState(() => readNardFlag('sound'))
  const [isHeard, setHeard] = useGameSound()
  // Two switches must both be on: the stored setting of this game and the one from `useGameSound`.
  const sound = plays && isHeard
  const { target, crawford } = view.state.match
  const SoundSign = sound ? Volume2 : VolumeX
  return (
    <header className="nard-head">
      <PlainButton aria-label={t('nard.leave.title')} className="table-lip nard-round" feel="select" onClick={onLeave}>
        <LogOut size={19} className="mirror" />
      </PlainButton>
      <div className="table-lip nard-title">
        <h1 className="h3 truncate leading-[21px]">{t('game.nard')}</h1>
        <p className="tiny table-quiet text-balance">
          {target === 1 ? t('nard.to.one') : t('nard.to', { n: digits(target) })}
          {crawford && ` · ${t('nard.crawford')}`}
        </p>
      </div>
      <PlainButton
        aria-label={t('nard.settings.sound')}
        aria-pressed={sound}
        className="table-lip nard-round"
        onClick={() => {
          // The flag has to be written before the sound is played, because `playNardSound` reads
          // it from storage. Switching on therefore gives an audible sample, and switching off
          // stays silent. `setHeard` is called only when switching on, so that the button works
          // even if the other switch was the one that was off.
          writeNardFlag('sound', !sound)
          setPlays(!sound)
          if (!sound) setHeard(true)
          playNardSound('dice-land')
        }}
      >
        <SoundSign size={19} />
      </PlainButton>
      <PlainButton aria-label={t('nard.settings')} className="table-lip nard-round" onClick={onSettings}>
        <Settings size={19} />
      </PlainButton>
    </header>
  )
}

/** The state of the game in words, and the remaining seconds when time runs short. */
function NardStatus({ view }: { view: NardView }) {
  const t = useT()
  const digits = useDigits()
  const { state, deadline } = view
  // Practice doesn't report a lost connection.
  const isCut = useReachability((line) => line.isUnreachable) && !view.practice
  const runs = deadline !== null && state.phase !== 'over'
  const now = useServerNow(runs)
  // Rounded up, so 14,200 ms left shows 15 and zero appears only at the deadline; after it the
  // value stays 0. Without a running clock it is infinite, which keeps the timer hidden.
  const seconds = runs ? Math.max(0, Math.ceil((deadline - now) / 1000)) : Number.POSITIVE_INFINITY
  return (
    <p role="status" className="table-lip nard-status">
      {isCut ? t('nard.error') : view.ready || view.error ? statusText(view, t) : <Spinner size={18} />}
      {seconds <= LAST_SECONDS && (
        <b role="timer" className={cn('nard-clock', seconds <= URGENT_SECONDS && 'is-urgent')}>
          {digits(seconds)}
        </b>
      )}
    </p>
  )
}

/**
 * The order is the priority: an error hides a message, and a message hides the phase. `about` and
 * `offer` need `??` because side 0 is a valid value that `||` would skip.
 */
function statusText({ error, say, about, state, me, watching, seats }: NardView, t: ReturnType<typeof useT>): string {
  const { phase, offer, turn } = state
  const opponent = otherNardSide(me)
  if (error) return t(error)
  if (say) return t(say, { name: seats[about ?? opponent].name })
  if (phase === 'opening') return t('nard.opening')
  if (phase === 'cube' && offer === me && !watching) return t('nard.double.wait', { name: seats[opponent].name })
  // Reached by the player who has to answer and by spectators, who see the name of whoever
  // offered.
  if (phase === 'cube') return t('nard.double.offer', { name: seats[offer ?? opponent].name })
  if (turn !== me || watching) return t('nard.theirTurn', { name: seats[turn].name })
  return t(phase === 'roll' ? 'nard.yourRoll' : 'nard.yourMove')
}

/** The main button: rolls the dice, and commits a complete move. */
function NardKey({ view, choices, act, children }: { view: NardView; choices: NardChoices; act: NardActions; children: ReactNode }) {
  const t = useT()
  const { complete, canRoll } = choices
  // The two keys are separate branches, so the fuse mounts when the move becomes complete and
  // unmounts when an undo makes it incomplete, which cancels its timer. A turn whose rule has a
  // total of 0 is complete without any step.
  return complete ? (
    <PlainButton aria-label={t('nard.done')} className="nard-key" feel="medium" onClick={act.commit}>
      <Check size={46} strokeWidth={3} />
      <NardFuse view={view} onEnd={act.commit} />
    </PlainButton>
  ) : (
    <PlainButton aria-label={t('nard.roll')} className="nard-key" disabled={!canRoll} feel="medium" onClick={act.roll}>
      {children}
    </PlainButton>
  )
}

/** A bar that shows how long a complete move can still be undone. Then the move is committed. */
function NardFuse({ view: { played, deadline }, onEnd }: { view: NardView; onEnd: () => void }) {
  // Fixed on mount, so later renders neither extend nor shorten the time. With 10,000 ms to the
  // deadline, 8,500 remain after the reserve and are capped at 1,600; with 2,500 the fuse lasts
  // 1,000; with 1,000 it is 0. If no step was played there is nothing to undo, so the move is
  // committed without a wait.
  const [ms] = useState(() => {
    const left = deadline === null ? Number.POSITIVE_INFINITY : serverMsUntil(deadline) - SENDING_MS
    return played.length ? clamp(left, 0, NARD_AUTO_COMMIT_MS) : 0
  })
  // The timer runs the `onEnd` of the latest render, although it was started only once.
  const handleEnd = useEffectEvent(onEnd)
  useEffect(() => {
    const timer = setTimeout(() => handleEnd(), ms)
    return () => clearTimeout(timer)
  }, [ms])
  // The bar only mirrors the time. The commit comes from the timer above, not from the end of the
  // animation.
  return <span className="nard-fuse keeps-time" style={{ animationDuration: `${ms}ms` }} />
}

/**
 * `value` is what the cube would show after the double: a cube at 2 gives ×4.
 */
function DoubleKey({ value, disabled, onClick }: { value: number; disabled: boolean; onClick: () => void }) {
  const t = useT()
  const digits = useDigits()
  return (
    <PlainButton className="table-lip nard-side" disabled={disabled} feel="medium" onClick={onClick}>
      <b dir="ltr" className="text-[20px] leading-6">
        ×{digits(value)}
      </b>
      <span>{t('nard.double')}</span>
    </PlainButton>
  )
}
