import { Search } from 'lucide-react'
import { useDeferredValue, useState } from 'react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { allCities, type City, searchCities } from '#/core/text/cities'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Input } from '#/ui/kit/fields/Input'
import { QuietCity } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { Sheet } from '#/ui/kit/sheets/Sheet'

/** Row height in px, for skipping the layout of rows outside the screen. */
const ROW = 49
const HEAD = 28

interface CityPickerProps {
  open: boolean
  onClose: () => void
  /** The picker stays open until `open` is false. */
  onPick: (city: City) => void
  /** Restricts the choice to these cities. */
  cities?: readonly City[]
  title?: string
}

function byProvince(cities: readonly City[]): City[][] {
  const groups = new Map<string, City[]>()
  for (const city of cities) {
    const group = groups.get(city.province.en)
    if (group) group.push(city)
    else groups.set(city.province.en, [city])
  }
  return [...groups.values()]
}

export function CityPicker({ title, ...props }: CityPickerProps) {
  const t = useT()
  const { open, onClose } = props
  return (
    <Sheet open={open} onClose={onClose} title={title ?? t('setup.city.title')} size={0.86}>
      <Cities {...props} />
    </Sheet>
  )
}

function Cities({ cities, onPick }: Pick<CityPickerProps, 'cities' | 'onPick'>) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const [query, setQuery] = useState('')
  const wanted = useDeferredValue(query).trim()
  const offered = cities ?? allCities()
  const found = !wanted ? offered : searchCities(wanted).filter((city) => !cities || cities.some(({ id }) => id === city.id))

  return (
    <>
      <div className="sticky top-0 z-2 bg-surface pb-2">
        <Input
          value={query}
          aria-label={t('setup.city.search')}
          placeholder={t('setup.city.search')}
          enterKeyHint="search"
          icon={<Search size={18} />}
          onChange={(event) => setQuery(event.target.value)}
          onClear={() => setQuery('')}
        />
      </div>
      {!found.length && <EmptyState small drawing={<QuietCity />} title={t('setup.city.none')} />}
      {byProvince(found).map((group) => (
        <section
          key={group[0]!.province.en}
          style={{ contentVisibility: 'auto', containIntrinsicBlockSize: `auto ${group.length * ROW + HEAD}px` }}
        >
          <h2 className="tiny sticky top-14 z-1 flex h-7 items-center justify-between bg-surface font-bold text-ink-muted">
            {pick(group[0]!.province)}
            <span className="font-medium text-ink-faint">{num(group.length)}</span>
          </h2>
          {group.map((city) => (
            <PlainButton
              key={city.id}
              className="body block h-12.25 w-full border-line border-b text-start active:text-brand"
              feel="success"
              onClick={() => onPick(city)}
            >
              {pick(city.name)}
            </PlainButton>
          ))}
        </section>
      ))}
    </>
  )
}
