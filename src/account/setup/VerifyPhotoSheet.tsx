import { useEffect, useEffectEvent, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { PhotoManager } from '../photos/PhotoManager'
import { firstProfilePhoto, useProfileStore } from '../profileStore'

/** Chooses the photo that the selfies are compared with. Closes after the first photo of a user who had none. */
export function VerifyPhotoSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const hasPhoto = useProfileStore((profile) => firstProfilePhoto(profile) !== null)
  const [began, setBegan] = useState({ open, hasPhoto })
  if (began.open !== open) setBegan({ open, hasPhoto })
  const close = useEffectEvent(onClose)
  const done = open && hasPhoto && !began.hasPhoto
  useEffect(() => {
    if (done) close()
  }, [done])

  return (
    <Sheet
      open={open}
      onClose={onClose}
      title={t('setup.photo.title')}
      footer={
        <Button variant="primary" block onClick={onClose}>
          {t('setup.cta.done')}
        </Button>
      }
    >
      <p className="body mb-4 text-ink-muted">{t('setup.verify.pick.sub')}</p>
      <PhotoManager avatars={false} />
    </Sheet>
  )
}
