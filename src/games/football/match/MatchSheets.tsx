import { Megaphone, SmilePlus } from 'lucide-react'
import { useStore } from 'zustand'
import { useLocale, useT } from '#/core/i18n/hooks'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { LeaveSheet } from '../../platform/end/LeaveSheet'
import { GameSettingsSheet, SoundRows } from '../../platform/hub/GameSettingsSheet'
import { FacesShop } from '../../platform/reactions/FacesShop'
import { PlayerReport } from '../../platform/reactions/PlayerReport'
import { PlayerSheet } from '../../platform/reactions/PlayerSheet'
import { SaySheet } from '../../platform/reactions/SaySheet'
import { useFootballStore } from '../footballStore'
import { useMatch } from './matchTools'

/** The sheets above a match. `onLeave` is called if the user has resigned and the server can't be reached. */
export function MatchSheets({ onLeave }: { onLeave: () => void }) {
  const t = useT()
  const locale = useLocale()
  const { sync, screen, view, finished, opponent, talk, openSheet } = useMatch()
  const sheet = useStore(screen, (state) => state.sheet)
  const open = sheet?.kind
  const closeSheet = () => screen.setState({ sheet: null })
  async function resign(): Promise<void> {
    screen.setState({ gaveUp: true })
    if (!(await sync.resignMatch())) onLeave()
  }
  return (
    <>
      <LeaveSheet
        open={open === 'leave' && !finished}
        onClose={closeSheet}
        title={t('football.match.leave.title')}
        text={t('football.match.leave.body')}
        stay={t('football.match.leave.stay')}
        ways={[{ label: t('football.match.leave.confirm'), loses: true, onClick: resign }]}
      />
      <MatchSettings open={open === 'settings'} onClose={closeSheet} />
      <Sheet open={open === 'report' && !!opponent} onClose={closeSheet} title={t('football.match.report')} header={null} tone="grouped">
        {opponent && <PlayerReport name={opponent.name} targetId={opponent.id} onDone={closeSheet} />}
      </Sheet>
      <SaySheet open={open === 'say'} onClose={closeSheet} phrases={view.phrases} locale={locale} onSend={talk.sendPhrase} />
      <FacesShop open={open === 'shop'} onClose={closeSheet} />
      <PlayerSheet
        person={sheet?.kind === 'player' ? sheet.person : null}
        onClose={closeSheet}
        onQuickMessage={finished || !view.phrases.length ? undefined : () => openSheet({ kind: 'say' })}
      />
    </>
  )
}

const LAYOUTS = ['auto', 'portrait', 'landscape'] as const

function MatchSettings({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const { layout, setLayout, crowd, setCrowd, reactions, setReactions } = useFootballStore()
  return (
    <GameSettingsSheet
      open={open}
      onClose={onClose}
      title={t('football.match.settings')}
      choice={
        <Segmented
          label={t('football.settings.layout')}
          value={layout}
          onChange={setLayout}
          options={LAYOUTS.map((value) => ({ value, label: t(`football.settings.layout.${value}`) }))}
        />
      }
      note={t('football.match.kitChange.note')}
    >
      <SoundRows />
      <ListRow icon={<Megaphone size={18} />} title={t('football.settings.crowd')} checked={crowd} onChange={setCrowd} />
      <ListRow icon={<SmilePlus size={18} />} title={t('football.settings.reactions')} checked={reactions} onChange={setReactions} />
    </GameSettingsSheet>
  )
}
