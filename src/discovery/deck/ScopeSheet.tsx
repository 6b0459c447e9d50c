/*
 * Shows a sheet with two options and, on top of it, a city picker. The stored scope and the gold
 * flag decide which option looks selected. The country is stored at once, whereas the city option
 * first fills a local list, which opens the picker. Both ways end in `chooseScope`, which writes
 * to the discovery store and closes the sheet.
 */
import { Check, Crown, Globe, MapPin } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { CityPicker } from '#/account/setup/CityPicker'
import { haptic } from '#/core/device/haptics'
import { usePick, useT } from '#/core/i18n/hooks'
import { allCities, type City, cityById } from '#/core/text/cities'
import { serverCityId } from '#/people/citySlug'
import { useWalletStore } from '#/rewards/walletStore'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { type DiscoveryScope, useDiscoveryStore } from './discoveryStore'

/** Lets the user choose where to look for people: the whole country, or one city. */
export function ScopeSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const pick = usePick()
  const gold = useWalletStore((wallet) => wallet.gold)
  const stored = useDiscoveryStore(({ scope }) => scope)
  /** The cities to choose from, while the user does. */
  const [cities, setCities] = useState<readonly City[] | null>(null)
  // Without gold, a stored city counts as the country here, but the store keeps it. With gold
  // again, the same city is selected once more.
  const mode = gold ? stored.mode : 'country'
  // Null unless a city is really in use, and then the option shows its general subtitle instead of
  // a name.
  const city = gold && stored.mode === 'city' ? cityById(stored.cityId) : null

  // Stores the scope before closing. Whoever reads the store, such as this sheet, renders again by
  // itself, so `onClose` needs no result.
  function chooseScope(scope: DiscoveryScope): void {
    useDiscoveryStore.getState().setScope(scope)
    haptic('success')
    onClose()
  }

  return (
    <>
      <Sheet open={open} onClose={onClose} title={t('discovery.title')}>
        <div className="flex flex-col gap-2.5">
          <ScopeOption
            icon={<Globe size={20} />}
            title={t('discovery.country')}
            sub={t('discovery.country.sub')}
            selected={mode === 'country'}
            onClick={() => chooseScope({ mode: 'country' })}
          />
          <ScopeOption
            icon={<MapPin size={20} />}
            title={t('discovery.city')}
            sub={city ? pick(city.name) : t('discovery.city.sub')}
            selected={mode === 'city'}
            locked={!gold}
            onClick={() => {
              // Only the tap is confirmed here. The 'success' haptic follows in `chooseScope`,
              // once a city is picked.
              haptic('select')
              // The server would search for people elsewhere if it doesn't know the city.
              if (gold) setCities(allCities().filter(({ id }) => serverCityId(id)))
            }}
          />
          <p className="small mt-2 text-ink-muted">{t('discovery.privacy')}</p>
        </div>
      </Sheet>
      <CityPicker
        open={open && !!cities}
        title={t('discovery.city')}
        cities={cities ?? []}
        onClose={() => setCities(null)}
        onPick={({ id }) => {
          // A list that stayed here would open the picker together with the sheet the next time,
          // because the picker is open whenever `open` and `cities` are both set.
          setCities(null)
          chooseScope({ mode: 'city', cityId: id })
        }}
      />
    </>
  )
}

interface ScopeOptionProps {
  icon: ReactNode
  title: string
  sub: string
  selected: boolean
  /** Only for gold members. */
  locked?: boolean
  onClick: () => void
}

/**
 * A locked option shows a crown instead of its own icon, and its tile never takes the selected
 * colours. It still receives taps, so `onClick` has to check for gold itself.
 */
const ScopeOption = ({ icon, title, sub, selected, locked = false, onClick }: ScopeOptionProps) => (
  <PlainButton
    aria-pressed={selected}
    className={cn(
      'flex w-full items-center gap-3 rounded-card p-3.5 text-start transition-transform duration-150 ease-kv active:scale-[0.985]',
      selected ? 'edge-active bg-brand-soft' : 'inset-ring inset-ring-line bg-fill',
    )}
    onClick={onClick}
  >
    <IconTile tone={locked ? 'gold' : 'brand'} className={selected && !locked ? 'bg-brand text-on-brand' : ''}>
      {locked ? <Crown size={20} /> : icon}
    </IconTile>
    <span className="min-w-0 flex-1">
      <b className="h3 block">{title}</b>
      <span className="small block text-ink-muted">{sub}</span>
    </span>
    {selected && <Check size={20} className="shrink-0 text-brand" aria-hidden="true" />}
  </PlainButton>
)
