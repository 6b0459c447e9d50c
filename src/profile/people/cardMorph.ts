/** The position of a person's card on the screen, in px. */
export interface CardPlace {
  top: number
  height: number
}

const KEPT_MS = 600
let remembered: { id: number; place: CardPlace; at: number } | null = null

/** Remembers the position of a card that is about to become a page, for the short time until the page shows. */
export function rememberCardPlace(id: number, card: Element): void {
  const { top, height } = card.getBoundingClientRect()
  remembered = { id, place: { top: Math.round(top), height: Math.round(height) }, at: performance.now() }
}

export function recallCardPlace(id: number | undefined): CardPlace | null {
  return remembered && remembered.id === id && performance.now() - remembered.at <= KEPT_MS ? remembered.place : null
}

const pages = new Map<number, Element>()

/** Registers the card at the top of a person's page. Returns a function that removes it. */
export function showPageCard(id: number, card: Element): () => void {
  pages.set(id, card)
  return () => void (pages.get(id) === card && pages.delete(id))
}

/** The position of a page's card while the page is closing. The sheet's card starts its animation there. */
export function leavingCardPlace(id: number): CardPlace | null {
  const card = pages.get(id)
  if (!card?.closest('[inert]')) return null
  const { top, height } = card.getBoundingClientRect()
  return { top, height }
}
