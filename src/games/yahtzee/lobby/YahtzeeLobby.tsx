import { useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { trackEvent } from '#/lib/analytics'
import { isBlocked } from '#/people/blocked'
import { loadSamplePeople } from '#/people/loadSamplePeople'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { LobbySheets } from '../../platform/lobby/LobbySheets'
import { useLobby } from '../../platform/lobby/useLobby'
import { OfflineYahtzeeTable } from '../bot/OfflineYahtzeeTable'
import { YahtzeeHomePanel } from './YahtzeeHomePanel'
import { YahtzeeRules } from './YahtzeeRules'
import { readYahtzeeBest } from './yahtzeeBest'

const BOT_SKILL = 0.55
const MAX_SEARCH_MS = 90_000

export function practiceTable(): OfflineYahtzeeTable {
  haptic('select')
  trackEvent('game_start', { game: 'yahtzee', mode: 'practice' })
  return new OfflineYahtzeeTable(null)
}

interface YahtzeeLobbyProps {
  /** Starts the search for an opponent at once. */
  seeks: boolean
  /** Opens a practice table at once. */
  practises: boolean
  /** Called with a table on this phone only. */
  onSit: (table: OfflineYahtzeeTable) => void
}

/** Where the user starts a game: against anyone, with a friend, or alone. */
export function YahtzeeLobby({ seeks, practises, onSit }: YahtzeeLobbyProps) {
  const t = useT()
  const [best] = useState(readYahtzeeBest)
  const [rules, setRules] = useState(false)
  const lobby = useLobby({
    game: 'yahtzee',
    longestMs: MAX_SEARCH_MS,
    bot: { play: () => void playBot(), comesMs: { queue: 2400, table: 4500 }, code: '670078' },
  })
  const mode = useStore(lobby.store, (state) => state.mode)
  useEffect(() => {
    if (mode === 'queue') trackEvent('game_start', { game: 'yahtzee', mode: 'quick' })
  }, [mode])

  async function playBot(): Promise<void> {
    const { samplePeople } = await loadSamplePeople()
    const people = samplePeople().filter(({ id }) => !isBlocked(id))
    const person = people[Math.floor(Math.random() * people.length)]
    if (person && lobby.store.getState().mode !== 'idle') onSit(new OfflineYahtzeeTable({ person, skill: BOT_SKILL }))
  }
  const startPractice = () => onSit(practiceTable())
  const startFromAddress = useEffectEvent(() => {
    if (seeks) lobby.search()
    else if (practises) startPractice()
  })
  useEffect(() => startFromAddress(), [])

  return (
    <>
      <YahtzeeHomePanel lobby={lobby} best={best} onPractice={startPractice} onRules={() => setRules(true)} />
      <LobbySheets lobby={lobby} hint={t('yz.search.body')} instead={{ label: t('yz.home.practice'), onClick: startPractice }} />
      <Sheet tall open={rules} onClose={() => setRules(false)} title={t('yz.home.rules')} tone="grouped">
        <YahtzeeRules />
      </Sheet>
    </>
  )
}
