import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { openExternal } from '#/core/device/openExternal'
import { cancelUpdateDownload, hasUpdater, installUpdate, openInstallSettings, startUpdateDownload } from '#/core/device/updater'
import { usePercent, usePick, useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { useDownloadStore } from './downloadStore'
import type { UpdateOffer } from './updateOffer'

interface UpdateFooterProps {
  offer: UpdateOffer
  onLater: () => void
  /** The store or the browser has opened. */
  onOpened: () => void
}

/** The buttons of an update, with its progress or problem below. */
export function UpdateFooter({ offer, onLater, onOpened }: UpdateFooterProps) {
  const { forced, name, downloadUrl, store } = offer
  const t = useT()
  const pick = usePick()
  const percent = usePercent()
  const { progress, set, minimise, clear } = useDownloadStore()
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<'open' | 'permission' | null>(null)

  const hasOwnDownload = downloadUrl !== null && hasUpdater()
  const state = (hasOwnDownload && progress?.state) || 'idle'
  const isActive = state === 'downloading' || state === 'paused'

  const showOpenError = () => {
    haptic('error')
    setError('open')
  }

  const startUpdate = async () => {
    setBusy(true)
    setError(null)
    minimise(false)
    const before = progress
    const hasStarted = hasOwnDownload
      ? await startUpdateDownload(downloadUrl, name)
      : store
        ? (await openExternal(store.app)) || (await openExternal(store.web))
        : await openExternal(downloadUrl!)
    setBusy(false)
    if (!hasStarted) showOpenError()
    else if (!hasOwnDownload) onOpened()
    // The shell's first progress event may take a moment, in which the button would start a second download.
    else if (useDownloadStore.getState().progress === before) set({ state: 'downloading' })
  }

  const installDownload = async () => {
    setBusy(true)
    const result = await installUpdate()
    setBusy(false)
    if (result === 'ok') haptic('success')
    else if (result === 'no-permission') {
      haptic('warning')
      setError('permission')
    } else {
      clear()
      showOpenError()
    }
  }

  const cancelDownload = () => {
    cancelUpdateDownload()
    clear()
  }

  // Shows "install" again for the return from the settings, because a forced sheet never reopens.
  const openPermissionSettings = () => {
    openInstallSettings()
    setError(null)
  }

  const later = { label: t('update.later'), run: onLater }
  const stop = { label: t('update.dl.cancel'), run: cancelDownload }

  const getChoices = () => {
    if (error === 'permission')
      return { aside: !forced && later, main: { label: t('update.dl.permission.cta'), run: openPermissionSettings } }
    if (isActive) return { aside: stop, main: !forced && { label: t('update.dl.background'), run: onLater } }
    if (state === 'ready') return { aside: !forced && stop, main: { label: t('update.dl.install'), run: installDownload } }
    return { aside: !forced && later, main: { label: t('update.cta'), run: startUpdate } }
  }

  const getProblem = () => {
    if (state === 'bad-signature') return t('update.dl.badSignature')
    if (state === 'failed') return t('update.dl.failed')
    return error === 'open' && !isActive && state !== 'ready' ? t('update.openFailed') : null
  }

  const renderProgress = () => {
    if (error === 'permission') return t('update.dl.permission.lead')
    if (isActive) {
      const pct = progress?.pct ?? -1
      return (
        <>
          {t(state === 'paused' ? 'update.dl.paused' : 'update.dl.downloading')}
          {/* Screen readers don't announce every step. */}
          {pct >= 0 && <span aria-live="off"> · {percent(pct)}</span>}
        </>
      )
    }
    if (store) return t('update.via.store', { store: pick(store.name) })
    return hasOwnDownload ? t('update.dl.handoff') : t('update.via.direct')
  }

  const { aside, main } = getChoices()
  const wrong = error !== 'permission' && getProblem()
  return (
    <>
      <div className="flex gap-3">
        {main && (
          <Button size="lg" variant="primary" className="flex-2" loading={busy} onClick={main.run}>
            {main.label}
          </Button>
        )}
        {aside && (
          <Button size="lg" className="flex-1" onClick={aside.run}>
            {aside.label}
          </Button>
        )}
      </div>
      <p role="status" className={cn('small mt-3 min-h-10 text-balance text-center', wrong ? 'text-danger' : 'text-ink-muted')}>
        {wrong || renderProgress()}
      </p>
    </>
  )
}
