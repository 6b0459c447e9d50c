import { useEffect, useState } from 'react'
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { haptic } from '#/core/device/haptics'
import { isNative } from '#/core/device/nativeShell'
import { useT } from '#/core/i18n/hooks'
import { restartApp } from '#/core/session/restartApp'
import { useSessionStore } from '#/core/session/sessionStore'
import { saveOpenWork } from '#/lib/foreground'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useOverlayActivity, useWhenFree } from '#/ui/navigation/interruptions/whenFree'
import { blockBundle } from './blockedBundles'
import { useBundleStore } from './bundleStore'
import { type BundleRecord, bundleUpdater, canStart } from './bundleUpdater'
import { isSnoozed, nagHours } from './snooze'
import { BundleIcon, UpdateArt } from './UpdateArt'

/** How urgently a new bundle is offered. A silent one starts at the next launch. */
function usePolicy(): 'silent' | 'soft' | 'forced' {
  const entered = useSessionStore(({ userId, guestAt }) => !!userId || !!guestAt)
  const mode = useBootstrapStore(({ data }) => data?.bundle?.mode ?? data?.levers?.['update.bundle_prompt'])
  const { pending, retired } = useBundleStore()
  if (!isNative || !entered) return 'silent'
  if (retired) return 'forced'
  return pending && (mode === 'soft' || mode === 'forced') ? mode : 'silent'
}

/**
 * Starts the staged bundle. If it is missing, starts the built-in one if `forced`; otherwise returns false, and the current one keeps
 * running.
 */
async function restartWithBundle(pending: string | null, forced: boolean): Promise<boolean> {
  let staged: BundleRecord | undefined
  try {
    const updater = bundleUpdater()!
    const { bundles } = pending ? await updater.list() : { bundles: [] }
    staged = bundles.find((bundle) => bundle.id === pending && canStart(bundle))
    if (staged) {
      await saveOpenWork()
      await updater.reload()
      return true
    }
    if (!forced) return false
    await updater.reset()
  } catch {
    // Blocked, because a bundle that can't start would be offered again at once, and a forced sheet would cover the app forever.
    if (staged) blockBundle(staged.version, 'did not start')
  }
  if (!staged) await saveOpenWork()
  restartApp()
  return true
}

/** Offers to start a staged bundle, and forces the user to leave one that the server has withdrawn. */
export function BundleUpdateSheet() {
  const t = useT()
  const policy = usePolicy()
  const bundle = useBundleStore()
  const { pending, snooze } = bundle
  const [busy, setBusy] = useState(false)

  const forced = policy === 'forced'
  const offers = policy === 'soft' && !isSnoozed(bundle, pending)
  const mayOffer = useWhenFree('bundle', offers)
  const mustStart = useWhenFree('mustUpdate', forced)
  const open = mustStart || mayOffer
  useOverlayActivity(open ? 'hold' : null)
  useEffect(() => {
    if (open) haptic(forced ? 'warning' : 'light')
  }, [open, forced])

  const postponeUpdate = () => {
    if (!forced && pending) snooze(nagHours(Number(useBootstrapStore.getState().data?.levers?.['update.nag_hours'])), pending)
  }
  const applyUpdate = async () => {
    setBusy(true)
    if (await restartWithBundle(pending, forced)) return
    setBusy(false)
    snooze(1, pending!)
  }

  return (
    <Sheet
      open={open}
      onClose={postponeUpdate}
      locked={forced}
      backdropClassName={forced ? 'pointer-events-auto' : undefined}
      title={t('update.bundle.title')}
      header={false}
    >
      <div className="flex flex-col items-center text-center">
        <UpdateArt kind="bundle" />
        <h2 className="h1 mt-4">{t('update.bundle.title')}</h2>
        <p className="mt-2 mb-6 max-w-80 text-balance text-ink-muted">{forced ? t('update.bundle.forced') : t('update.bundle.lead')}</p>
        <Button variant="primary" size="lg" block loading={busy} icon={<BundleIcon size={16} />} onClick={applyUpdate}>
          {busy ? t('update.bundle.busy') : t('update.bundle.cta')}
        </Button>
        {!forced && (
          <Button variant="ghost" block className="mt-2" onClick={postponeUpdate}>
            {t('update.later')}
          </Button>
        )}
      </div>
    </Sheet>
  )
}
