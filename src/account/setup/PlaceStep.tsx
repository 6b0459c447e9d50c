import { EyeOff, MapPin } from 'lucide-react'
import { useState } from 'react'
import { usePick, useT } from '#/core/i18n/hooks'
import { useIsDelayed } from '#/core/net/writing/useIsDelayed'
import { cityById } from '#/core/text/cities'
import { useProfileStore } from '../profileStore'
import { placeValue } from '../profileValues'
import { PlaceOption } from './PlaceOption'
import { PlacePicker } from './PlacePicker'
import { StepHeader } from './StepHeader'
import { VisibilityNote } from './VisibilityNote'

export function PlaceStep() {
  const t = useT()
  const pick = usePick()
  const { mode, cityId } = useProfileStore((profile) => profile.place)
  const setPlace = useProfileStore((profile) => profile.setPlace)
  const [picking, setPicking] = useState(false)
  const waits = useIsDelayed(placeValue.useIsPending())
  const city = mode === 'manual' && cityById(cityId)

  return (
    <>
      <StepHeader title={t('setup.place.title')} sub={t('setup.place.sub')} />
      <div className="flex flex-col gap-2.5">
        <PlaceOption
          icon={<MapPin size={20} />}
          title={t('setup.place.manual')}
          sub={city ? t('setup.place.manual.chosen', { city: pick(city.name) }) : t('setup.place.manual.sub')}
          on={mode === 'manual'}
          onClick={() => setPicking(true)}
        />
        <PlaceOption
          icon={<EyeOff size={20} />}
          title={t('setup.place.off')}
          sub={t('setup.place.off.sub')}
          on={mode === 'off'}
          onClick={() => setPlace({ mode: 'off', cityId })}
        />
      </div>
      <div className="mt-4 flex flex-col gap-2">
        {mode === 'manual' && <VisibilityNote kind="public">{t('setup.place.manual.label')}</VisibilityNote>}
        {mode === 'manual' && <VisibilityNote kind="private">{t('setup.place.manual.explain')}</VisibilityNote>}
        {mode === 'off' && <VisibilityNote kind="private">{t(waits ? 'privacy.waits' : 'setup.place.off.explain')}</VisibilityNote>}
      </div>
      <PlacePicker open={picking} onClose={() => setPicking(false)} />
    </>
  )
}
