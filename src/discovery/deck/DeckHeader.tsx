import { ChevronDown, Info, MapPin, SlidersHorizontal } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { MissionsButton } from '#/rewards/missions/MissionsButton'
import { AvatarGroup } from '#/ui/identity/AvatarGroup'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { TabHeader } from '#/ui/kit/screens/TabHeader'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { effectiveFilters, isDefaultFilters } from './deckFiltersStore'
import { openDeckSheet } from './deckSheet'
import { useScopeLabel } from './discoveryStore'
import { remainingCards } from './pile'
import type { Deck } from './useDeck'
import { useRestingPile } from './useRestingPile'

interface DeckHeaderProps {
  deck: Deck
  onAvatarTap: (person: Person) => void
}

/** The selected area, the filters, and the people who are next. */
export function DeckHeader({ deck, onAvatarTap }: DeckHeaderProps) {
  const t = useT()
  const navigate = useNavigate()
  const { scope, filters, gold, nearby } = deck
  const scopeLabel = useScopeLabel(scope)
  const isFiltered = !isDefaultFilters(effectiveFilters(filters, { gold, nearby }))
  return (
    <div className="deck-header">
      <TabHeader
        over
        title={t('tab.around')}
        start={
          <HeaderButton
            label={`${t('discovery.title')}: ${scopeLabel}`}
            // With large text there is no space for the area's name, so the icon replaces it.
            icon={<MapPin size={16} className="@max-[116px]:block shrink-0 text-ink-muted max-[399px]:hidden" />}
            onClick={() => openDeckSheet({ kind: 'scope' })}
          >
            <span className="@max-[116px]:hidden flex items-center gap-1.5">
              <span className="truncate">{scopeLabel}</span>
              <ChevronDown size={14} className="shrink-0 text-ink-faint" />
            </span>
          </HeaderButton>
        }
        end={
          <>
            <MissionsButton onOpen={() => navigate('/missions')} />
            <HeaderButton
              label={t('around.filter')}
              icon={
                <>
                  <SlidersHorizontal size={20} />
                  {isFiltered && <span className="absolute end-2 top-2 size-2 rounded-full bg-love ring-2 ring-surface" />}
                </>
              }
              onClick={() => openDeckSheet({ kind: 'filters' })}
            />
          </>
        }
      />
      <div className="deck-greeting small">
        <NextPeople deck={deck} onTap={onAvatarTap} />
        <span>{t('around.subtitle')}</span>
      </div>
    </div>
  )
}

/** The people after the one on the top card. */
function NextPeople({ deck: { play, deal, instead }, onTap }: { deck: Deck; onTap: (person: Person) => void }) {
  const rest = useRestingPile(play)
  const people = remainingCards(deal, rest)
    .slice(1)
    .map(({ person }) => person)
  const [next] = people
  if (!next || instead) return null
  return (
    <AvatarGroup
      items={people.slice(0, 3).map(({ photos, fallback }) => ({ src: photos[0], fallback }))}
      total={people.length}
      size={28}
      onClick={() => onTap(next)}
    />
  )
}

/** Opens an explanation of what the map shows and what it doesn't. */
export function AboutMapButton() {
  const t = useT()
  return (
    <PlainButton
      aria-label={t('attribution.label')}
      className="hit glass tiny flex min-h-7 min-w-7 items-center justify-center gap-1.5 rounded-full px-2.5 text-ink-muted max-[439px]:px-0"
      feel="light"
      onClick={() => openDeckSheet({ kind: 'map' })}
    >
      <Info size={13} aria-hidden="true" />
      {/* On narrow phones, the name on the map pin needs this space. */}
      <span className="max-[439px]:hidden">{t('attribution.title')}</span>
    </PlainButton>
  )
}
