/** Where a person's card lies on the screen, in px. */
export interface CardPlace {
  top: number
  height: number
}

const KEPT_MS = 600
let kept: { id: number; place: CardPlace; at: number } | null = null

/** Keeps the place of a card that is about to become a page, for the moment that this takes. */
export function rememberCardPlace(id: number, card: Element): void {
  const { top, height } = card.getBoundingClientRect()
  kept = { id, place: { top: Math.round(top), height: Math.round(height) }, at: performance.now() }
}

export function recallCardPlace(id: number | undefined): CardPlace | null {
  return kept && kept.id === id && performance.now() - kept.at <= KEPT_MS ? kept.place : null
}

const pages = new Map<number, Element>()

/** The card at the top of somebody's page. Gives what ends it. */
export function showPageCard(id: number, card: Element): () => void {
  pages.set(id, card)
  return () => void (pages.get(id) === card && pages.delete(id))
}

/** Where it lies while its page is leaving: the sheet's card comes back from there. */
export function leavingCardPlace(id: number): CardPlace | null {
  const card = pages.get(id)
  if (!card?.closest('[inert]')) return null
  const { top, height } = card.getBoundingClientRect()
  return { top, height }
}
