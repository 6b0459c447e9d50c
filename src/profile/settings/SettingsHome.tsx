/*
 * Shows the settings home as groups of links whose hints and badges summarize the current state,
 * or the search results while something is typed. Each group reads its own stores, so only the
 * search text and the open sheet are kept in `SettingsHome`. Rows either navigate by themselves or
 * report a sheet through `onOpen`, and search results take the same two ways. The dots on the
 * headings come from the shared attention list, which each `Group` filters by its name. On
 * mounting, the screen also starts the ticket updates that the help group shows.
 */
import {
  Activity,
  Bell,
  Compass,
  Database,
  HeartHandshake,
  Info,
  LifeBuoy,
  LockKeyhole,
  MessageCircle,
  Palette,
  Scale,
  ShieldAlert,
  ShieldCheck,
  UserRound,
} from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { useLegalSheet } from '#/account/legal/legalSheetStore'
import { PRIVACY, usePrivacyStore } from '#/account/privacyStore'
import type { SettingsEntry, SettingsSheet } from '#/account/settingRow'
import { useSettingsStore } from '#/account/settingsStore'
import { useIsSettingPending } from '#/account/settingsSync'
import { hasAccountNotes, openWarnings } from '#/core/access/accountNotices'
import { useAccountStore } from '#/core/access/accountStore'
import { useFlavor } from '#/core/access/flavor'
import { useNow } from '#/core/clock/useNow'
import { useAttentionStore } from '#/core/device/attentionStore'
import { usePermission } from '#/core/device/permissions'
import { localizeDigits } from '#/core/i18n/format'
import { useDigits, useLocale, useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { formatDay } from '#/core/text/dates'
import { useHiddenCardText } from '#/discovery/hiddenCard'
import { daysUntil, HOUR } from '#/lib/time'
import { type AttentionItem, useAttention } from '#/notifications/attention'
import { NOTIF_CHANNEL_ORDER } from '#/notifications/channels'
import { useNotificationsStore } from '#/notifications/notificationsStore'
import { useActivities } from '#/people/activityLog'
import { ExploreFilterSheet } from '#/posts/feed/ExploreFilterSheet'
import { activeFilterCount, useExploreSettings } from '#/posts/feed/exploreSettings'
import { CrownArt } from '#/rewards/CrownArt'
import { useCardBatch } from '#/rewards/useCardBatch'
import { useGoldEnd } from '#/rewards/wallet/useGoldEnd'
import { useBalances, useWalletStore } from '#/rewards/walletStore'
import { listenForTickets } from '#/safety/support/ticketNews'
import { loadTickets } from '#/safety/support/ticketsApi'
import { useTicketsStore } from '#/safety/support/ticketsStore'
import { cn } from '#/ui/kit/cn'
import { DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { SearchInput } from '#/ui/kit/fields/SearchInput'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Screen } from '#/ui/kit/screens/Screen'
import { useScrollRestoration } from '#/ui/kit/scrolling/useScrollRestoration'
import { TONES } from '#/ui/kit/tones'
import { useBackClose } from '#/ui/navigation/backStack'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useAppVersion } from '#/updates/runningApp'
import { AccountSheet } from './account/AccountSheet'
import { IdentityCard } from './IdentityCard'
import { SettingsSearchResults } from './SettingsSearchResults'
import { searchSettings } from './settingsIndex'

const ICON_SIZE = 19
/** From this number on, the remaining cards are shown. */
const FEW_CARDS = 3

