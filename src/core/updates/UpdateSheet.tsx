import { useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { inTurn, useSheetLock } from '#/core/floor/turns'
import { useBootstrapStore } from '#/core/net/bootstrapStore'
import { useSessionStore } from '#/core/net/sessionStore'
import { useT } from '#/ui/i18n/hooks'
import { Sheet } from '#/ui/kit/Sheet'
import { useDownloadStore } from './downloadStore'
import { isSnoozed, nagHours } from './snooze'
import { UpdateBody } from './UpdateBody'
import { UpdateFooter } from './UpdateFooter'
import { useUpdateOffer } from './updateOffer'
import { markUpdateSheetShown, updateSheetShown, useUpdateStore } from './updateStore'

/** Offers a newer native app. It comes up by itself once a run, and stays for good when the running one is no longer supported. */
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
    return inTurn('update', () => {
      markUpdateSheetShown()
      setAsking(true)
    })
  }, [mayAsk])

  // A download that is not behind the screens brings the sheet up. It then stays until the person closes it, also when the
  // download or the installation fails.
  if (offer && !isAsking && isDownloading && !minimised) setAsking(true)
  if (!offer && isAsking) setAsking(false)

  const forced = offer?.forced === true
  const open = !!offer && (forced || isAsking)
  useSheetLock(open)
  useEffect(() => {
    if (open) haptic(forced ? 'warning' : 'light')
  }, [open, forced])

  const later = () => {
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
      onClose={later}
      tall
      locked={forced}
      // A locked sheet lets touches through to the page; this one stands for the whole app.
      backdropClassName={forced ? 'pointer-events-auto' : undefined}
      title={forced ? t('update.title.forced') : t('update.title.soft')}
      header={false}
      footer={offer && <UpdateFooter offer={offer} onLater={later} onWent={later} />}
    >
      {offer && <UpdateBody offer={offer} />}
    </Sheet>
  )
}
