/*
 * Shows a sheet with a text about the map and its sources, each a button that passes its address
 * to `openExternally`. The caller holds the open state and closes the sheet in `onClose`. The
 * sources run from left to right in every language, but sit at the right edge on right-to-left
 * pages.
 */
import { openExternally } from '#/core/device/openExternal'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Sheet } from '#/ui/kit/sheets/Sheet'

/** Both must be named where the map is. */
const SOURCES = [
  ['© OpenMapTiles', 'https://openmaptiles.org'],
  ['© OpenStreetMap contributors', 'https://www.openstreetmap.org/copyright'],
] as const

export function MapInfoSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('around.mapInfo.title')}>
      <p className="body text-ink-muted">{t('around.mapInfo.body')}</p>
      <p dir="ltr" className="small flex flex-wrap gap-x-4 rtl:justify-end">
        {SOURCES.map(([name, address]) => (
          <PlainButton key={name} className="min-h-11 text-brand" onClick={() => void openExternally(address)}>
            {name}
          </PlainButton>
        ))}
      </p>
    </Sheet>
  )
}