/** Links to all settings screens, and a search. */
export function SettingsHome() {
  const t = useT()
  const navigate = useNavigate()
  // The feed settings exist only with `social`. Their row in `App` and their search entry are
  // removed separately, so both conditions have to stay the same.
  const { social } = useFlavor()
  const [query, setQuery] = useState('')
  // One value for both sheets, so they can't be open together. `legal` never gets in here, because
  // that sheet has a store of its own.
  const [sheet, setSheet] = useState<SettingsSheet | null>(null)
  const closeSheet = () => setSheet(null)
  // While there is text in the search, going back clears it instead of leaving the screen. This
  // looks at the untrimmed text, whereas the results need more than spaces: with two spaces typed,
  // the groups stay visible and going back first empties the field.
  useBackClose(query !== '', () => setQuery(''))

  // Runs after mounting and not while rendering, because these calls act on state that is shared
  // beyond this screen. `getState()` reaches the store actions without subscribing the component
  // to those stores.
  useEffect(() => {
    useAttentionStore.getState().seeNews()
    useWalletStore.getState().roll()
    listenForTickets()
  }, [])
  // Tickets that are already in the store aren't requested again, since `||` stops at a true
  // `ready`. `Help` takes its number of open tickets from the same store.
  useLoad(() => useTicketsStore.getState().ready || loadTickets(), [])

  // The single place that decides where a sheet lives, used by the rows as well as the search
  // results. A new kind of sheet would be stored in `sheet` and also needs its element in the
  // markup below.
  function openSheet(next: SettingsSheet): void {
    if (next === 'legal') useLegalSheet.getState().show('index')
    else setSheet(next)
  }
  // The search is cleared first, so the groups are back behind an opened sheet. An entry leads
  // either to a sheet or to a route. For a route, its id is added for the target screen: `paused`
  // with `/settings/privacy` would give `/settings/privacy?focus=paused`. The ids therefore have
  // to match those of the rows there.
  function openSearchResult({ id, to }: SettingsEntry): void {
    setQuery('')
    if ('sheet' in to) openSheet(to.sheet)
    else navigate(`${to.route}?focus=${id}`)
  }

  return (
    <Screen
      ref={useScrollRestoration()}
      title={t('me.settings')}
      bar={<SearchInput label={t('settings.search')} value={query} onChange={setQuery} />}
    >
      {query.trim() ? (
        <SettingsSearchResults results={searchSettings(query, t).filter(({ id }) => social || id !== 'feed')} onPick={openSearchResult} />
      ) : (
        <>
          <IdentityCard />
          <You onOpen={openSheet} />
          <Money />
          <App onOpen={openSheet} />
          <Look />
          <Help onOpen={openSheet} />
          <Foot />
        </>
      )}
      <AccountSheet open={sheet === 'account'} onClose={closeSheet} />
      <ExploreFilterSheet open={sheet === 'feed'} onClose={closeSheet} />
    </Screen>
  )
}

/**
 * The sheets are rendered by `SettingsHome`, so a section only says which one it wants.
 */
interface Opens {
  onOpen: (sheet: SettingsSheet) => void
}

/** Rows under a heading. The heading has a dot while one of them needs the user's attention. */
function Group({ title, of, children }: { title: string; of?: AttentionItem['group']; children: ReactNode }) {
  const t = useT()
  const num = useNum()
  // `of` must be spelled like the group in the attention list. `Look` passes none, so no item that
  // names a group gives it a dot.
  const items = useAttention().items.filter(({ group }) => group === of)
  // Adds up only what the user has to act on. With an `act` item of 2 and another item of 5, the
  // dot is red and its label says 2. With only the other item the sum is 0, and the dot becomes a
  // warning whose label has no number. Without items there is no dot.
  const act = items.filter(({ level }) => level === 'act').reduce((sum, { n }) => sum + n, 0)
  return (
    <ListGroup
      title={
        <span className="inline-flex items-center gap-2">
          {title}
          {items.length > 0 && (
            <span
              role="img"
              aria-label={act ? t('attn.aria.act', { n: num(act) }) : t('attn.aria.know')}
              className={cn(TONES[act ? 'danger' : 'warning'], 'size-2 rounded-full bg-tone')}
            />
          )}
        </span>
      }
    >
      {children}
    </ListGroup>
  )
}

function You({ onOpen }: Opens) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const messageFrom = usePrivacyStore((privacy) => privacy.messageFrom)
  const waits = useIsSettingPending(PRIVACY.messageFrom)
  // The hint of the privacy row has an order: a hidden card comes first, then a pending message
  // permission, and only then who may write. `??` is enough, because `hidden` holds a text key
  // when there is something to say.
  const hidden = useHiddenCardText()
  // The number of activities only selects the hint: zero gets its own text instead of “0”.
  const entries = useActivities().length
  return (
    <Group title={t('settings.group.you')} of="you">
      <ListRow
        icon={<UserRound size={ICON_SIZE} />}
        title={t('account.title')}
        wrap
        hint={t('settings.account.hint')}
        onClick={() => onOpen('account')}
      />
      <StandingRow />
      <ListRow
        icon={<Activity size={ICON_SIZE} />}
        tone="love"
        title={t('activity.title')}
        wrap
        hint={entries ? t('activity.hint', { n: num(entries) }) : t('activity.hint.none')}
        onClick={() => navigate('/settings/activity')}
      />
      <ListRow
        icon={<LockKeyhole size={ICON_SIZE} />}
        tone="success"
        title={t('settings.row.privacy')}
        wrap
        hint={t(hidden ?? (waits ? 'privacy.waits' : 'settings.privacy.hint'), { who: t(`privacy.messageFrom.${messageFrom}`) })}
        onClick={() => navigate('/settings/privacy')}
      />
      <ListRow
        icon={<ShieldCheck size={ICON_SIZE} />}
        title={t('settings.row.security')}
        wrap
        hint={t('settings.security.hint')}
        onClick={() => navigate('/settings/security')}
      />
    </Group>
  )
}

