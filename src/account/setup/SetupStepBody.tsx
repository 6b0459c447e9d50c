import type { ComponentType } from 'react'
import { BasicsStep } from './BasicsStep'
import { InterestsStep } from './InterestsStep'
import { NameStep } from './NameStep'
import { PhotoStep } from './PhotoStep'
import { PlaceStep } from './PlaceStep'
import type { SetupStep } from './setupSteps'
import { VerifyStep } from './VerifyStep'

const BODIES: Record<SetupStep, ComponentType> = {
  name: NameStep,
  basics: BasicsStep,
  photo: PhotoStep,
  interests: InterestsStep,
  place: PlaceStep,
  verify: VerifyStep,
}

export function SetupStepBody({ step }: { step: SetupStep }) {
  const Body = BODIES[step]
  return <Body />
}
