import { Camera } from 'lucide-react'
import { useState } from 'react'
import { fetchVerification } from '#/account/verification'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { Button } from '#/ui/kit/buttons/Button'
import { PageLayer } from '#/ui/kit/sheets/PageLayer'
import { useLegalSheet } from '../legal/legalSheetStore'
import { firstProfilePhoto, useProfileStore } from '../profileStore'
import { SelfieCamera } from './SelfieCamera'
import { StepHeader } from './StepHeader'
import { VERIFY_POSES } from './setupSteps'
import { VerifyPhotoPair } from './VerifyPhotoPair'
import { VerifyPhotoSheet } from './VerifyPhotoSheet'
import { VerifyStatusCard } from './VerifyStatusCard'
import { VisibilityNote } from './VisibilityNote'

export function VerifyStep() {
  const t = useT()
  const { state, reason } = useProfileStore((profile) => profile.verify)
  const photo = useProfileStore(firstProfilePhoto)
  const [open, setOpen] = useState<'camera' | 'photo' | null>(null)
  const close = () => setOpen(null)
  const show = (what: typeof open) => () => {
    haptic('light')
    setOpen(what)
  }
  useLoad(state === 'pending' && (async () => !!(await fetchVerification())), [])

  const sub = { verified: 'setup.verify.sub.done', pending: 'setup.verify.sub.waiting' } as const
  const waits = state === 'pending' || state === 'verified'
  return (
    <>
      <StepHeader title={t('setup.verify.title')} sub={t(waits ? sub[state] : 'setup.verify.sub')} />
      <div className="flex flex-col gap-4">
        {waits ? (
          <VerifyStatusCard state={state} photo={photo} />
        ) : (
          <>
            {state !== 'none' && (
              <p role="status" className="small rounded-field bg-warning-soft px-3.5 py-3 text-pretty text-warning">
                {reason ?? t(`setup.verify.${state}`)}
              </p>
            )}
            <VerifyPhotoPair photo={photo} onPick={() => setOpen('photo')} />
            {photo ? (
              <>
                <ol className="grid grid-cols-3 gap-2">
                  {VERIFY_POSES.map(({ icon: Icon, label }) => (
                    <li key={label} className="small flex flex-col items-center gap-1.5 rounded-card bg-fill px-2 py-3 text-center">
                      <Icon aria-hidden="true" size={24} className="text-brand" />
                      <span className="text-balance">{t(label)}</span>
                    </li>
                  ))}
                </ol>
                <div className="flex flex-col gap-2.5">
                  <Button variant="primary" size="lg" block icon={<Camera size={19} />} onClick={show('camera')}>
                    {t('setup.verify.start')}
                  </Button>
                  <Button block onClick={show('photo')}>
                    {t('setup.verify.changePhoto')}
                  </Button>
                </div>
              </>
            ) : (
              <>
                <p className="body text-pretty text-center text-ink-muted">{t('setup.verify.needsPhoto')}</p>
                <Button variant="primary" size="lg" block onClick={show('photo')}>
                  {t('setup.verify.addPhoto')}
                </Button>
              </>
            )}
          </>
        )}
        <VisibilityNote kind="private">{t('setup.verify.visibility')}</VisibilityNote>
        <Button variant="ghost" size="sm" className="self-center" onClick={() => useLegalSheet.getState().show('verification')}>
          {t('setup.verify.policy')}
        </Button>
      </div>
      <VerifyPhotoSheet open={open === 'photo'} onClose={close} />
      {open === 'camera' && (
        <PageLayer>
          <SelfieCamera onClose={close} />
        </PageLayer>
      )}
    </>
  )
}
