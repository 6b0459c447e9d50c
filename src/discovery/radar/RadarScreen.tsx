import { ChevronDown, Crown, Info, LocateFixed, Search, SlidersHorizontal, X } from 'lucide-react'
import { type ReactNode, type Ref, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useIsWide } from '#/core/device/mediaQueries'
import { useNum, useT } from '#/core/i18n/hooks'
import { useDistanceText } from '#/core/text/distance'
import { halfDiagonal } from '#/lib/geo'
import { useBlocksStore } from '#/people/blocksStore'
import type { Person } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { useMyLocation } from '#/posts/myLocation'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { sendMissionEvent } from '#/rewards/missions/missionsApi'
import { useWalletStore } from '#/rewards/walletStore'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { StarButton } from '../boost/StarButton'
import { effectiveFilters, matchesDeckFilters, useDeckFiltersStore } from '../deck/deckFiltersStore'
import { type DiscoveryScope, inScope, useScopeLabel } from '../deck/discoveryStore'
import { FiltersSheet } from '../deck/FiltersSheet'
import { ScopeSheet } from '../deck/ScopeSheet'
import { useEffectiveScope } from '../deck/useDeck'
import { FuzzCircle } from '../map/FuzzCircle'
import { HereMarker } from '../map/HereMarker'
import { MapInfoSheet } from '../map/MapInfoSheet'
import { PersonPin } from '../map/PersonPin'
import { ClusterMarker } from './ClusterMarker'
import { CLUSTER_BELOW_ZOOM, clusterPins, type RadarPin } from './clusterPins'
import { DistanceRings } from './DistanceRings'
import { LocationAskSheet } from './LocationAskSheet'
import { PeopleStrip } from './PeopleStrip'
import { RadarMap } from './RadarMap'
import { RadarPeopleList } from './RadarPeopleList'
import { RadarSweep } from './RadarSweep'
import {
  afterMove,
  afterSweep,
  fitFirst,
  fitPlaces,
  initialView,
  orderPins,
  placePins,
  type RadarView,
  recenter,
  scopeKeyOf,
  searchHere,
  selectPin,
} from './radarView'
import { useRadarPeople } from './useRadarPeople'

const PINS = 18
const LISTED = 20
/** Larger areas aren't shown, because they say nothing about the place. */
const MAX_AREA_M = 5000
const WIDE_INSET = 48

type SheetName = 'info' | 'scope' | 'filters'

