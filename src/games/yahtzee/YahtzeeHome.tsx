import { Fragment, useState } from 'react'
import { useSanctionGuard } from '#/core/net/sanctionSheet'
import { useT } from '#/ui/i18n/hooks'
import { Sheet } from '#/ui/kit/Sheet'
import { useYahtzeeLobby } from './useYahtzeeLobby'
import { YahtzeeEndGate } from './YahtzeeEndScreen'
import { YahtzeeFriendSheet } from './YahtzeeFriendSheet'
import { YahtzeeHomePanel } from './YahtzeeHomePanel'
import { YahtzeeRules } from './YahtzeeRules'
import { YahtzeeSearchSheet } from './YahtzeeSearchSheet'
import { YahtzeeTableScreen } from './YahtzeeTableScreen'
import { readYahtzeeBest, saveYahtzeeBest } from './yahtzeeBest'

/** Yahtzee: its page, and whichever table the person sits at. */
export function YahtzeeHome() {
  const t = useT()
  const lobby = useYahtzeeLobby()
  const [best, setBest] = useState(readYahtzeeBest)
  const [rules, setRules] = useState(false)
  const { mode, table } = lobby
  useSanctionGuard('game', lobby.leave)

  if (table)
    return (
      <Fragment key={lobby.sitting}>
        <YahtzeeTableScreen table={table} coach={table.get().kind === 'practice'} onExit={lobby.standUp} />
        <YahtzeeEndGate
          table={table}
          best={best}
          onBest={(total) => {
            saveYahtzeeBest(total)
            setBest(total)
          }}
          onAgain={lobby.again}
          onBack={lobby.standUp}
        />
      </Fragment>
    )
  return (
    <>
      <YahtzeeHomePanel
        best={best}
        onPlay={lobby.search}
        onFriend={lobby.callFriend}
        onPractice={lobby.practise}
        onRules={() => setRules(true)}
      />
      <YahtzeeSearchSheet mode={mode} onCancel={lobby.stop} onPractice={lobby.practise} onRetry={lobby.search} />
      <YahtzeeFriendSheet open={mode === 'friend'} code={lobby.room?.code ?? null} onClose={lobby.stop} />
      <Sheet tall open={rules} onClose={() => setRules(false)} title={t('yz.home.rules')} tone="grouped">
        <YahtzeeRules />
      </Sheet>
    </>
  )
}
