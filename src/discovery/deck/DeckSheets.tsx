import type { Person } from '#/people/person'
import { GiftSheet } from '#/rewards/gifts/GiftSheet'
import { blockUser } from '#/safety/blocks/blockUser'
import { ReportSheet } from '#/safety/reports/ReportSheet'
import { MapInfoSheet } from '../map/MapInfoSheet'
import { useDeckFiltersStore } from './deckFiltersStore'
import { FiltersSheet } from './FiltersSheet'
import { ScopeSheet } from './ScopeSheet'
import type { Deck } from './useDeck'

export interface OpenSheets {
  sheet: 'filters' | 'scope' | 'map' | null
  reported: Person | null
  /** The recipient, and the preselected gift. */
  gift: { to: Person; pick: string | null; open: boolean } | null
}

interface DeckSheetsProps extends OpenSheets {
  deck: Deck
  onChange: (open: Partial<OpenSheets>) => void
  onGiven: (to: Person) => void
}

/** The sheets that open above the cards. */
export function DeckSheets({ deck, sheet, reported, gift, onChange, onGiven }: DeckSheetsProps) {
  const close = () => onChange({ sheet: null })
  const setFilters = useDeckFiltersStore((filters) => filters.set)
  return (
    <>
      <FiltersSheet
        open={sheet === 'filters'}
        onClose={close}
        value={deck.filters}
        count={deck.deal.length}
        countIsAll={!deck.live}
        gold={deck.gold}
        showDistance={deck.nearby}
        onChange={setFilters}
      />
      <ScopeSheet open={sheet === 'scope'} onClose={close} />
      <MapInfoSheet open={sheet === 'map'} onClose={close} />
      {gift && (
        <GiftSheet
          open={gift.open}
          onClose={() => onChange({ gift: { ...gift, open: false } })}
          to={String(gift.to.id)}
          toName={gift.to.name}
          toPhoto={gift.to.photos[0]}
          toAvatar={gift.to.fallback}
          initial={gift.pick}
          onSent={() => onGiven(gift.to)}
        />
      )}
      <ReportSheet
        target={reported && { key: `u${reported.id}`, name: reported.name, kind: 'person' }}
        onClose={() => onChange({ reported: null })}
        onBlock={() => reported && blockUser(reported)}
      />
    </>
  )
}
