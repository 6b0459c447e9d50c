import { Crown, Info, LocateFixed, Search, X } from 'lucide-react'
import { type ReactNode, type Ref, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import type { Person } from '#/account/person'
import { useIsWide } from '#/core/device/mediaQueries'
import { halfDiagonal } from '#/lib/geo'
import { useMyLocation } from '#/posts/myLocation'
import { useWalletStore } from '#/rewards/walletStore'
import { useBlocksStore } from '#/safety/blocks/blocksStore'
import { useNum, useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { leaveTo } from '#/ui/kit/navigation'
import { RoundButton } from '#/ui/kit/RoundButton'
import { useDistanceText } from '#/ui/text/distance'
import { type DiscoveryScope, inScope, useDiscoveryStore, useScopeLabel } from '../deck/discoveryStore'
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
  beginView,
  fitFirst,
  fitPlaces,
  orderPins,
  placePins,
  type RadarView,
  recentre,
  scopeKeyOf,
  searchHere,
  selectPin,
} from './radarView'
import { useRadarPeople } from './useRadarPeople'

const PINS = 18
const LISTED = 20
/** A larger area says nothing. */
const MOST_AREA_M = 5000
const WIDE_INSET = 48
const COUNTRY: DiscoveryScope = { mode: 'country' }

/** The people around a place, on a map of their own. Gold members move it; others look on. */
export function RadarScreen() {
  const t = useT()
  const navigate = useNavigate()
  const wide = useIsWide()
  const distance = useDistanceText()
  const gold = useWalletStore((wallet) => wallet.gold)
  const chosen = useDiscoveryStore(({ scope }) => scope)
  const scope = gold ? chosen : COUNTRY
  const location = useMyLocation()
  const blocks = useBlocksStore()
  const [view, setView] = useState(() => beginView(scope))
  const [info, setInfo] = useState(false)
  const [askAgain, setAskAgain] = useState(false)
  const panel = useRef<HTMLDivElement>(null)
  const inset = useHeight(panel, 184) + 16
  if (view.key !== scopeKeyOf(scope)) setView(beginView(scope))

  const { people, ready, searching } = useRadarPeople(scope, view.searched)
  const here = scope.mode === 'nearby' ? scope.at : location.at
  const hidden = new Set([...blocks.ids, ...blocks.muted])
  const found = people.filter((person) => !hidden.has(person.id) && inScope(person, scope))
  const shown = orderPins(placePins(found, here ?? beginView(scope).anchor), view.anchor)
  const distances = new Map(shown.map(({ person, km }) => [person.id, km]))
  const listed = shown.slice(0, LISTED).map(({ person }) => person)
  const selected = shown.find(({ person }) => person.id === view.selected?.person.id)
  const far = view.zoom < CLUSTER_BELOW_ZOOM
  const clusters = clusterPins(shown, view.zoom, selected?.person.id ?? null)
  const pins = far ? singles(shown, clusters) : shown.slice(0, PINS)
  const drawn = selected && !pins.includes(selected) ? [...pins, selected] : pins
  const reach = selected && halfDiagonal(selected.edge)
  const area = !far && selected && reach! <= MOST_AREA_M ? selected.at : null

  const change = (step: (view: RadarView) => RadarView) => setView(step)
  const pinOf = (person: Person) => shown.find((pin) => pin.person === person)!
  const select = (person: Person, from: 'row' | 'map') => change((now) => selectPin(now, pinOf(person), from))
  const unselect = () => change((now) => ({ ...now, selected: null }))

  useEffect(() => {
    if (searching) setView((now) => ({ ...now, sweep: 0 }))
  }, [searching])
  const settle = useEffectEvent(() => {
    if (!view.fitted && !view.searched && !view.selected) change((now) => fitFirst(now, shown))
  })
  useEffect(() => {
    if (ready) settle()
  }, [ready])
  // Blocked from their profile, say.
  const lost = ready && !!view.selected && !selected
  useEffect(() => {
    if (lost) setView((now) => ({ ...now, selected: null }))
  }, [lost])

  function backToMe(): void {
    if (here) change((now) => recentre(now, here))
    else setAskAgain(true)
  }
  const picks = { people: listed, distances, selectedId: selected?.person.id ?? null, onOpen: unselect }
  return (
    <div className="flex h-full">
      <div className="relative min-w-0 flex-1 overflow-hidden">
        <RadarMap
          centre={view.anchor}
          initialZoom={view.zoom}
          focus={view.focus}
          interactive={gold}
          dimmed={!gold}
          bottomInset={wide ? WIDE_INSET : inset}
          onUserMove={(center, _, bounds) => change((now) => afterMove(now, center, bounds))}
          onZoom={(zoom) => change((now) => ({ ...now, zoom }))}
        >
          {here && <HereMarker at={here} />}
          {scope.mode === 'nearby' && <DistanceRings at={scope.at} />}
          {clusters
            .filter(({ people: some }) => some.length > 1)
            .map((cluster) => (
              <ClusterMarker
                key={cluster.key}
                at={cluster.at}
                people={cluster.people}
                onZoomIn={() =>
                  change((now) =>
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
              onSelect={gold ? () => (person === selected?.person ? unselect() : select(person, 'map')) : undefined}
            />
          ))}
          <FuzzCircle at={area} radiusM={reach} />
          {view.sweep !== null && (
            <RadarSweep key={view.sweep} at={view.anchor} onDone={() => change((now) => afterSweep(now, searching))} />
          )}
        </RadarMap>

        <RadarHeader scope={scope} count={shown.length} titled={!wide} onClose={() => leaveTo(navigate, '/')} />
        <div className="absolute end-3 top-1/2 flex -translate-y-1/2 flex-col gap-3">
          {gold && (
            <RoundButton size="sm" label={t('radar.recentre')} onClick={backToMe}>
              <LocateFixed size={20} />
            </RoundButton>
          )}
          <RoundButton size="sm" label={t('attribution.label')} onClick={() => setInfo(true)}>
            <Info size={20} />
          </RoundButton>
        </div>

        <RadarPanel ref={panel} onSearch={gold && view.canSearch ? () => change(searchHere) : undefined}>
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
                onSelect={(person) => select(person, 'row')}
              />
            </>
          )}
        </RadarPanel>
      </div>
      {wide && gold && <RadarPeopleList {...picks} total={shown.length} onSelect={(person) => select(person, 'row')} />}

      <MapInfoSheet open={info} onClose={() => setInfo(false)} />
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

/** Who stands alone on a map seen from far. */
function singles(pins: readonly RadarPin[], clusters: ReturnType<typeof clusterPins>): RadarPin[] {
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
}

function RadarHeader({ scope, count, titled, onClose }: RadarHeaderProps) {
  const t = useT()
  const num = useNum()
  const label = useScopeLabel(scope)
  return (
    <header className="absolute inset-x-3 flex items-center gap-3" style={{ top: 'calc(var(--kv-safe-top) + 12px)' }}>
      <RoundButton size="sm" label={t('radar.close')} onClick={onClose}>
        <X size={20} />
      </RoundButton>
      {titled && (
        <div className="min-w-0 flex-1 rounded-full bg-glass px-4 py-1.5 text-center shadow-elev-1 backdrop-blur-sm">
          <h1 className="h3 truncate">{label}</h1>
          <p className="tiny truncate text-ink-muted">{count ? t('radar.here', { n: num(count) }) : t('radar.subtitle')}</p>
        </div>
      )}
      {titled && <span className="size-11.5" />}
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