/** The people around a place, on a full-screen map. Only gold members can move it. */
export function RadarScreen() {
  const t = useT()
  const navigate = useNavigate()
  const wide = useIsWide()
  const distance = useDistanceText()
  const gold = useWalletStore((wallet) => wallet.gold)
  const scope = useEffectiveScope()
  const nearby = scope.mode === 'nearby'
  const filters = useDeckFiltersStore((deck) => deck.filters)
  const setFilters = useDeckFiltersStore((deck) => deck.set)
  const wanted = effectiveFilters(filters, { gold, nearby })
  const location = useMyLocation()
  const blocks = useBlocksStore()
  const [view, setView] = useState(() => initialView(scope))
  const [sheet, setSheet] = useState<SheetName | null>(null)
  const [askAgain, setAskAgain] = useState(false)
  const panel = useRef<HTMLDivElement>(null)
  const inset = useHeight(panel, 184) + 16
  if (view.key !== scopeKeyOf(scope)) setView(initialView(scope))
  useEffect(() => void sendMissionEvent('radar.open'), [])

  const { people, ready, searching } = useRadarPeople(scope, view.searched)
  const here = scope.mode === 'nearby' ? scope.at : location.at
  const hidden = new Set([...blocks.ids, ...blocks.muted])
  const found = people.filter((person) => !hidden.has(person.id) && inScope(person, scope))
  const placed = placePins(found, here ?? initialView(scope).anchor)
  const shown = orderPins(gold ? placed.filter(({ person, km }) => matchesDeckFilters(person, km, wanted)) : placed, view.anchor)
  const distances = new Map(shown.map(({ person, km }) => [person.id, km]))
  const listed = shown.slice(0, LISTED).map(({ person }) => person)
  const selected = shown.find(({ person }) => person.id === view.selected?.person.id)
  const far = view.zoom < CLUSTER_BELOW_ZOOM
  const clusters = clusterPins(shown, view.zoom, selected?.person.id ?? null)
  const pins = far ? pinsOutsideGroups(shown, clusters) : shown.slice(0, PINS)
  const drawn = selected && !pins.includes(selected) ? [...pins, selected] : pins
  const reach = selected && halfDiagonal(selected.edge)
  const area = !far && selected && reach! <= MAX_AREA_M ? selected.at : null

  const updateView = (step: (view: RadarView) => RadarView) => setView(step)
  const pinOf = (person: Person) => shown.find((pin) => pin.person === person)!
  const selectPerson = (person: Person, from: 'row' | 'map') => updateView((now) => selectPin(now, pinOf(person), from))
  const openPerson = (person: Person) => openPersonSheet(person, { distanceKm: distances.get(person.id) ?? null })
  const showFilters = () => setSheet('filters')

  useEffect(() => {
    if (searching) setView((now) => ({ ...now, sweep: 0 }))
  }, [searching])
  const fitFirstResults = useEffectEvent(() => {
    if (!view.fitted && !view.searched && !view.selected) updateView((now) => fitFirst(now, shown))
  })
  useEffect(() => {
    if (ready) fitFirstResults()
  }, [ready])
  // For example because the user has blocked the person from their profile.
  const isSelectionLost = ready && !!view.selected && !selected
  useEffect(() => {
    if (isSelectionLost) setView((now) => ({ ...now, selected: null }))
  }, [isSelectionLost])

  function centerOnMe(): void {
    if (here) updateView((now) => recenter(now, here))
    else setAskAgain(true)
  }
  const picks = { people: listed, distances, selectedId: selected?.person.id ?? null, onOpen: openPerson }
  return (
    <div className="flex h-full">
      <div className="relative min-w-0 flex-1 overflow-hidden">
        <RadarMap
          center={view.anchor}
          initialZoom={view.zoom}
          focus={view.focus}
          interactive={gold}
          dimmed={!gold}
          bottomInset={wide ? WIDE_INSET : inset}
          onUserMove={(center, _, bounds) => updateView((now) => afterMove(now, center, bounds))}
          onZoom={(zoom) => updateView((now) => ({ ...now, zoom }))}
        >
          {here && <HereMarker at={here} />}
          {nearby && <DistanceRings at={scope.at} />}
          {clusters
            .filter(({ people: some }) => some.length > 1)
            .map((cluster) => (
              <ClusterMarker
                key={cluster.key}
                at={cluster.at}
                people={cluster.people}
                onZoomIn={() =>
                  updateView((now) =>
                    fitPlaces(
                      now,
                      cluster.people.map((person) => pinOf(person).pinAt),
                      700,
                    ),
                  )
                }
              />
            ))}
          {drawn.map(({ person, pinAt, km }) => (
            <PersonPin
              key={person.id}
              person={person}
              at={pinAt}
              distance={distance(km)}
              selected={person === selected?.person}
              onSelect={gold ? () => (person === selected?.person ? openPerson(person) : selectPerson(person, 'map')) : undefined}
            />
          ))}
          <FuzzCircle at={area} radiusM={reach} />
          {view.sweep !== null && (
            <RadarSweep key={view.sweep} at={view.anchor} onDone={() => updateView((now) => afterSweep(now, searching))} />
          )}
        </RadarMap>

        <RadarHeader
          scope={scope}
          count={shown.length}
          titled={!wide}
          onClose={() => leaveTo(navigate, '/')}
          onScope={() => setSheet('scope')}
          onFilter={gold ? showFilters : undefined}
        />
        <div className="absolute end-3 top-1/2 flex -translate-y-1/2 flex-col gap-3">
          {gold && (
            <RoundButton size="sm" label={t('radar.recentre')} onClick={centerOnMe}>
              <LocateFixed size={20} />
            </RoundButton>
          )}
          <StarButton />
          <RoundButton size="sm" label={t('attribution.label')} onClick={() => setSheet('info')}>
            <Info size={20} />
          </RoundButton>
        </div>

        <RadarPanel ref={panel} onSearch={gold && view.canSearch ? () => updateView(searchHere) : undefined}>
          {!gold && <GoldNote />}
          {gold && !wide && (
            <>
              <p className="small text-center text-ink-muted">
                {t(listed.length ? (area ? 'radar.approxNote' : 'radar.hint') : ready ? 'radar.empty.title' : 'radar.sweeping')}
              </p>
              {!listed.length && ready && <p className="small text-center text-ink-muted">{t('radar.empty.body')}</p>}
              <PeopleStrip
                {...picks}
                scrollToId={view.selected?.from === 'map' ? view.selected.person.id : null}
                onSelect={(person) => selectPerson(person, 'row')}
              />
            </>
          )}
          <AdSlot slot="radar.dock" />
        </RadarPanel>
      </div>
      {wide && gold && (
        <RadarPeopleList
          {...picks}
          total={shown.length}
          ready={ready}
          onSelect={(person) => selectPerson(person, 'row')}
          onFilter={showFilters}
        />
      )}

      <MapInfoSheet open={sheet === 'info'} onClose={() => setSheet(null)} />
      <ScopeSheet open={sheet === 'scope'} onClose={() => setSheet(null)} />
      <FiltersSheet
        open={sheet === 'filters'}
        onClose={() => setSheet(null)}
        value={filters}
        count={shown.length}
        countIsAll
        gold={gold}
        showDistance={nearby}
        onChange={setFilters}
      />
      <LocationAskSheet
        open={askAgain || (!location.asked && !location.at)}
        onClose={() => {
          location.markAsked()
          setAskAgain(false)
        }}
      />
    </div>
  )
}

