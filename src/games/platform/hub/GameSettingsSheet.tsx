import { Vibrate, Volume2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { useSettingsStore } from '#/account/settingsStore'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useGameSound } from '../useGameSound'

interface GameSettingsSheetProps {
  open: boolean
  onClose: () => unknown
  title?: string
  /** A choice among several options, shown above the rows. */
  choice?: ReactNode
  /** The game's own rows, each a `ListRow` with an icon. Default: `SoundRows`. */
  children?: ReactNode
  /** Shown below the rows, about all of them. */
  note?: string
}

/** Settings that the user can change in a game. */
export function GameSettingsSheet({ open, onClose, title, choice, children, note }: GameSettingsSheetProps) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={title ?? t('game.settings.title')} tone="grouped">
      <div className="flex flex-col gap-4">
        {choice}
        <ListGroup hint={note ?? (children ? undefined : t('game.settings.note'))}>{children ?? <SoundRows />}</ListGroup>
      </div>
    </Sheet>
  )
}

/** The sound of all games, and the app's vibration. Switching one on plays a sample. */
export function SoundRows() {
  const t = useT()
  const [sound, setSound] = useGameSound()
  const { haptics, setHaptics } = useSettingsStore()
  return (
    <>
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
    </>
  )
}
