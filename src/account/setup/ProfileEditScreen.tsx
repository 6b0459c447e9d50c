import { AtSign, Cake, Camera, Heart, MapPin, ShieldCheck, UserRound } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { startProfileSync, useProfileSyncStatus } from '#/account/profileSync'
import { profileValues } from '#/account/profileValues'
import { useSanctionGuard } from '#/core/access/sanctionSheet'
import { useLocale, useNum, usePick, useT } from '#/core/i18n/hooks'
import { useSessionStore } from '#/core/session/sessionStore'
import { formatYmd } from '#/core/text/dates'
import { ageFrom } from '#/core/text/jalali'
import { interestById } from '#/people/interests'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Screen } from '#/ui/kit/screens/Screen'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { chosenCity } from '../chosenCity'
import { ProfilePhotoSheet } from '../photos/ProfilePhotoSheet'
import { useProfileStore } from '../profileStore'
import { UsernameSheet } from '../UsernameSheet'
import { BasicsStep } from './BasicsStep'
import { InterestsStep } from './InterestsStep'
import { PlaceStep } from './PlaceStep'
import { ProfileFieldSheet } from './ProfileFieldSheet'
import { BioEditField, NameEditField } from './ProfileTextFields'
import { PLACE_MODE_LABELS, PROFILE_SYNC_LABELS, VERIFY_STATE_LABELS } from './profileLabels'
import { GENDER_LABELS, MAX_INTERESTS } from './setupSteps'

type Part = 'photo' | 'birth' | 'gender' | 'interests' | 'place'

/** The whole profile. Each part is edited in place. */
export function ProfileEditScreen() {
  const t = useT()
  const navigate = useNavigate()
  const [open, setOpen] = useState<Part | null>(null)
  const close = () => setOpen(null)
  useSanctionGuard('profile_edit', () => leaveTo(navigate, '/me'))
  useEffect(startProfileSync, [])

  return (
    <Screen title={t('me.editProfile')}>
      <Picture onOpen={() => setOpen('photo')} />
      <section className="flex flex-col gap-4">
        <h2 className="small px-1 font-bold text-ink-muted">{t('profile.about')}</h2>
        <NameEditField />
        <BioEditField />
      </section>
      <AboutRows onOpen={setOpen} />
      <AccountRows />
      <SyncLine isChoosing={open === 'birth'} />

      <ProfilePhotoSheet open={open === 'photo'} onClose={close} />
      <ProfileFieldSheet open={open === 'birth'} onClose={close} title={t('setup.review.row.birth')}>
        <BasicsStep only="birth" />
      </ProfileFieldSheet>
      <ProfileFieldSheet open={open === 'gender'} onClose={close} title={t('setup.gender.label')}>
        <BasicsStep only="gender" />
      </ProfileFieldSheet>
      <ProfileFieldSheet open={open === 'interests'} onClose={close} title={t('setup.interests.title')} headed>
        <InterestsStep />
      </ProfileFieldSheet>
      <ProfileFieldSheet open={open === 'place'} onClose={close} title={t('setup.place.title')} headed>
        <PlaceStep />
      </ProfileFieldSheet>
    </Screen>
  )
}

function Picture({ onOpen }: { onOpen: () => void }) {
  const t = useT()
  const me = useMePerson()
  return (
    <PlainButton
      className="mx-auto flex flex-col items-center gap-2.5 transition duration-200 ease-kv active:scale-[0.97]"
      feel="select"
      onClick={onOpen}
    >
      <span className="relative">
        <PersonAvatar person={me} size="xl" eager />
        <span className="absolute end-0 bottom-0 grid size-9 place-items-center rounded-full bg-brand bg-sheen text-on-brand ring-3 ring-ground">
          <Camera size={17} aria-hidden="true" />
        </span>
      </span>
      <span className="small font-bold text-brand">{t('profile.changePhoto')}</span>
    </PlainButton>
  )
}

function AboutRows({ onOpen }: { onOpen: (part: Part) => void }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const locale = useLocale()
  const profile = useProfileStore()
  const { birth, gender, interests, place } = profile
  const birthRefused = profileValues.useRefused().includes('birth_date')
  const city = chosenCity(profile)
  const empty = t('profile.empty')
  const age = birth && t('profile.ageLine', { date: formatYmd(birth, locale), n: num(ageFrom(birth)) })
  const first = interests.slice(0, 4).map((id) => {
    const interest = interestById(id)
    return interest ? pick(interest.label) : id
  })
  return (
    <ListGroup>
      <ListRow
        icon={<Cake size={19} />}
        title={t('setup.review.row.birth')}
        danger={birthRefused}
        wrap={birthRefused}
        hint={birthRefused ? t('profile.rejected.birth') : age}
        value={birth || birthRefused ? undefined : empty}
        onClick={() => onOpen('birth')}
      />
      <ListRow
        icon={<UserRound size={19} />}
        tone="diamond"
        title={t('setup.gender.label')}
        value={gender ? t(GENDER_LABELS[gender]) : empty}
        onClick={() => onOpen('gender')}
      />
      <ListRow
        icon={<Heart size={19} />}
        tone="love"
        title={t('profile.row.interests')}
        hint={first.join(' · ')}
        value={interests.length ? t('profile.interestCount', { n: num(interests.length), max: num(MAX_INTERESTS) }) : empty}
        onClick={() => onOpen('interests')}
      />
      <ListRow
        icon={<MapPin size={19} />}
        title={t('profile.row.place')}
        hint={city ? pick(city.name) : t(PLACE_MODE_LABELS[place.mode])}
        onClick={() => onOpen('place')}
      />
    </ListGroup>
  )
}

function AccountRows() {
  const t = useT()
  const navigate = useNavigate()
  const username = useSessionStore((session) => session.username)
  const [naming, setNaming] = useState(false)
  const state = useProfileStore((profile) => profile.verify.state)
  return (
    <ListGroup title={t('profile.account')}>
      <ListRow
        icon={<AtSign size={19} />}
        title={t('username.title')}
        value={username ? <bdi dir="ltr">@{username}</bdi> : t('profile.empty')}
        onClick={() => setNaming(true)}
      />
      <UsernameSheet open={naming} onClose={() => setNaming(false)} />
      <ListRow
        icon={state === 'verified' ? <VerifiedBadge size={22} /> : <ShieldCheck size={19} />}
        tone="love"
        title={t('profile.row.verify')}
        hint={t(VERIFY_STATE_LABELS[state])}
        onClick={() => navigate('/setup?step=verify')}
      />
    </ListGroup>
  )
}

function SyncLine({ isChoosing }: { isChoosing: boolean }) {
  const t = useT()
  const status = useProfileSyncStatus(isChoosing)
  const isBad = status === 'rejected' || status === 'offline'
  return (
    <p role="status" className={cn('small px-1 text-center text-pretty', isBad ? 'text-danger' : 'text-ink-faint')}>
      {t(PROFILE_SYNC_LABELS[status])}
    </p>
  )
}
