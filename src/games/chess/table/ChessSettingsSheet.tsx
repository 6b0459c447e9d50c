/*
 * Renders the sheet with the sound and coordinate switches, which read and write the settings
 * directly, so a change takes effect without a save step.
 */
import { Grid3x3, Volume2 } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { Switch } from '#/ui/kit/buttons/Switch'
import { GameSettingsSheet } from '../../platform/hub/GameSettingsSheet'
import { useGameSound } from '../../platform/useGameSound'
import { ChessSettingsRow } from './ChessSettingsRow'
import { useChessStore } from './chessSettingsStore'

export function ChessSettingsSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const { sound, coordinates, setSound, setCoordinates } = useChessStore()
  const [gameSound, setGameSound] = useGameSound()
  return (
    <GameSettingsSheet open={open} onClose={onClose} title={t('chess.settings.title')}>
      <ChessSettingsRow icon={<Volume2 size={18} />} label={t('chess.settings.sound')}>
        <Switch
          checked={sound && gameSound}
          onChange={(on) => {
            // The switch is on only while both the chess sound and the game sound are on.
            // Switching it on therefore sets both, or it would stay off whenever the game sound is
            // off. Switching it off leaves the game sound as it is.
            setSound(on)
            if (on) setGameSound(true)
          }}
          label={t('chess.settings.sound')}
        />
      </ChessSettingsRow>
      <ChessSettingsRow icon={<Grid3x3 size={18} />} label={t('chess.settings.coords')}>
        <Switch checked={coordinates} onChange={setCoordinates} label={t('chess.settings.coords')} />
      </ChessSettingsRow>
    </GameSettingsSheet>
  )
}
