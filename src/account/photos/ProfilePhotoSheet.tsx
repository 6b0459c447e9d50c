/*
 * Puts the photo editor in a tall sheet whose `open` state belongs to the parent.
 */
import { useSanctionGuard } from '#/core/access/sanctionSheet'
import { useT } from '#/core/i18n/hooks'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { PhotoManager } from './PhotoManager'

export function ProfilePhotoSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const navigate = useNavigate()
  // Hooks must run on every render, so a closed sheet passes null instead of skipping the call.
  useSanctionGuard(open ? 'profile_edit' : null, onClose)
  return (
    <Sheet open={open} onClose={onClose} title={t('me.photo.title')} tall>
      <div className="pb-2">
        <PhotoManager
          onMore={() => {
            onClose()
            navigate('/style')
          }}
        />
      </div>
    </Sheet>
  )
}