/** Shows only if the account has sanctions or notices from the moderators. */
function StandingRow() {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const { sanctions, notices } = useAccountStore()
  // The number of active sanctions comes from the attention list, so it agrees with the dot on the
  // heading. If the list has no such item, it is 0.
  const active = useAttention().items.find(({ id }) => id === 'sanction')?.n ?? 0
  const unread = openWarnings(notices).length
  // Old notes are enough to keep the row, even if nothing is active or unread. The check comes
  // after the hooks, which must run in each render.
  if (!hasAccountNotes(sanctions, notices)) return null
  // The most serious case wins: active limits, then open warnings, then a text about the past.
  // With no active sanction and two open warnings, the hint says 2, the tone stays `success` and
  // there is no badge. The badge compares with 0 so that it gets `false`, not the number 0.
  const hint = active
    ? t('settings.status.limited', { n: num(active) })
    : unread
      ? t('settings.status.notices', { n: num(unread) })
      : t('settings.status.past')
  return (
    <ListRow
      id="accountStatus"
      icon={<ShieldAlert size={ICON_SIZE} />}
      tone={active ? 'danger' : 'success'}
      title={t('account.status')}
      wrap
      hint={hint}
      badge={active > 0 && num(active)}
      badgeTone="danger"
      onClick={() => navigate('/settings/account')}
    />
  )
}

function Money() {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const navigate = useNavigate()
  const gold = useWalletStore((wallet) => wallet.gold)
  const balances = useBalances()
  const until = useGoldEnd()
  // The time is refreshed while the screen stays open, so the badge with the remaining days
  // doesn't keep the value of the first render.
  const now = useNow(HOUR, until)
  // Gold with an end shows its date, gold without an end says that it doesn't expire, and no gold
  // says that it is off. Only the first case has a badge with days.
  const goldHint = until ? t('settings.gold.until', { date: formatDay(until, locale) }) : t(gold ? 'sgold.noExpiry' : 'settings.gold.off')
  return (
    <Group title={t('settings.group.money')} of="money">
      <ListRow
        icon={<CrownArt size={24} />}
        tone="gold"
        title={t('settings.row.gold')}
        wrap
        hint={goldHint}
        badge={until !== null && t('settings.gold.days', { n: num(daysUntil(until, now)) })}
        badgeTone="gold"
        onClick={() => navigate('/settings/gold')}
      />
      <ListRow
        icon={<DiamondArt size={24} />}
        tone="diamond"
        title={t('me.wallet')}
        wrap
        hint={t('settings.wallet.hint', { d: num(balances.gem), c: num(balances.coin) })}
        onClick={() => navigate('/settings/wallet')}
      />
      <ListRow
        icon={<HeartHandshake size={ICON_SIZE} />}
        tone="love"
        title={t('settings.sponsor.title')}
        wrap
        hint={t('settings.sponsor.hint')}
        onClick={() => navigate('/settings/sponsor')}
      />
    </Group>
  )
}

/**
 * `prompt` is included because a permission that hasn't been decided isn't available yet either.
 */
const MISSING = ['denied', 'blocked', 'prompt']

