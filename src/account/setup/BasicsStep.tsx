import { useEffect } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { ageFrom } from '#/core/text/jalali'
import { whileForeground } from '#/lib/whileForeground'
import { Wheel } from '#/ui/kit/fields/Wheel'
import { useProfileStore } from '../profileStore'
import { takeBirthWheels } from '../profileValues'
import { FieldError } from './FieldError'
import { GenderChip } from './GenderChip'
import { StepHeader } from './StepHeader'
import { GENDER_OPTIONS } from './setupSteps'
import { useBirthRefused } from './useBirthRefused'
import { useBirthWheels } from './useBirthWheels'
import { VisibilityNote } from './VisibilityNote'

/** Date of birth and gender, or only one of them. */
export function BasicsStep({ only }: { only?: 'birth' | 'gender' }) {
  const t = useT()
  if (only === 'birth') return <BirthPart />
  if (only === 'gender') return <GenderPart />
  return (
    <>
      <StepHeader title={t('setup.basics.title')} sub={t('setup.basics.sub')} />
      <BirthPart />
      {/* The faces explain themselves, and a small phone has no room for the heading. */}
      <h2 className="h3 mt-4 [@media(max-height:700px)]:sr-only">{t('setup.gender.label')}</h2>
      <div className="mt-2 [@media(max-height:700px)]:mt-3.5">
        <GenderPart />
      </div>
    </>
  )
}

function BirthPart() {
  const t = useT()
  const num = useNum()
  const refused = useBirthRefused()
  const { birth, shown, days, months, years, changeBirth } = useBirthWheels()
  useEffect(
    () =>
      whileForeground(() => {
        const place = takeBirthWheels()
        return () => void place.then((release) => release())
      }),
    [],
  )
  return (
    <div>
      {/* Day, month, year: in this order in both writing directions. */}
      <div dir="ltr" className="grid grid-cols-[1fr_1.6fr_1fr] gap-2">
        <Wheel label={t('setup.basics.day')} items={days} value={shown.d} visible={3} onChange={(d) => changeBirth({ d })} />
        <Wheel label={t('setup.basics.month')} items={months} value={shown.m} visible={3} onChange={(m) => changeBirth({ m })} />
        <Wheel label={t('setup.basics.year')} items={years} value={shown.y} visible={3} onChange={(y) => changeBirth({ y })} />
      </div>
      <p className={birth ? 'h2 my-2 text-center' : 'body my-2 text-center text-ink-faint'}>
        {birth ? t('setup.basics.age', { n: num(ageFrom(birth)) }) : t('setup.basics.pick')}
      </p>
      {refused ? (
        <FieldError>{t('profile.rejected.birth')}</FieldError>
      ) : (
        <VisibilityNote kind="private">{t('setup.basics.visibility')}</VisibilityNote>
      )}
    </div>
  )
}

function GenderPart() {
  const t = useT()
  const gender = useProfileStore((profile) => profile.gender)
  const setGender = useProfileStore((profile) => profile.setGender)
  return (
    <div className="grid grid-cols-3 gap-2.5">
      {GENDER_OPTIONS.map(({ id, face, label }) => (
        <GenderChip key={id} face={face} label={t(label)} on={gender === id} onClick={() => setGender(id)} />
      ))}
    </div>
  )
}
