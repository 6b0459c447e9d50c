/*
 * Shows a sheet with reasons and promises, and asks for the position only when the main button is
 * pressed. The state from `useMyLocation` drives the button and the warning, while the parent
 * decides through `open` whether the sheet is shown.
 */
import { Grid2x2, Lock, type LucideIcon, ToggleRight } from 'lucide-react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { useMyLocation } from '#/posts/myLocation'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'

/**
 * Shown in this order. The keys are typed as exact texts rather than `string`, so that `t` can
 * check them.
 */
const PROMISES: [LucideIcon, 'loc.promise.cell' | 'loc.promise.exact' | 'loc.promise.off'][] = [
  [Grid2x2, 'loc.promise.cell'],
  [Lock, 'loc.promise.exact'],
  [ToggleRight, 'loc.promise.off'],
]

/** Explains what the position is used for, before the system asks for the permission. */
export function LocationAskSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const { state, request } = useMyLocation()
  async function requestLocation(): Promise<void> {
    haptic('select')
    // Without a position the sheet stays open, so the user can read the warning for `denied` or
    // `unavailable` and try again. Only success closes it from here.
    if (!(await request())) return
    haptic('success')
    onClose()
  }
  // The first label appears only while the state is `idle`; after that the button offers a retry.
  // Skipping just closes the sheet and requests nothing.
  return (
    <Sheet open={open} onClose={onClose} title={t('loc.title')}>
      <div className="flex flex-col gap-4">
        <p className="text-ink-muted">{t('loc.body')}</p>
        <ul className="flex flex-col gap-3 rounded-card border border-line p-4">
          {PROMISES.map(([Icon, key]) => (
            <li key={key} className="small flex items-center gap-3">
              <Icon size={20} className="shrink-0 text-brand" />
              {t(key)}
            </li>
          ))}
        </ul>
        {(state === 'denied' || state === 'unavailable') && (
          <p role="status" className="small rounded-field bg-warning-soft px-4 py-3 text-warning">
            {t(`discovery.location.${state}`)}
          </p>
        )}
        <div className="flex flex-col gap-2">
          <Button variant="primary" size="lg" block loading={state === 'asking'} onClick={() => void requestLocation()}>
            {t(state === 'idle' ? 'loc.cta' : 'loc.retry')}
          </Button>
          <Button variant="ghost" size="lg" block onClick={onClose}>
            {t('loc.skip')}
          </Button>
        </div>
      </div>
    </Sheet>
  )
}