function App({ onOpen }: Opens) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const { channels, quietOn } = useNotificationsStore()
  const filters = activeFilterCount(useExploreSettings())
  const { social } = useFlavor()
  const states = [usePermission('camera').state, usePermission('microphone').state]
  // With the camera `granted` and the microphone at `prompt`, this is 1, so the row turns to a
  // warning with the badge 1. A state that is neither in `MISSING` nor `granted` isn't counted,
  // but it also prevents the hint that everything is on, and the row then has no hint.
  const missing = states.filter((state) => MISSING.includes(state)).length
  // Both numbers are counted over `NOTIF_CHANNEL_ORDER`, so the first can't exceed the second.
  // Quiet hours select another text but don't change the numbers.
  const kinds = { on: num(NOTIF_CHANNEL_ORDER.filter((id) => channels[id]).length), all: num(NOTIF_CHANNEL_ORDER.length) }
  return (
    <Group title={t('settings.group.app')} of="app">
      <ListRow
        icon={<Bell size={ICON_SIZE} />}
        tone="warning"
        title={t('settings.row.notif')}
        wrap
        hint={t(quietOn ? 'settings.notif.hintQuiet' : 'settings.notif.hint', kinds)}
        onClick={() => navigate('/settings/notifications')}
      />
      <ListRow
        icon={<MessageCircle size={ICON_SIZE} />}
        title={t('settings.row.chat')}
        wrap
        hint={t('settings.chat.hint')}
        onClick={() => navigate('/messages/settings')}
      />
      {social && (
        <ListRow
          icon={<Compass size={ICON_SIZE} />}
          tone="diamond"
          title={t('settings.row.feed')}
          wrap
          hint={filters ? t('explore.set.dirty', { n: num(filters) }) : t('settings.feed.hint')}
          onClick={() => onOpen('feed')}
        />
      )}
      <ListRow
        icon={<ShieldCheck size={ICON_SIZE} />}
        tone={missing ? 'warning' : 'success'}
        title={t('settings.perms.title')}
        wrap
        hint={missing ? t('settings.perms.missing') : states.every((state) => state === 'granted') && t('settings.perms.allOn')}
        badge={missing > 0 && num(missing)}
        badgeTone="warning"
        onClick={() => navigate('/settings/permissions')}
      />
    </Group>
  )
}

/**
 * The hint joins the theme with the language. The language's name is written in that language and
 * doesn't go through `t`, so it reads the same whichever language is set. Any locale except `fa`
 * is shown as English, so another one would need its own case here.
 */
function Look() {
  const t = useT()
  const locale = useLocale()
  const navigate = useNavigate()
  const theme = useSettingsStore((settings) => settings.theme)
  return (
    <Group title={t('settings.group.look')}>
      <ListRow
        icon={<Palette size={ICON_SIZE} />}
        tone="diamond"
        title={t('settings.look.title')}
        wrap
        hint={`${t(`me.theme.${theme}`)} · ${locale === 'fa' ? 'فارسی' : 'English'}`}
        onClick={() => navigate('/settings/look')}
      />
      <ListRow
        icon={<Database size={ICON_SIZE} />}
        title={t('settings.storage.title')}
        wrap
        hint={t('settings.storage.hint')}
        onClick={() => navigate('/settings/storage')}
      />
    </Group>
  )
}

function Help({ onOpen }: Opens) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  // Uses the total from the store's `meta` and doesn't count a list of tickets. At 0 the row shows
  // its general hint and no badge.
  const tickets = useTicketsStore(({ meta }) => meta.openTotal)
  return (
    <Group title={t('settings.group.help')} of="help">
      <ListRow
        icon={<LifeBuoy size={ICON_SIZE} />}
        tone="success"
        title={t('support.title')}
        wrap
        hint={tickets ? t('settings.support.open', { n: num(tickets) }) : t('settings.support.hint')}
        badge={tickets > 0 && num(tickets)}
        badgeTone="success"
        onClick={() => navigate('/settings/support')}
      />
      <ListRow
        icon={<Scale size={ICON_SIZE} />}
        tone="warning"
        title={t('settings.row.legal')}
        wrap
        hint={t('settings.legal.hint')}
        onClick={() => onOpen('legal')}
      />
      <ListRow
        icon={<Info size={ICON_SIZE} />}
        title={t('settings.about.title')}
        wrap
        hint={t('settings.about.hint')}
        onClick={() => navigate('/settings/about')}
      />
    </Group>
  )
}

function Foot() {
  const t = useT()
  const num = useNum()
  const digits = useDigits()
  const locale = useLocale()
  const { version, build } = useAppVersion()
  // The line about cards appears only if they are limited and no more than `FEW_CARDS` are left:
  // with 4 left there is none, with 3 there is. If a refill time is known, its minutes are shown
  // instead of the number of cards.
  const { isFree, left, refillMinutes } = useCardBatch()
  return (
    <footer className="tiny text-center text-ink-faint">
      <p>{t('settings.version', { v: localizeDigits(version, locale), b: digits(build) })}</p>
      <p>{t('settings.madeIn')}</p>
      {!isFree && left <= FEW_CARDS && (
        <p className="mt-1">
          {refillMinutes === null ? t('settings.cardsLeft', { n: num(left) }) : t('wallet.batch.refill', { n: num(refillMinutes) })}
        </p>
      )}
    </footer>
  )
}
