import { firstProfilePhoto, useProfileStore } from '#/account/profileStore'
import { FlipPhoto } from '#/profile/me/photos/FlipPhoto'
import { PhotoManager } from '#/profile/me/photos/PhotoManager'
import { useT } from '#/ui/i18n/hooks'
import { T } from '#/ui/kit/motion'
import { motion } from '#/ui/kit/moving/motion'
import { StepHeader } from './StepHeader'
import { VisibilityNote } from './VisibilityNote'

export function PhotoStep() {
  const t = useT()
  const photo = useProfileStore(firstProfilePhoto)
  return (
    <>
      <StepHeader title={t('setup.photo.title')} sub={t('setup.photo.sub')} />
      <div className="flex flex-col gap-5">
        <motion.div
          key={photo}
          initial={{ opacity: 0, scale: 0.96 }}
          animate={{ opacity: 1, scale: 1 }}
          transition={T.materialize}
          // On a short phone the way to choose one stays in sight.
          className="mx-auto w-[min(62%,14rem,24dvh)]"
        >
          <FlipPhoto className="aspect-[4/5] w-full rounded-sheet shadow-elev-2" />
        </motion.div>
        <PhotoManager />
        <VisibilityNote kind="public">{t('setup.photo.visibility')}</VisibilityNote>
      </div>
    </>
  )
}
