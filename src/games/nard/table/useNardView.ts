import type { StoreApi } from 'zustand'
import { useStore } from 'zustand'
import { useMePerson } from '#/account/ownIdentity'
import { useT } from '#/core/i18n/hooks'
import { toPersonCached } from '#/people/toPersonCached'
import type { Someone } from '#/ui/identity/someone'
import type { NardBoard, NardPair } from '../rules/nardBoard'
import { nardLayoutBoard } from './nardLayout'
import type { NardTable } from './nardTable'

export interface NardSeat {
  name: string
  /** Null for the bot, and until the opponent is known. */
  person: Someone | null
}

/** A match as its screen shows it, whether the server or this phone runs it. */
export interface NardView extends NardTable {
  /** The checkers as displayed, including the steps of an unfinished move. */
  board: NardBoard
  seats: NardPair<NardSeat>
  /** A match against the bot, which has no consequences. */
  practice: boolean
}

export function useNardView(table: StoreApi<NardTable>, practice: boolean): NardView {
  const now = useStore(table)
  const t = useT()
  const myPerson = useMePerson()
  const person = toPersonCached(now.opponent)
  const near = now.watching ? toPersonCached(now.near) : myPerson
  const me = { name: near ? near.name : '', person: near }
  const other = { name: person ? person.name : now.ready ? t('nard.bot.name') : '', person }
  return { ...now, board: nardLayoutBoard(now.layout), seats: now.me === 0 ? [me, other] : [other, me], practice }
}
