import { Crown, X } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { isolate } from '#/core/text/isolate'
import { Avatar } from '#/ui/identity/Avatar'
import { avatarArt } from '#/ui/identity/avatars'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { Button } from '#/ui/kit/buttons/Button'
import { Chip } from '#/ui/kit/buttons/Chip'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { Switch } from '#/ui/kit/buttons/Switch'
import { Card } from '#/ui/kit/Card'
import { RangeSlider } from '#/ui/kit/fields/RangeSlider'
import { Slider } from '#/ui/kit/fields/Slider'
import { linearScale, logScale } from '#/ui/kit/fields/sliderScale'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { Badge } from '#/ui/kit/text/Badge'
import {
  AGES,
  DEFAULT_DECK_FILTERS,
  type DeckFilters,
  effectiveFilters,
  FILTER_INTERESTS,
  isAnyAge,
  isAnyDistance,
  isDefaultFilters,
  KM,
} from './deckFiltersStore'
import './filters.css'

const KM_SCALE = logScale(KM.from, KM.to, 160)
const AGE_SCALE = linearScale(AGES.from, AGES.to)
const KM_MARKS = [1, 3, 10]
const AGE_MARKS = [18, 30, 45, 60]

const MAN = 'av-26'
const WOMAN = 'av-53'
const GENDERS: readonly { id: DeckFilters['gender']; label: TextKey; tone: string; faces: readonly string[] }[] = [
  { id: 'm', label: 'filter.gender.men', tone: 'var(--kv-super)', faces: [MAN] },
  { id: 'all', label: 'filter.gender.all', tone: 'var(--kv-brand)', faces: [MAN, WOMAN] },
  { id: 'w', label: 'filter.gender.women', tone: 'var(--kv-love)', faces: [WOMAN] },
]
const PRESENCES: readonly { id: DeckFilters['presence']; label: TextKey; dot?: string }[] = [
  { id: 'all', label: 'filter.presence.all' },
  { id: 'now', label: 'filter.presence.now', dot: 'bg-live' },
  { id: 'recent', label: 'filter.presence.recent', dot: 'bg-warning' },
  { id: 'today', label: 'filter.presence.today', dot: 'bg-ink-faint' },
]

interface FiltersSheetProps {
  open: boolean
  /** The stored filters. */
  value: DeckFilters
  /** Number of people in the deal. */
  count: number
  /** `count` is the total. Otherwise the server may have more. */
  countIsAll: boolean
  gold: boolean
  showDistance: boolean
  onChange: (filters: DeckFilters) => void
  onClose: () => void
}

