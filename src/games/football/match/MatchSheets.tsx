import { Megaphone, SmilePlus } from 'lucide-react'
import { useLocale, useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { ListRow } from '#/ui/kit/ListRow'
import { Segmented } from '#/ui/kit/Segmented'
import { Sheet } from '#/ui/kit/Sheet'
import { LeaveSheet } from '../../platform/end/LeaveSheet'
import { GameSettingsSheet, SoundRows } from '../../platform/hub/GameSettingsSheet'
import { FacesShop } from '../../platform/reactions/FacesShop'
import { PlayerReport } from '../../platform/reactions/PlayerReport'
import { PlayerSheet } from '../../platform/reactions/PlayerSheet'
import { SaySheet } from '../../platform/reactions/SaySheet'
import type { SayPhrase } from '../../platform/sayPhrases'
import { useFootballStore } from '../footballStore'

export type OpenSheet = 'leave' | 'settings' | 'report' | 'say' | 'shop'

interface MatchSheetsProps {
  open: OpenSheet | null
  onOpen: (sheet: OpenSheet | null) => void
  person: Person | null
  onPerson: (person: Person | null) => void
  opponent: Person | null
  phrases: readonly SayPhrase[]
  finished: boolean
  onLeave: () => Promise<unknown>
  onSay: (phrase: string) => void
}

export function MatchSheets(props: MatchSheetsProps) {
  const { open, onOpen, person, onPerson, opponent, phrases, finished, onLeave, onSay } = props
  const t = useT()
  const locale = useLocale()
  const close = () => onOpen(null)
  return (
    <>
      <LeaveSheet
        open={open === 'leave' && !finished}
        onClose={close}
        title={t('football.match.leave.title')}
        text={t('football.match.leave.body')}
        stay={t('football.match.leave.stay')}
        ways={[{ label: t('football.match.leave.confirm'), loses: true, onClick: onLeave }]}
      />
      <MatchSettings open={open === 'settings'} onClose={close} />
      <Sheet open={open === 'report' && opponent !== null} onClose={close} title={t('football.match.report')} header={null} tone="grouped">
        {opponent && <PlayerReport name={opponent.name} targetId={opponent.id} onDone={close} />}
      </Sheet>
      <SaySheet open={open === 'say'} onClose={close} phrases={phrases} locale={locale} onSend={onSay} />
      <FacesShop open={open === 'shop'} onClose={close} />
      <PlayerSheet
        person={person}
        onClose={() => onPerson(null)}
        onQuickMessage={finished || !phrases.length ? undefined : () => onOpen('say')}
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
