import { useT } from '#/core/i18n/hooks'
import { PhotoManager } from '../photos/PhotoManager'
import { StepHeader } from './StepHeader'
import { VisibilityNote } from './VisibilityNote'

export function PhotoStep() {
  const t = useT()
  return (
    <>
      <StepHeader title={t('setup.photo.title')} sub={t('setup.photo.sub')} />
      <div className="flex flex-col gap-5">
        <PhotoManager large />
        <VisibilityNote kind="public">{t('setup.photo.visibility')}</VisibilityNote>
      </div>
    </>
  )
}
