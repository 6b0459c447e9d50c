import { useEffect, useState } from 'react'
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { useSessionStore } from '#/core/session/sessionStore'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useOverlayActivity, useWhenFree, whenFree } from '#/ui/navigation/interruptions/whenFree'
import { useDownloadStore } from './downloadStore'
import { isSnoozed, nagHours } from './snooze'
import { UpdateBody } from './UpdateBody'
import { UpdateFooter } from './UpdateFooter'
import { useUpdateOffer } from './updateOffer'
import { markUpdateSheetShown, updateSheetShown, useUpdateStore } from './updateStore'

/** Offers a newer native app. Opens by itself once per run, and can't be closed if the running version is no longer supported. */
export function UpdateSheet() {
  const t = useT()
  const offer = useUpdateOffer()
  const entered = useSessionStore(({ userId, guestAt }) => !!userId || !!guestAt)
  const update = useUpdateStore()
  const { progress, minimised, minimise, clear } = useDownloadStore()
  const isDownloading = !!progress && progress.state !== 'idle'
  const hasFailed = progress?.state === 'failed' || progress?.state === 'bad-signature'
  const [isAsking, setAsking] = useState(false)

  const mayAsk = !!offer && !offer.forced && entered && !isSnoozed(update, offer.build)
  useEffect(() => {
    if (!mayAsk || updateSheetShown()) return
    return whenFree('update', () => {
      markUpdateSheetShown()
      setAsking(true)
    })
  }, [mayAsk])

  // A download that isn't in the background opens the sheet. It stays until the user closes it, even if the download or the installation
  // fails.
  if (offer && !isAsking && isDownloading && !minimised) setAsking(true)
  if (!offer && isAsking) setAsking(false)

  const forced = offer?.forced === true
  const mustUpdate = useWhenFree('mustUpdate', forced)
  const open = !!offer && (mustUpdate || isAsking)
  useOverlayActivity(open ? 'hold' : null)
  useEffect(() => {
    if (open) haptic(forced ? 'warning' : 'light')
  }, [open, forced])

  const postponeUpdate = () => {
    if (!offer || forced) return
    setAsking(false)
    if (isDownloading && !hasFailed) minimise(true)
    else {
      clear()
      update.snooze(nagHours(useBootstrapStore.getState().data?.levers?.['update.nag_hours']), offer.build)
    }
  }

  return (
    <Sheet
      open={open}
      onClose={postponeUpdate}
      tall
      locked={forced}
      // By default, a locked sheet lets touches through to the page. This one blocks the whole app.
      backdropClassName={forced ? 'pointer-events-auto' : undefined}
      title={forced ? t('update.title.forced') : t('update.title.soft')}
      header={false}
      footer={offer && <UpdateFooter offer={offer} onLater={postponeUpdate} onOpened={postponeUpdate} />}
    >
      {offer && <UpdateBody offer={offer} />}
    </Sheet>
  )
}
