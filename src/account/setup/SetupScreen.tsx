import { useEffect } from 'react'
import { Navigate, useSearchParams } from 'react-router'
import { blockedTexts } from '#/account/blockedTexts'
import { startProfileSync } from '#/account/profileSync'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { Screen } from '#/ui/kit/screens/Screen'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useProfileStore } from '../profileStore'
import { SetupStepBody } from './SetupStepBody'
import { setupStepOf } from './setupSteps'

/** A single step of the profile setup. Changes are saved at once. */
export function SetupScreen() {
  const t = useT()
  const navigate = useNavigate()
  const [query] = useSearchParams()
  const step = setupStepOf(query.get('step'))
  const isTaken = useProfileStore(({ verify }) => verify.state === 'pending' || verify.state === 'verified')
  const isBlocked = useProfileStore((profile) => step === 'name' && blockedTexts(profile).length > 0)
  useEffect(startProfileSync, [])
  if (!step) return <Navigate replace to="/complete" />
  return (
    <Screen
      className="gap-0"
      footer={
        <Button
          // Until the selfies are taken, their button is the primary one.
          variant={step === 'verify' && !isTaken ? 'ghost' : 'primary'}
          size="lg"
          block
          disabled={isBlocked}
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
