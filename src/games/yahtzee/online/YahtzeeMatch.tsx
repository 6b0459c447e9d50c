import { useEffect, useEffectEvent, useState } from 'react'
import { MatchLoading } from '#/games/platform/match/MatchLoading'
import { fetchFirstMatch } from '#/games/platform/match/stashedMatch'
import { YahtzeeMatchEnd } from '../table/YahtzeeEndScreen'
import { YahtzeeTableScreen } from '../table/YahtzeeTableScreen'
import { OnlineYahtzeeTable } from './OnlineYahtzeeTable'

/** A match against another player. */
export function YahtzeeMatch({ id, watch, onLeave }: { id: number; watch: boolean; onLeave: () => void }) {
  const [table, setTable] = useState<OnlineYahtzeeTable | null>(null)
  const leave = useEffectEvent(onLeave)
  useEffect(() => {
    let here = true
    let sat: OnlineYahtzeeTable | undefined
    fetchFirstMatch(id).then(
      (match) => {
        if (!here) return
        if (match.game !== 'yahtzee') return leave()
        sat = new OnlineYahtzeeTable(match, watch)
        setTable(sat)
      },
      () => here && leave(),
    )
    return () => {
      here = false
      sat?.dispose()
    }
  }, [id, watch])

  if (!table)
    return (
      <div className="absolute inset-0 flex bg-bg">
        <MatchLoading onLeave={onLeave} />
      </div>
    )
  return (
    <>
      <YahtzeeTableScreen table={table} onExit={onLeave} />
      <YahtzeeMatchEnd table={table} onBack={onLeave} />
    </>
  )
}
