import { useT } from '#/ui/i18n/hooks'
import { Sheet } from '#/ui/kit/Sheet'
import { Switch } from '#/ui/kit/Switch'
import { ChessSettingsRow } from './ChessSettingsRow'
import { useChessStore } from './chessSettingsStore'

export function ChessSettingsSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const { sound, coordinates, setSound, setCoordinates } = useChessStore()
  return (
    <Sheet open={open} onClose={onClose} title={t('chess.settings.title')}>
      <ChessSettingsRow label={t('chess.settings.sound')}>
        <Switch checked={sound} onChange={setSound} label={t('chess.settings.sound')} />
      </ChessSettingsRow>
      <ChessSettingsRow label={t('chess.settings.coords')}>
        <Switch checked={coordinates} onChange={setCoordinates} label={t('chess.settings.coords')} />
      </ChessSettingsRow>
    </Sheet>
  )
}
