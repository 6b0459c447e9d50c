import { Vibrate, Volume2 } from 'lucide-react'
import { useSettingsStore } from '#/account/settingsStore'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/ui/i18n/hooks'
import { ListGroup } from '#/ui/kit/ListGroup'
import { ListRow } from '#/ui/kit/ListRow'
import { Sheet } from '#/ui/kit/Sheet'
import { playSfx } from '#/ui/sound/sfx'

/** Sound and vibration, within reach of a game. What is switched on gives a sample of itself. */
export function GameSettingsSheet({ open, onClose }: { open: boolean; onClose: () => unknown }) {
  const t = useT()
  const { sound, haptics, setSound, setHaptics } = useSettingsStore()
  return (
    <Sheet open={open} onClose={onClose} title={t('game.settings.title')} tone="grouped">
      <ListGroup hint={t('game.settings.note')}>
        <ListRow
          icon={<Volume2 size={18} />}
          title={t('game.settings.sound')}
          checked={sound}
          onChange={(on) => {
            setSound(on)
            if (on) playSfx('correct')
          }}
        />
        <ListRow
          icon={<Vibrate size={18} />}
          title={t('game.settings.haptics')}
          checked={haptics}
          onChange={(on) => {
            setHaptics(on)
            if (on) haptic('success')
          }}
        />
      </ListGroup>
    </Sheet>
  )
}
