import { createStore, type StoreApi } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { prefersReducedMotion } from '#/core/device/mediaQueries'
import { playSfx } from '#/core/sound/sfx'
import { pause } from '#/lib/time'
import { toPersonCached } from '#/people/toPersonCached'
import { useFootballStore } from '../footballStore'
import { normalizeCrowd } from '../kit'
import { contactSound, endSequence, goalSequence, timedCue } from '../matchSounds'
import { MAX_MISSES, otherSide } from '../rules/footballState'
import type { Point } from '../rules/pitch'
import type { FootballSide } from '../rules/world'
import type { PitchCanvasHandle } from '../stage/pitchStage'
import type { Schedule } from '../useSchedule'
import type { FootballShow } from './followFootball'
import { type FootballMatchState, mySideIn, playerOf } from './footballView'

export interface GoalMoment {
  /** The version of the turn. */
  n: number
  side: FootballSide
  before: Record<FootballSide, number>
  after: Record<FootballSide, number>
  /** The scorer's name, and the coins for the goal if it was the user. */
  name: string | null
  coins: number | null
}

interface MatchNotice {
  n: number
  text: `football.match.timeout.${'you' | 'last' | 'them'}` | 'football.error.stale'
  name?: string | null
}

interface Moments {
  goal: GoalMoment | null
  notice: MatchNotice | null
}

export const FLYER_MS = 2900
const TIMEOUT_MS = 2200
/** Leaves time to read that the next one loses the match. */
const LAST_TIMEOUT_MS = 5000
const STALE_MS = 4500
const CHANT_SECONDS = 10
const SHAKE: Keyframe[] = [0, -5, 4, -3, 2, 0].map((x, k) => ({ transform: `translate(${x}px, ${k % 2 ? 2 : 0}px)` }))

/** The visual effects, sounds and haptics of a match around the pitch. */
export function createMatchEffects(schedule: Schedule) {
  const moments = createStore<Moments>(() => ({ goal: null, notice: null }))
  const pitch: { current: PitchCanvasHandle | null } = { current: null }
  const stage: { current: HTMLDivElement | null } = { current: null }
  const digits: { current: HTMLElement | null } = { current: null }
  const shakeStage = () => {
    if (!prefersReducedMotion()) stage.current?.firstElementChild?.animate(SHAKE, 300)
  }
  let notices = 0
  function showNotice(notice: Omit<MatchNotice, 'n'>, ms: number): void {
    const n = ++notices
    moments.setState({ notice: { ...notice, n } })
    schedule(() => moments.getState().notice?.n === n && moments.setState({ notice: null }), ms)
  }

  const createShow = (match: StoreApi<FootballMatchState>): FootballShow => {
    const mySide = () => mySideIn(match.getState())
    const nameOf = (side: FootballSide) => toPersonCached(playerOf(match.getState().view, side)?.user)?.name ?? null
    return {
      playShot: async ({ frames, contacts }) => pitch.current?.play(frames, contacts, timedCue(frames, contacts)),
      showBodies: (bodies) => pitch.current?.still(bodies),
      onKick(isMine) {
        playSfx('kick')
        if (!isMine) return
        moments.setState({ notice: null })
        haptic('medium')
        useFootballStore.getState().markHint()
      },
      onGoal({ version: n, goal: side, after }, before) {
        if (!side) return
        const ownSide = mySide()
        const isMine = side === ownSide
        const { view } = match.getState()
        pitch.current?.flash(side)
        const against = ownSide !== null && !isMine
        goalSequence(
          schedule,
          against ? 'goal-against' : 'goal',
          normalizeCrowd(playerOf(view, side)?.kit?.crowd),
          isMine ? CHANT_SECONDS : 0,
        )
        haptic(isMine ? 'success' : 'error')
        shakeStage()
        moments.setState({
          goal: { n, side, before, after: after.score, name: nameOf(side), coins: isMine ? view.coinPerGoal : null },
        })
        schedule(() => moments.getState().goal?.n === n && moments.setState({ goal: null }), FLYER_MS)
      },
      onTimeout({ seat, after }) {
        playSfx('timeout')
        const side = seat === 0 ? 'a' : 'b'
        const isMine = side === mySide()
        const isLast = isMine && after.misses[side] === MAX_MISSES - 1
        const who = isLast ? 'last' : isMine ? 'you' : 'them'
        showNotice({ text: `football.match.timeout.${who}`, name: nameOf(side) }, isLast ? LAST_TIMEOUT_MS : TIMEOUT_MS)
      },
      onOwnTurn(afterShot) {
        playSfx('turn')
        if (afterShot) haptic('light')
      },
      onEnd(score, leaver) {
        const ownSide = mySide()
        const lead = ownSide && (leaver ? (leaver === ownSide ? -1 : 1) : score[ownSide] - score[otherSide(ownSide)])
        endSequence(schedule, lead === null ? null : lead > 0 ? 'win' : lead < 0 ? 'lose' : 'draw')
      },
      onStaleShot: () => showNotice({ text: 'football.error.stale' }, STALE_MS),
      wait: pause,
    }
  }

  function onContact(i: number, j: number, speed: number, at: Point): void {
    const struck = contactSound(i, j, speed, at)
    if (struck === 'post') haptic('error')
    if (struck === 'post' || ((struck === 'wide' || struck === 'board') && speed > 1.3)) shakeStage()
  }

  return {
    moments,
    createShow,
    onContact,
    /** Refs to the pitch, the stage around it, and the score, from which goals fly to the pitch. */
    pitch,
    stage,
    digits,
  }
}

export type MatchEffects = ReturnType<typeof createMatchEffects>
