import { Gift, Info, type LucideIcon } from 'lucide-react'
import type { RefObject } from 'react'
import { getFlavor } from '#/core/access/flavor'
import { openExternally } from '#/core/device/openExternal'
import { type Translate, useT } from '#/core/i18n/hooks'
import { getLocale } from '#/core/i18n/locale'
import { fieldsOf, textOf } from '#/lib/readFields'
import { useImpression } from '#/ui/kit/scrolling/useImpression'
import { openInviteSheet } from '../invites/inviteSheetStore'
import { type AdSource, recordAdEvent } from './adEvents'
import { adSettings } from './adSettings'
import { type AdsConfig, useAdsConfig } from './adsConfig'
import type { PromoArtName } from './promoPictures'

/** The content of an ad slot. */
export interface AdCreative {
  /** `place`: a card between the people in the deck, which renders it itself. */
  kind: 'card' | 'banner' | 'place'
  source: AdSource
  art: PromoArtName
  /** Shown if the picture can't be loaded. */
  fallback: LucideIcon
  tone?: 'brand' | 'gold' | 'info'
  title: string
  body?: string
  cta?: string
  brand?: string
  /** Replaces `art`. */
  photo?: string
  onClick?: () => void
}

export function partnerSiteUrl(slot: string, site = adSettings.partnerSite): string {
  const url = new URL(site)
  url.searchParams.set('utm_source', 'kivora')
  url.searchParams.set('utm_medium', 'ad')
  url.searchParams.set('utm_campaign', slot)
  return url.href
}

export const openPartnerSite = (slot: string, site?: string): void => void openExternally(partnerSiteUrl(slot, site))

export const partnerBanner = (slot: string, t: Translate): AdCreative => ({
  kind: 'banner',
  source: 'house',
  art: 'fendra',
  fallback: Info,
  title: t('ads.dock.fendra.title'),
  onClick: () => openPartnerSite(slot),
})

const partnerCard = (slot: string, t: Translate): AdCreative => ({
  ...partnerBanner(slot, t),
  kind: 'card',
  tone: 'info',
  title: t('ads.promo.fendra.title'),
  body: t('ads.promo.fendra.body'),
  cta: t('ads.promo.fendra.cta'),
})

const partnerPlace = (slot: string, t: Translate): AdCreative => ({
  ...partnerCard(slot, t),
  kind: 'place',
  brand: t('ads.deck.fendra.brand'),
  title: t('ads.deck.fendra.title'),
})

const inviteBar = (_: string, t: Translate): AdCreative => ({
  kind: 'banner',
  source: 'house',
  art: 'spark',
  fallback: Gift,
  title: t('ads.house.invite.bar'),
  onClick: openInviteSheet,
})

/** Only in versions of the app without the map. */
const bannerWithoutMap = (slot: string, t: Translate) => (getFlavor().around ? null : partnerBanner(slot, t))

const HOUSE: Record<string, (slot: string, t: Translate) => AdCreative | null> = {
  'around.promo.slide': partnerCard,
  'explore.bento': partnerCard,
  'around.deck': partnerPlace,
  'messages.list.inline': inviteBar,
  'around.dock': inviteBar,
  'explore.search.results': bannerWithoutMap,
  'ranking.footer': bannerWithoutMap,
  'missions.footer': bannerWithoutMap,
  'sounds.list.inline': bannerWithoutMap,
  'notifications.feed.inline': bannerWithoutMap,
  'profile.page.peers.above': partnerBanner,
}

/** An advertiser that the server names for a slot replaces the partner, with all texts, the picture and the address. */
function parseAdvertiser(slot: string, settings: unknown): Partial<AdCreative> | null {
  const { site, photo, ...texts } = fieldsOf(fieldsOf(settings).advertiser)
  const readLocalText = (text: unknown) => textOf(fieldsOf(text)[getLocale()]) ?? undefined
  const [title, address] = [readLocalText(texts.title), textOf(site)]
  if (!title || !address || !/^https?:\/\/\w/.test(address)) return null
  const [brand, body, cta] = [texts.brand, texts.body, texts.cta].map(readLocalText)
  return { title, brand, body, cta, photo: textOf(photo) ?? undefined, onClick: () => openPartnerSite(slot, address) }
}

/** The app's own ad for a slot; null if the slot is disabled or has none. */
export function houseCreative(slot: string, t: Translate, config: Pick<AdsConfig, 'enabled' | 'params'>): AdCreative | null {
  const creative = (config.enabled[slot] && HOUSE[slot]?.(slot, t)) || null
  return creative?.art === 'fendra' ? { ...creative, ...parseAdvertiser(slot, config.params[slot]) } : creative
}

export const withAdClickTracking = (slot: string, creative: AdCreative): AdCreative => ({
  ...creative,
  onClick: () => {
    recordAdEvent(slot, 'click', creative.source)
    creative.onClick?.()
  },
})

/**
 * The creative for an ad slot. Each creative that was shown in `box` counts as one impression. For components that render the creative
 * themselves; `AdSlot` does both.
 */
export function useAdSlot(slot: string, box: RefObject<Element | null>): AdCreative | null {
  const t = useT()
  const config = useAdsConfig()
  const found = houseCreative(slot, t, config)
  const creative = found && (found.source === 'house' || !config.gold) ? withAdClickTracking(slot, found) : null
  const shown = creative && [slot, creative.kind, creative.art, creative.title].join()
  useImpression(box, shown, () => recordAdEvent(slot, 'impression', creative?.source))
  return creative
}
