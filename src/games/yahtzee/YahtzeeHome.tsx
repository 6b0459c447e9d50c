import { useEffect, useState } from 'react'
import { useSearchParams } from 'react-router'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import type { OfflineYahtzeeTable } from './bot/OfflineYahtzeeTable'
import { practiceTable, YahtzeeLobby } from './lobby/YahtzeeLobby'
import { readYahtzeeBest, saveYahtzeeBest } from './lobby/yahtzeeBest'
import { YahtzeeMatch } from './online/YahtzeeMatch'
import { YahtzeeEndGate } from './table/YahtzeeEndScreen'
import { YahtzeeTableScreen } from './table/YahtzeeTableScreen'

/** Yahtzee. `?match=` opens a match against another player, and `&watch=1` watches it. All other addresses lead to a new game. */
export function YahtzeeHome() {
  const navigate = useNavigate()
  const [query] = useSearchParams()
  const match = Number(query.get('match'))
  const leaveToGames = () => leaveTo(navigate, '/games')
  if (!(Number.isSafeInteger(match) && match > 0)) return <AwayFromMatches />
  return <YahtzeeMatch key={match} id={match} watch={query.get('watch') === '1'} onLeave={leaveToGames} />
}

/** The lobby, or a table on this phone only. */
function AwayFromMatches() {
  /** `sitting`: a new number for each table. */
  const [{ table, sitting }, setPlace] = useState<{ table: OfflineYahtzeeTable | null; sitting: number }>({ table: null, sitting: 0 })
  const [query] = useSearchParams()
  const [seeks, setSeeks] = useState(false)
  const openTable = (next: OfflineYahtzeeTable | null) => setPlace((place) => ({ table: next, sitting: place.sitting + 1 }))
  // A table is disposed of when the user leaves it.
  useEffect(() => () => table?.dispose(), [table])
  // A link may ask for practice, but only once. Otherwise, leaving the table would open the next one.
  if (!table) return <YahtzeeLobby seeks={seeks} practises={sitting === 0 && query.get('practice') === '1'} onSit={openTable} />
  return (
    <OwnTable
      key={sitting}
      table={table}
      onSit={openTable}
      onLeave={(again) => {
        setSeeks(again)
        openTable(null)
      }}
    />
  )
}

interface OwnTableProps {
  table: OfflineYahtzeeTable
  onSit: (table: OfflineYahtzeeTable) => void
  /** `again`: the user wants another opponent. */
  onLeave: (again: boolean) => void
}

function OwnTable({ table, onSit, onLeave }: OwnTableProps) {
  const [best] = useState(readYahtzeeBest)
  const isPractice = table.get().kind === 'practice'
  const leaveTable = () => onLeave(false)
  const playAgain = () => (isPractice ? onSit(practiceTable()) : onLeave(true))
  return (
    <>
      <YahtzeeTableScreen table={table} coach={isPractice} onExit={leaveTable} />
      <YahtzeeEndGate table={table} best={best} onBest={saveYahtzeeBest} onAgain={playAgain} onBack={leaveTable} />
    </>
  )
}
