import { useEffect } from 'react'
import { Navigate, useNavigate, useSearchParams } from 'react-router'
import { startProfileSync } from '#/account/profileSync'
import { haptic } from '#/core/device/haptics'
import { useProfileStore } from '#/people/profileStore'
import { useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { leaveTo } from '#/ui/kit/navigation'
import { Screen } from '#/ui/kit/Screen'
import { SetupStepBody } from './SetupStepBody'
import { setupStepOf } from './setupSteps'

/** One step of the profile by itself. What is changed there is kept at once. */
export function SetupScreen() {
  const t = useT()
  const navigate = useNavigate()
  const [query] = useSearchParams()
  const step = setupStepOf(query.get('step'))
  const isTaken = useProfileStore(({ verify }) => verify.state === 'pending' || verify.state === 'verified')
  useEffect(startProfileSync, [])
  if (!step) return <Navigate replace to="/complete" />
  return (
    <Screen
      className="gap-0"
      footer={
        <Button
          // As long as they aren't taken, the selfies have the louder button.
          variant={step === 'verify' && !isTaken ? 'ghost' : 'primary'}
          size="lg"
          block
          onClick={() => {
            haptic('light')
            leaveTo(navigate, '/complete')
          }}
        >
          {t('setup.cta.done')}
        </Button>
      }
    >
      <div key={step}>
        <SetupStepBody step={step} />
      </div>
    </Screen>
  )
}
