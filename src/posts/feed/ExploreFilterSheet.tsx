import { Play, RotateCcw, Search } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { CityPicker } from '#/account/setup/CityPicker'
import { haptic } from '#/core/device/haptics'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { allCities, type City } from '#/core/text/cities'
import { isolate } from '#/core/text/isolate'
import type { Person } from '#/people/person'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { Button } from '#/ui/kit/buttons/Button'
import { Chip } from '#/ui/kit/buttons/Chip'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { RangeSlider } from '#/ui/kit/fields/RangeSlider'
import { linearScale } from '#/ui/kit/fields/sliderScale'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { DEMO_TAGS } from '../exploreTopics'
import type { Post } from '../post'
import { activeFilterCount, EXPLORE_AGES, filtersAtDefault, useExploreSettings } from './exploreSettings'

const MAX_CITIES = 24
const AGES = linearScale(...EXPLORE_AGES)

interface ExploreFilterSheetProps {
  open: boolean
  onClose: () => unknown
  /** The people and posts that match the filters now. */
  people?: readonly Person[]
  posts?: readonly Post[]
  /** More posts can be loaded, and some of them may match. */
  more?: boolean
}

/** Filters for the posts that the user wants to see. Every change applies at once. */
export function ExploreFilterSheet({ open, onClose, people, posts, more }: ExploreFilterSheetProps) {
  const t = useT()
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title={t('explore.set.title')}
      size={0.9}
      tone="grouped"
      footer={<Footer people={people} posts={posts} more={more} />}
    >
      <Settings people={people} />
    </Sheet>
  )
}

function Settings({ people }: Pick<ExploreFilterSheetProps, 'people'>) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const [picking, setPicking] = useState(false)
  const settings = useExploreSettings()
  const { gender, ageFrom, ageTo, verifiedOnly, cityIds, mutedTopics, autoplay, toggleCity, toggleTopic } = settings

  const ageLabel = (age: number) => (age < EXPLORE_AGES[1] ? num(age) : isolate(`${num(age)}+`))
  function addCity({ id }: City): void {
    setPicking(false)
    if (!cityIds.includes(id)) toggleCity(id)
  }

  return (
    <div className="grid grid-cols-1 gap-5">
      <FilterSection title={t('explore.set.people')}>
        <FilterField label={t('explore.set.gender')}>
          <Segmented
            label={t('explore.set.gender')}
            value={gender}
            onChange={settings.setGender}
            options={(['all', 'w', 'm'] as const).map((value) => ({ value, label: t(`explore.set.gender.${value}`) }))}
          />
        </FilterField>
        <FilterField label={t('explore.set.age')} value={isolate(`${num(ageFrom)} – ${ageLabel(ageTo)}`)}>
          <RangeSlider
            scale={AGES}
            from={ageFrom}
            to={ageTo}
            onChange={settings.setAge}
            format={ageLabel}
            labels={[t('explore.set.age.from'), t('explore.set.age.to')]}
          />
        </FilterField>
        <ListRow
          title={t('explore.set.verified')}
          hint={t('explore.set.verified.hint')}
          wrap
          icon={<VerifiedBadge size={22} />}
          tone="success"
          checked={verifiedOnly}
          onChange={settings.setVerifiedOnly}
        />
      </FilterSection>

      <FilterSection title={t('explore.set.place')}>
        <FilterField label={t('explore.set.cities')} value={cityIds.length ? num(cityIds.length) : t('explore.set.cities.any')}>
          <div className="flex flex-wrap gap-2">
            {offeredCities(cityIds, people).map(({ id, name }) => (
              <Chip key={id} active={cityIds.includes(id)} onClick={() => toggleCity(id)}>
                {pick(name)}
              </Chip>
            ))}
            <Button
              size="sm"
              variant="tonal"
              className="rounded-full"
              icon={<Search size={14} />}
              onClick={() => {
                haptic('select')
                setPicking(true)
              }}
            >
              {t('explore.set.cities.more')}
            </Button>
          </div>
        </FilterField>
      </FilterSection>

      <FilterSection title={t('explore.set.topics')} hint={t('explore.set.topics.hint')}>
        <div className="flex flex-wrap gap-2 p-4">
          {DEMO_TAGS.map(({ id, label }) => (
            <Chip key={id} active={!mutedTopics.includes(id)} onClick={() => toggleTopic(id)}>
              {pick(label)}
            </Chip>
          ))}
        </div>
      </FilterSection>

      <FilterSection title={t('explore.set.play')}>
        <ListRow
          title={t('explore.set.autoplay')}
          hint={t('explore.set.autoplay.hint')}
          wrap
          icon={<Play size={18} fill="currentColor" />}
          checked={autoplay}
          onChange={settings.setAutoplay}
        />
      </FilterSection>
      <CityPicker open={picking} onClose={() => setPicking(false)} onPick={addCity} title={t('explore.set.cities')} />
    </div>
  )
}

/** The chosen cities and those of `people`, in the gazetteer's order. Without `people`, the largest other cities follow. */
function offeredCities(chosen: readonly string[], people?: readonly Person[]): City[] {
  const wanted = new Set([...chosen, ...(people ?? []).map(({ cityId }) => cityId)])
  const cities = allCities()
  const first = cities.filter(({ id }) => wanted.has(id))
  return people ? first : [...first, ...cities.filter(({ id }) => !wanted.has(id)).slice(0, MAX_CITIES)]
}

function Footer({ people, posts, more = false }: Pick<ExploreFilterSheetProps, 'people' | 'posts' | 'more'>) {
  const t = useT()
  const num = useNum()
  const settings = useExploreSettings()
  const clean = filtersAtDefault(settings)
  const none = !posts?.length && !people?.length && !more
  const count = people
    ? t('explore.set.count', { p: num(posts?.length ?? 0), n: num(people.length) })
    : t('explore.set.count.posts', { p: num(posts?.length ?? 0) })
  return (
    <div className="flex items-center gap-3">
      <div aria-live="polite" className="min-w-0 flex-1">
        {posts && <p className={cn('h3', none && 'text-danger')}>{none ? t('explore.set.none') : count}</p>}
        <p className="small text-ink-muted">
          {clean ? t('explore.set.clean') : t('explore.set.dirty', { n: num(activeFilterCount(settings)) })}
        </p>
      </div>
      <Button
        disabled={clean}
        icon={<RotateCcw size={16} />}
        onClick={() => {
          haptic('warning')
          settings.reset()
        }}
      >
        {t('explore.set.reset')}
      </Button>
    </div>
  )
}

const FilterSection = ({ title, hint, children }: { title: string; hint?: string; children: ReactNode }) => (
  <section>
    <h3 className="small px-1 font-bold text-ink-muted">{title}</h3>
    {hint && <p className="tiny px-1 text-ink-muted">{hint}</p>}
    <Card className="mt-2 divide-y divide-line">{children}</Card>
  </section>
)

const FilterField = ({ label, value, children }: { label: string; value?: string; children: ReactNode }) => (
  <div className="grid grid-cols-1 gap-3 p-4">
    <div className="flex items-baseline justify-between gap-3">
      <span className="h3">{label}</span>
      {value && <span className="small text-ink-muted tabular-nums">{value}</span>}
    </div>
    {children}
  </div>
)