/** The filters for people. Every change applies at once. */
export function FiltersSheet({ open, value: stored, count, countIsAll, gold, showDistance, onChange, onClose }: FiltersSheetProps) {
  const t = useT()
  const num = useNum()
  const value = effectiveFilters(stored, { gold, nearby: showDistance })
  // Keeps the stored choices that don't apply now. They return with the next gold membership.
  const updateFilters = (part: Partial<DeckFilters>) => onChange({ ...stored, ...part })
  const kmLabel = (km: number) => (isAnyDistance(km) ? t('filter.distance.any') : t('filter.distance.km', { n: num(Math.round(km)) }))
  const ageLabel = (age: number) => (isAnyAge(age) ? isolate(`${num(AGES.to)}+`) : num(Math.round(age)))
  const toggleInterest = (id: string) =>
    updateFilters({ interests: value.interests.includes(id) ? value.interests.filter((other) => other !== id) : [...value.interests, id] })

  const apply = !countIsAll ? t('filter.apply.show') : count ? t('filter.apply', { count: num(count) }) : t('filter.apply.none')
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title={t('filter.title')}
      tone="grouped"
      tall
      header={
        <div className="grid grid-cols-[44px_1fr_44px] items-center px-4 pb-2.5">
          <h2 className="h2 col-start-2 text-center">{t('filter.title')}</h2>
          <RoundButton size="sm" label={t('common.close')} onClick={onClose}>
            <X size={20} />
          </RoundButton>
        </div>
      }
      footer={
        <div className="flex gap-2.5">
          <Button
            size="lg"
            variant="primary"
            className="min-w-0 flex-1"
            disabled={countIsAll && !count}
            onClick={() => {
              haptic('success')
              onClose()
            }}
          >
            {apply}
          </Button>
          <Button
            size="lg"
            disabled={isDefaultFilters(value)}
            onClick={() => {
              haptic('warning')
              onChange(DEFAULT_DECK_FILTERS)
            }}
          >
            {t('filter.reset')}
          </Button>
        </div>
      }
    >
      <div className="-mx-1 flex flex-col gap-2 pb-2">
        {showDistance && (
          <FilterCard title={t('filter.distance')} hint={t('filter.distance.hint')}>
            <Slider
              value={value.maxKm}
              onChange={(maxKm) => updateFilters({ maxKm })}
              label={t('filter.distance.hint')}
              scale={KM_SCALE}
              format={kmLabel}
              marks={[
                ...KM_MARKS.map((km) => ({ value: km, label: t('filter.distance.km', { n: num(km) }) })),
                { value: KM.to, label: t('filter.distance.over', { n: num(KM.to) }) },
              ]}
            />
          </FilterCard>
        )}
        <FilterCard title={t('filter.age')} hint={t('filter.age.hint')}>
          <RangeSlider
            from={value.ageFrom}
            to={value.ageTo}
            onChange={(ageFrom, ageTo) => updateFilters({ ageFrom, ageTo })}
            labels={[t('filter.age.from'), t('filter.age.to')]}
            scale={AGE_SCALE}
            format={ageLabel}
            marks={AGE_MARKS.map((age) => ({ value: age, label: ageLabel(age) }))}
          />
        </FilterCard>
        <FilterCard title={t('filter.gender')} goldOnly={!gold}>
          <div className="flex gap-2">
            {GENDERS.map(({ id, label, tone, faces }) => (
              <PlainButton
                key={id}
                aria-pressed={value.gender === id}
                className="gender-choice"
                style={{ '--pick': tone } as CSSProperties}
                feel="select"
                onClick={() => {
                  if (gold) updateFilters({ gender: id })
                }}
              >
                <span className="isolate flex">
                  {faces.map((face, k) => (
                    <Avatar key={face} src={avatarArt(face, 'tile')} size={38} eager className={k ? '-ms-3' : ''} />
                  ))}
                </span>
                {t(label)}
              </PlainButton>
            ))}
          </div>
        </FilterCard>
        <FilterCard title={t('filter.presence')} goldOnly={!gold}>
          <Scroller className="-mx-4 flex gap-2 px-4">
            {PRESENCES.map(({ id, label, dot }) => (
              <Chip
                key={id}
                active={value.presence === id}
                icon={dot && <span className={`size-2 rounded-full ${dot}`} />}
                onClick={() => gold && updateFilters({ presence: id })}
              >
                {t(label)}
              </Chip>
            ))}
          </Scroller>
        </FilterCard>
        <FilterCard title={t('filter.interests')}>
          <div className="grid grid-cols-[repeat(auto-fit,minmax(5.5rem,1fr))] gap-2">
            {FILTER_INTERESTS.map(({ id, label }) => (
              <Chip key={id} active={value.interests.includes(id)} className="justify-center px-0" onClick={() => toggleInterest(id)}>
                {t(label)}
              </Chip>
            ))}
          </div>
        </FilterCard>
        <Card className="flex items-center gap-3 px-4 py-2.5">
          <VerifiedBadge kind="photo" size={26} />
          <span className="min-w-0 flex-1">
            <b className="h3 block">{t('filter.verifiedOnly')}</b>
            <span className="tiny block text-ink-muted">{t('filter.verifiedOnly.hint')}</span>
          </span>
          <Switch
            checked={value.verifiedOnly}
            onChange={(verifiedOnly) => updateFilters({ verifiedOnly })}
            label={t('filter.verifiedOnly')}
            tone="var(--kv-live)"
          />
        </Card>
      </div>
    </Sheet>
  )
}

interface FilterCardProps {
  title: string
  hint?: string
  /** Without gold membership, the filter has no effect. */
  goldOnly?: boolean
  children: ReactNode
}

function FilterCard({ title, hint, goldOnly, children }: FilterCardProps) {
  const t = useT()
  return (
    <Card className="px-4 pt-3 pb-3.5">
      <h3 className="h3 mb-2.5 flex items-center gap-2">
        {title}
        {goldOnly && (
          <Badge tone="gold">
            <Crown size={12} aria-hidden="true" />
            {t('around.gold')}
          </Badge>
        )}
        {hint && <span className="tiny ms-auto font-normal text-ink-muted">{hint}</span>}
      </h3>
      {children}
    </Card>
  )
}
