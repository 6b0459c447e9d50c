import type { Person } from '#/people/person'
import { GiftSheet } from '#/rewards/gifts/GiftSheet'
import { blockUser } from '#/safety/blocks/blockUser'
import { ReportSheet } from '#/safety/reports/ReportSheet'
import { useLastValue } from '#/ui/kit/useLastValue'
import { MapInfoSheet } from '../map/MapInfoSheet'
import { useDeckFiltersStore } from './deckFiltersStore'
import { closeDeckSheet, useDeckSheet } from './deckSheet'
import { FiltersSheet } from './FiltersSheet'
import { ScopeSheet } from './ScopeSheet'
import type { Deck } from './useDeck'

export interface DeckSheetsProps {
  deck: Deck
  /** Called once the user has sent a gift. */
  onGiven: (to: Person) => void
}

/** The sheets that open above the cards. */
export function DeckSheets({ deck, onGiven }: DeckSheetsProps) {
  const sheet = useDeckSheet((open) => open.sheet)
  const reported = sheet?.kind === 'report' ? sheet.person : null
  const gift = useLastValue(sheet?.kind === 'gift' ? sheet : null)
  const setFilters = useDeckFiltersStore((filters) => filters.set)
  return (
    <>
      <FiltersSheet
        open={sheet?.kind === 'filters'}
        onClose={closeDeckSheet}
        value={deck.filters}
        count={deck.deal.length}
        countIsAll={!deck.live}
        gold={deck.gold}
        showDistance={deck.nearby}
        onChange={setFilters}
      />
      <ScopeSheet open={sheet?.kind === 'scope'} onClose={closeDeckSheet} />
      <MapInfoSheet open={sheet?.kind === 'map'} onClose={closeDeckSheet} />
      {gift && (
        <GiftSheet
          open={gift === sheet}
          onClose={closeDeckSheet}
          to={String(gift.to.id)}
          toName={gift.to.name}
          toPhoto={gift.to.photos[0]}
          toAvatar={gift.to.fallback}
          initial={gift.gift}
          onSent={() => onGiven(gift.to)}
        />
      )}
      <ReportSheet
        target={reported && { key: `u${reported.id}`, name: reported.name, kind: 'person' }}
        onClose={closeDeckSheet}
        onBlock={() => reported && blockUser(reported)}
      />
    </>
  )
}
