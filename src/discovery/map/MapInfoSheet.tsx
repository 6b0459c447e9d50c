import { useT } from '#/core/i18n/hooks'
import { Sheet } from '#/ui/kit/sheets/Sheet'

export function MapInfoSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('around.mapInfo.title')}>
      <p className="body text-ink-muted">{t('around.mapInfo.body')}</p>
    </Sheet>
  )
}
