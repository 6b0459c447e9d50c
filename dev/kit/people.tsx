import { FieldError } from '#/account/setup/FieldError'
import { StepHeader } from '#/account/setup/StepHeader'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { GIFT_TIER_IDS } from '#/core/rules/giftTiers'
import { BOOST_KIND_ICONS, BOOST_KIND_TONES, type BoostKind } from '#/discovery/boost/boostLive'
import { systemLineIcon, systemLineKey } from '#/messages/thread/systemLines'
import { FacesList } from '#/people/FacesList'
import { samplePeople } from '#/people/samplePeople'
import { RepeatViewsChip } from '#/profile/people/RepeatViewsChip'
import { GiftPriceChip } from '#/rewards/gifts/GiftPriceChip'
import { GOLD_PERKS } from '#/rewards/wallet/perkList'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Example, Row } from './Example'

const KINDS: BoostKind[] = ['view', 'like', 'request']
const PLACES = ['around', 'radar', 'quiz', 'ludo', 'explore'] as const
const LINES = [
  ...PLACES.map((where) => ({ event: 'met', where }) as const),
  ...(['connected', 'blocked', 'unblocked'] as const).map((event) => ({ event })),
]

export default function People() {
  const t = useT()
  const pick = usePick()
  const num = useNum()
  const faces = samplePeople()
    .slice(0, 2)
    .map(({ photos, name }) => ({ src: photos[0], name }))
  return (
    <>
      <Example title="samplePeople" note="who is here before anybody signs in">
        <ul className="grid gap-2 sm:grid-cols-2">
          {samplePeople().map((person) => (
            <li key={person.id} className="flex items-center gap-3">
              <PersonAvatar person={person} size="lg" presence />
              <span className="min-w-0">
                <PersonName person={person}>
                  <span className="text-ink-muted">{num(person.age)}</span>
                </PersonName>
                <span className="tiny block text-ink-muted">{person.bio}</span>
              </span>
            </li>
          ))}
        </ul>
      </Example>
      <Example title="RepeatViewsChip" note="once, again, often">
        <Row>
          {[1, 2, 7].map((n) => (
            <RepeatViewsChip key={n} n={n} label={t('viewers.times', { n: num(n) })} />
          ))}
        </Row>
      </Example>
      <Example title="FacesList">
        <FacesList faces={[...faces, { name: pick({ fa: 'بدون عکس', en: 'Without a photo' }) }]} />
      </Example>
      <Example title="GiftPriceChip">
        <Row>
          {GIFT_TIER_IDS.map((tier) => (
            <GiftPriceChip key={tier} tier={tier} />
          ))}
        </Row>
      </Example>
      <Example title="Signs" note="of a boost, of gold membership, of lines in a conversation">
        <Row>
          {KINDS.map((kind) => {
            const Icon = BOOST_KIND_ICONS[kind]
            return (
              <IconTile key={kind} tone={BOOST_KIND_TONES[kind]}>
                <Icon size={18} />
              </IconTile>
            )
          })}
          {GOLD_PERKS.map(({ label, icon: Icon }) => (
            <span key={label} className="tiny inline-flex items-center gap-1.5">
              <Icon size={18} className="text-gold" aria-hidden="true" />
              {t(label)}
            </span>
          ))}
        </Row>
        <Row>
          {LINES.map((line) => {
            const Icon = systemLineIcon(line)
            return (
              <span key={systemLineKey(line)} className="tiny inline-flex items-center gap-1.5 text-ink-muted">
                <Icon size={14} aria-hidden="true" />
                {t(systemLineKey(line))}
              </span>
            )
          })}
        </Row>
      </Example>
      <Example title="StepHeader, FieldError">
        <div>
          <StepHeader title={t('setup.gender.label')} sub={t('setup.place.off.explain')} />
          <FieldError>{t('profile.sync.rejected')}</FieldError>
        </div>
      </Example>
    </>
  )
}
