import { createContext, useContext } from 'react'
import { createStore, type StoreApi, useStore } from 'zustand'
import type { Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { otherSide } from '../rules/footballState'
import type { FootballSide } from '../rules/world'
import type { MatchEffects } from './createMatchEffects'
import type { FollowedFootball } from './followFootball'
import { playerOf, turnOf } from './footballView'
import type { MatchTalk } from './useMatchTalk'

/** The sheets that can cover a match. `player` is the menu of the opponent or a spectator. */
type MatchSheet = { kind: 'leave' | 'settings' | 'report' | 'say' | 'shop' } | { kind: 'player'; person: Person }

/** What the user does on the screen of a match. */
interface MatchScreenState {
  sheet: MatchSheet | null
  /** They are pulling a disc. */
  isAiming: boolean
  /** The version of the turn in which they have last begun to aim. */
  aimedIn: number | null
  /** They have resigned. */
  gaveUp: boolean
}

export const createMatchScreen = (): StoreApi<MatchScreenState> =>
  createStore(() => ({ sheet: null, isAiming: false, aimedIn: null, gaveUp: false }))

/** A match that was opened: what happens in it, how that looks, and what the user does. */
export interface OpenedMatch {
  sync: FollowedFootball
  effects: MatchEffects
  screen: StoreApi<MatchScreenState>
  /** The code with which friends find the match. */
  code: string
}

interface MatchTools extends OpenedMatch {
  talk: MatchTalk
  /** The duration of the current turn, in ms. */
  span: number
  /** The pitch is in landscape. */
  wide: boolean
  /** There is space for only one line below a portrait pitch. */
  small: boolean
}

export const MatchContext = createContext<MatchTools | null>(null)

/** The opened match, for the components of its screen. */
export function useMatch() {
  const tools = useContext(MatchContext)
  if (!tools) throw new Error('useMatch() needs a MatchContext around it')
  const state = useStore(tools.sync.store)
  const turn = turnOf(state)
  const { mySide, own } = turn
  const order: readonly [FootballSide, FootballSide] = tools.wide ? ['a', 'b'] : [otherSide(own), own]
  return {
    ...tools,
    ...turn,
    view: state.view,
    /** Empty until the match is known. */
    code: state.view.players.length ? tools.code : '',
    /** The sides in the order on the screen, in reading direction. */
    order,
    /** Null for spectators, and until the opponent is known. */
    opponent: mySide && toPersonCached(playerOf(state.view, otherSide(mySide))?.user),
    openSheet: (sheet: MatchSheet) => tools.screen.setState({ sheet }),
  }
}
