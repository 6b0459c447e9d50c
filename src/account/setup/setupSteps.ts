import { MoveHorizontal, ScanFace, Smile } from 'lucide-react'
export const SETUP_STEPS = ['name', 'basics', 'photo', 'interests', 'place', 'verify'] as const
export type SetupStep = (typeof SETUP_STEPS)[number]

/** Null for an unknown step. */
export const setupStepOf = (name: string | null | undefined): SetupStep | null => SETUP_STEPS.find((step) => step === name) ?? null

/** Limits in the first steps. The edit screen allows more. */
export const SETUP_NAME_MAX = 24
export const SETUP_BIO_MAX = 120

export const MIN_INTERESTS = 3
export { MAX_INTERESTS } from '../profileStore'

/** Initial age of the birth pickers, in years. */
export const DEFAULT_AGE = 25

export const GENDER_LABELS = {
  woman: 'setup.gender.woman',
  man: 'setup.gender.man',
  other: 'setup.gender.other',
} as const
/** Each with the avatar that represents it; "rather not say" has none. */
export const GENDER_OPTIONS = [
  { id: 'woman', face: 'av-53', label: GENDER_LABELS.woman },
  { id: 'man', face: 'av-54', label: GENDER_LABELS.man },
  { id: 'other', face: null, label: GENDER_LABELS.other },
] as const

/** One selfie each, in this order. */
export const VERIFY_POSES = [
  { icon: ScanFace, label: 'setup.verify.pose1' },
  { icon: Smile, label: 'setup.verify.pose2' },
  { icon: MoveHorizontal, label: 'setup.verify.pose3' },
] as const

/** The longer side of an uploaded selfie, in px. */
export const SELFIE_MAX_PX = 720