/** The pins that are in no group, for a map that is zoomed out. */
function pinsOutsideGroups(pins: readonly RadarPin[], clusters: ReturnType<typeof clusterPins>): RadarPin[] {
  const alone = new Set(clusters.flatMap(({ people }) => (people.length === 1 ? people : [])))
  return pins.filter(({ person }) => alone.has(person))
}

function useHeight(element: { current: HTMLElement | null }, first: number): number {
  const [height, setHeight] = useState(first)
  useLayoutEffect(() => {
    const sizes = new ResizeObserver(([entry]) => setHeight(entry!.target.clientHeight))
    sizes.observe(element.current!)
    return () => sizes.disconnect()
  }, [element])
  return height
}

interface RadarHeaderProps {
  scope: DiscoveryScope
  count: number
  titled: boolean
  onClose: () => void
  onScope: () => void
  /** Only for gold members. */
  onFilter?: () => void
}

function RadarHeader({ scope, count, titled, onClose, onScope, onFilter }: RadarHeaderProps) {
  const t = useT()
  const num = useNum()
  const label = useScopeLabel(scope)
  return (
    <header className="absolute inset-x-3 flex items-center gap-3" style={{ top: 'calc(var(--kv-safe-top) + 12px)' }}>
      <RoundButton size="sm" label={t('radar.close')} onClick={onClose}>
        <X size={20} />
      </RoundButton>
      {titled && (
        <h1 className="min-w-0 flex-1">
          <PlainButton
            className="w-full rounded-full bg-glass px-4 py-1.5 shadow-elev-1 backdrop-blur-sm transition-transform duration-150 ease-kv active:scale-[0.98]"
            feel="select"
            onClick={onScope}
          >
            <span className="h3 flex items-center justify-center gap-1.5">
              <span className="truncate">{label}</span>
              <ChevronDown size={14} className="shrink-0 text-ink-faint" />
            </span>
            <span className="tiny block truncate text-ink-muted">{count ? t('radar.here', { n: num(count) }) : t('radar.subtitle')}</span>
          </PlainButton>
        </h1>
      )}
      {titled &&
        (onFilter ? (
          <RoundButton size="sm" label={t('radar.filter')} onClick={onFilter}>
            <SlidersHorizontal size={20} />
          </RoundButton>
        ) : (
          <span className="size-11.5" />
        ))}
    </header>
  )
}

interface RadarPanelProps {
  ref: Ref<HTMLDivElement>
  onSearch?: () => void
  children: ReactNode
}

function RadarPanel({ ref, onSearch, children }: RadarPanelProps) {
  const t = useT()
  return (
    <div
      ref={ref}
      className="pointer-events-none absolute inset-x-3 flex flex-col items-center gap-3"
      style={{ bottom: 'calc(var(--kv-safe-bottom) + 12px)' }}
    >
      {onSearch && (
        <Button variant="primary" className="pointer-events-auto" onClick={onSearch}>
          <Search size={18} />
          {t('radar.searchHere')}
        </Button>
      )}
      <div className="pointer-events-auto flex w-full flex-col gap-2 rounded-card bg-glass p-3 shadow-elev-2 backdrop-blur-md empty:hidden">
        {children}
      </div>
    </div>
  )
}

function GoldNote() {
  const t = useT()
  return (
    <p className="flex items-center justify-center gap-2 py-3 font-bold">
      <Crown size={20} className="text-gold" />
      {t('radar.gold')}
    </p>
  )
}
