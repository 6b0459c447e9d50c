/*
 * Builds the privacy settings page from sections that get no props: each reads the stores it
 * needs, so a switch moved in one section also updates the others that read the same value. Most
 * switches write straight to the privacy store. The city is different, because it is part of the
 * place in the profile store and travels through `placeValue`. Changes can stay pending for a
 * while, and several texts then say so instead of describing the new value as if it already
 * applied. Hiding the city also starts an asynchronous offer to remove it from posts, which checks
 * the current state again before it asks.
 */
import {
  Cake,
  Crown,
  EyeOff,
  Fingerprint,
  Globe,
  Hourglass,
  type LucideIcon,
  MapPin,
  MapPinned,
  MessageCircle,
  PauseCircle,
  Phone,
  Ruler,
  ScrollText,
  ShieldAlert,
  Trash2,
  Wifi,
} from 'lucide-react'
import { useState } from 'react'
import { chosenCity } from '#/account/chosenCity'
import { useLegalSheet } from '#/account/legal/legalSheetStore'
import { MESSAGE_FROM_OPTIONS, PRIVACY, usePrivacyStore } from '#/account/privacyStore'
import { useProfileStore } from '#/account/profileStore'
import { placeValue } from '#/account/profileValues'
import { SharedSwitch } from '#/account/SharedSwitch'
import { useIsSettingPending } from '#/account/settingsSync'
import { PlacePicker } from '#/account/setup/PlacePicker'
import { PLACE_MODE_LABELS } from '#/account/setup/profileLabels'
import { useIsCardOutdated } from '#/account/useIsCardOutdated'
import { localizeDigits } from '#/core/i18n/format'
import { useLocale, useNum, usePick, useT } from '#/core/i18n/hooks'
import { useIsDelayed } from '#/core/net/writing/useIsDelayed'
import { isGuest, useSessionStore } from '#/core/session/sessionStore'
import type { City } from '#/core/text/cities'
import { formatDay } from '#/core/text/dates'
import { useHiddenCardText } from '#/discovery/hiddenCard'
import { orElse } from '#/lib/rethrowBug'
import { findPostsIn, removePlaces } from '#/posts/hiddenCity'
import { showGoldLimit } from '#/rewards/wallet/showGoldLimit'
import { useWalletStore } from '#/rewards/walletStore'
import { BlockedRow } from '#/safety/blocks/BlockedRow'
import { useBlockedLoaded, useBlockedPeople } from '#/safety/blocks/blockedPeople'
import { useBlockedList } from '#/safety/blocks/useBlockedList'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { Screen } from '#/ui/kit/screens/Screen'
import { useScrollRestoration } from '#/ui/kit/scrolling/useScrollRestoration'
import { useConfirm } from '#/ui/kit/sheets/useConfirm'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { DeleteAccountSheet } from './account/DeleteAccountSheet'
import { MutedPeople } from './MutedPeople'

const ICON_SIZE = 19

/** Settings for the data that others see, and for the people who may contact the user. */
export function PrivacyScreen() {
  const t = useT()
  // The row below only opens the sheet. Nothing is deleted from this component, so closing the
  // sheet needs no undo.
  const [deleting, setDeleting] = useState(false)
  // Changes only the hint of the delete row. Guests get the same row and the same sheet.
  const guest = useSessionStore(isGuest)
  return (
    <Screen ref={useScrollRestoration()} title={t('settings.row.privacy')}>
      <p className="px-1 text-ink-muted">{t('privacy.intro')}</p>
      <CardSummary />
      <CardDetails />
      <PrivateDetails />
      <MessagePermission />
      <Discoverability />
      <Location />
      <AccountStatus />
      <BlockedPeople />
      <MutedPeople />
      <Consent />
      <ListGroup title={t('privacy.danger')} hint={t('privacy.contact')}>
        <ListRow
          id="delete"
          icon={<Trash2 size={ICON_SIZE} />}
          danger
          title={t('privacy.delete')}
          hint={t(guest ? 'del.guest' : 'privacy.delete.hint')}
          onClick={() => setDeleting(true)}
        />
      </ListGroup>
      <DeleteAccountSheet open={deleting} onClose={() => setDeleting(false)} />
    </Screen>
  )
}

/** A summary of what the user's card shows and hides. */
function CardSummary() {
  // Either one notice that the whole card is hidden, or one chip for each detail, struck through
  // if others can't see it.
  const t = useT()
  const { showAge, showOnline, paused } = usePrivacyStore()
  // Depends on the mode alone, like the switch in `CityRow`. A stored `cityId` doesn't count while
  // the mode is `off`, because the id is kept when the city is hidden.
  const hasCity = useProfileStore((profile) => profile.place.mode !== 'off')
  const hidden = useHiddenCardText()
  const isOutdated = useIsCardOutdated()
  // A hidden card replaces the chips, since single details mean little when the card isn't shown
  // at all. The hooks above have to stay above this return, because React needs the same hooks in
  // the same order on each render. The second line appears only if the pause is the reason given:
  // with `paused` on but another text in `hidden`, just the heading is shown.
  if (hidden)
    return (
      <div role="status" className="flex items-center gap-3 rounded-card bg-love-soft p-4">
        <IconTile tone="love">
          <PauseCircle size={ICON_SIZE} />
        </IconTile>
        <div>
          <p className="h3">{t(hidden)}</p>
          {paused && hidden === 'privacy.paused.on' && <p className="small text-ink-muted">{t('privacy.paused.on.sub')}</p>}
        </div>
      </div>
    )
  // The name can't be hidden here, so its chip is fixed to true. For example, with `showAge` off,
  // mode `manual` and `showOnline` on, the age is struck through and the other three are
  // highlighted. A new chip needs an entry here, its id in the list below and a `privacy.chip.`
  // text.
  const chips = { name: true, age: showAge, city: hasCity, online: showOnline }
  return (
    <Card className="p-4">
      <h2 className="small pb-2 font-bold text-ink-muted">{t('privacy.chips.head')}</h2>
      <ul className="flex flex-wrap gap-2">
        {(['name', 'age', 'city', 'online'] as const).map((id) => (
          <li
            key={id}
            className={cn(
              'small rounded-full px-3.5 py-1 transition-colors duration-200',
              chips[id] ? 'bg-brand-soft font-medium text-brand' : 'bg-fill text-ink-faint',
            )}
          >
            {chips[id] ? t(`privacy.chip.${id}`) : <s>{t(`privacy.chip.${id}`)}</s>}
          </li>
        ))}
      </ul>
      {isOutdated && <p className="small pt-2 text-ink-muted">{t('privacy.waits')}</p>}
    </Card>
  )
}

/**
 * For each `SharedSwitch`, the `setting`, the checked value and the setter must belong to the same
 * field, as the switch receives them separately. `CityRow` stands among them but is built
 * differently, because the city isn't a field of the privacy store.
 */
function CardDetails() {
  const t = useT()
  const privacy = usePrivacyStore()
  return (
    <ListGroup title={t('privacy.shown')}>
      <SharedSwitch
        setting={PRIVACY.showAge}
        id="showAge"
        icon={<Hourglass size={ICON_SIZE} />}
        title={t('privacy.showAge')}
        hint={t('privacy.showAge.sub')}
        checked={privacy.showAge}
        onChange={privacy.setShowAge}
      />
      <SharedSwitch
        setting={PRIVACY.showBirthday}
        id="showBirthday"
        icon={<Cake size={ICON_SIZE} />}
        tone="love"
        title={t('privacy.showBirthday')}
        hint={t('privacy.showBirthday.sub')}
        checked={privacy.showBirthday}
        onChange={privacy.setShowBirthday}
      />
      <SharedSwitch
        setting={PRIVACY.showOnline}
        id="showOnline"
        icon={<Wifi size={ICON_SIZE} />}
        tone="success"
        title={t('privacy.showOnline')}
        hint={t('privacy.showOnline.sub')}
        checked={privacy.showOnline}
        onChange={privacy.setShowOnline}
      />
      <CityRow />
      <SharedSwitch
        setting={PRIVACY.showDistance}
        id="showDistance"
        icon={<Ruler size={ICON_SIZE} />}
        tone="diamond"
        title={t('privacy.showDistance')}
        hint={t('privacy.showDistance.sub')}
        checked={privacy.showDistance}
        onChange={privacy.setShowDistance}
      />
    </ListGroup>
  )
}

/** Turning it off hides the city. Turning it on shows the same city again, or asks for one. */
function CityRow() {
  const t = useT()
  const pick = usePick()
  const num = useNum()
  // Gives the city's name for the hint and the id for the post search. It can be missing, and then
  // the hint falls back to the general text and no removal is offered.
  const city = useProfileStore(chosenCity)
  const { place, setPlace } = useProfileStore()
  const [picking, setPicking] = useState(false)
  const waits = useIsDelayed(placeValue.useIsPending())

  // `ask` resolves with the user's answer, and `question` is the element that shows it. It must
  // stay in the returned markup, or `offerRemoval` would wait for a question nobody sees.
  const [ask, question] = useConfirm()

  // Hiding the city changes only the mode and keeps `cityId`, which is what lets the next tap
  // bring the same city back: `manual` becomes `off`, then `manual` again with the same id. An
  // earlier mode isn't remembered, so turning it on this way gives `manual`. Without an id only
  // the picker opens, and the switch stays off until a place with another mode is stored.
  function setCityShown(on: boolean): void {
    // Without a chosen city there is nothing to show.
    if (on && !place.cityId) setPicking(true)
    else setPlace({ ...place, mode: on ? 'manual' : 'off' })
    // `city` comes from the render before the change, so it still names the city that was just
    // hidden. The offer runs in the background and doesn't hold up the switch.
    if (!on && city) void offerRemoval(city)
  }

  // Sends the change, looks for posts that still show the city, then asks about them. It ends
  // silently if there are none, if the user has left the screen or if the city is shown again.
  async function offerRemoval({ id, name }: City): Promise<void> {
    // Has to be called before the first `await`, so that the later check refers to the screen
    // where the user tapped the switch.
    const isStillHere = guardNavigation()
    // The server then hides it on posts that follow the profile, and only the others are left.
    await placeValue.send()
    // The fallback is an empty list, which ends the offer in the check below just as if no posts
    // had been found. That check reads the mode with `getState()`, because the `place` of this
    // closure dates from before the wait.
    const posts = await findPostsIn(id).catch(orElse([]))
    // The user may have turned it on again.
    if (!posts.length || !isStillHere() || useProfileStore.getState().place.mode !== 'off') return
    const title = t('privacy.posts.city', { city: pick(name) })
    // The number in the question and the posts that get removed from the city come from the same
    // search, so the user agrees to exactly this list. Any other answer leaves the posts as they
    // are.
    if (await ask({ title, text: t('privacy.posts.city.sub', { n: num(posts.length) }), confirm: t('privacy.posts.city.yes') }))
      removePlaces(posts)
  }
  return (
    <>
      <ListRow
        id="showCity"
        icon={<MapPin size={ICON_SIZE} />}
        title={t('privacy.showCity')}
        hint={
          waits ? t('privacy.waits') : t(city ? 'privacy.showCity.city' : 'privacy.showCity.sub', { city: city ? pick(city.name) : '' })
        }
        wrap
        checked={place.mode !== 'off'}
        onChange={setCityShown}
      />
      <PlacePicker open={picking} onClose={() => setPicking(false)} />
      {question}
    </>
  )
}

/**
 * Facts that others don't get to see. Two rows are fixed, and the birthday joins them as the first
 * row only while it is really hidden.
 */
function PrivateDetails() {
  const t = useT()
  // Otherwise friends are notified of the birthday.
  const isBirthdayOff = usePrivacyStore(({ showBirthday }) => !showBirthday)
  // A change that is still pending doesn't count as hidden yet: with the switch off there are two
  // rows while it waits and three afterwards. The hook stands on the left of `&&` on purpose,
  // since on the right it would be skipped in some renders.
  const hidesBirthday = !useIsSettingPending(PRIVACY.showBirthday) && isBirthdayOff
  // The cast keeps the optional entry a tuple, which would otherwise be inferred as a plain array
  // inside the spread. The titles also serve as React keys, so they must differ from each other.
  const facts: [Icon: LucideIcon, title: string, value: string][] = [
    ...(hidesBirthday ? [[Cake, t('setup.review.row.birth'), t('setup.review.hidden')] as [LucideIcon, string, string]] : []),
    [Phone, t('privacy.phone'), t('setup.review.never')],
    [Fingerprint, t('setup.review.row.exact'), t('setup.review.never')],
  ]
  return (
    <ListGroup title={t('privacy.never')}>
      {facts.map(([Icon, title, value]) => (
        <ListRow key={title} icon={<Icon size={ICON_SIZE} />} tone="success" title={title} value={value} />
      ))}
    </ListGroup>
  )
}

function MessagePermission() {
  const t = useT()
  const { messageFrom, setMessageFrom } = usePrivacyStore()
  // The control shows the new choice at once, but the hint explains it only when it is no longer
  // pending. Each value in `MESSAGE_FROM_OPTIONS` needs two texts, one for its label and one
  // ending in `.hint`.
  const waits = useIsSettingPending(PRIVACY.messageFrom)
  return (
    <ListGroup title={t('privacy.reach')}>
      <div data-row="messageFrom" className="kv-focusable flex flex-col gap-3 p-3">
        <div className="flex items-center gap-3">
          <IconTile>
            <MessageCircle size={ICON_SIZE} />
          </IconTile>
          <div>
            <h3 className="h3">{t('privacy.messageFrom')}</h3>
            <p className="tiny text-ink-muted">{t(waits ? 'privacy.waits' : `privacy.messageFrom.${messageFrom}.hint`)}</p>
          </div>
        </div>
        <Segmented
          label={t('privacy.messageFrom')}
          value={messageFrom}
          onChange={setMessageFrom}
          options={MESSAGE_FROM_OPTIONS.map((value) => ({ value, label: t(`privacy.messageFrom.${value}`) }))}
        />
      </div>
    </ListGroup>
  )
}

function Discoverability() {
  const t = useT()
  const { paused, setPaused, invisible, setInvisible, showOnWeb, setShowOnWeb } = usePrivacyStore()
  // Being invisible needs gold. The switch shows `gold && invisible`, so a stored `true` looks off
  // without gold and is on again once gold is back. Without gold, a tap only calls `showGoldLimit`
  // and leaves the stored value alone.
  const gold = useWalletStore((wallet) => wallet.gold)
  return (
    <ListGroup title={t('privacy.found')}>
      <SharedSwitch
        setting={PRIVACY.paused}
        id="paused"
        icon={<PauseCircle size={ICON_SIZE} />}
        tone={paused ? 'love' : 'brand'}
        title={t('privacy.paused')}
        hint={t(paused ? 'privacy.paused.on.sub' : 'privacy.paused.sub')}
        checked={paused}
        onChange={setPaused}
      />
      <SharedSwitch
        setting={PRIVACY.invisible}
        id="invisible"
        icon={gold ? <EyeOff size={ICON_SIZE} /> : <Crown size={ICON_SIZE} />}
        tone="gold"
        title={t('privacy.invisible')}
        hint={t(gold ? 'privacy.invisible.sub' : 'privacy.invisible.gold')}
        checked={gold && invisible}
        onChange={(on) => (gold ? setInvisible(on) : showGoldLimit('privacy'))}
      />
      <SharedSwitch
        setting={PRIVACY.showOnWeb}
        id="showOnWeb"
        icon={<Globe size={ICON_SIZE} />}
        tone="diamond"
        title={t('privacy.web')}
        hint={t(showOnWeb ? 'privacy.web.sub' : 'privacy.web.off.sub')}
        checked={showOnWeb}
        onChange={setShowOnWeb}
      />
    </ListGroup>
  )
}

function Location() {
  const t = useT()
  const pick = usePick()
  const navigate = useNavigate()
  // The row shows the name of the chosen city, or the label of the mode if there is none. The
  // place is only displayed here, and a tap leads to the profile settings to change it.
  const city = useProfileStore(chosenCity)
  const mode = useProfileStore((profile) => profile.place.mode)
  return (
    <ListGroup title={t('privacy.location')}>
      <ListRow
        icon={<MapPinned size={ICON_SIZE} />}
        title={t('profile.row.place')}
        hint={city ? pick(city.name) : t(PLACE_MODE_LABELS[mode])}
        wrap
        value={t('me.edit')}
        onClick={() => navigate('/settings/profile')}
      />
      <ListRow
        icon={<ScrollText size={ICON_SIZE} />}
        tone="success"
        title={t('privacy.locationPolicy')}
        hint={t('privacy.locationPolicy.hint')}
        onClick={() => useLegalSheet.getState().show('location')}
      />
    </ListGroup>
  )
}

/**
 * A plain link that is present for every account, unlike `StandingRow` on the settings home, which
 * hides itself when there is nothing to report.
 */
function AccountStatus() {
  const t = useT()
  const navigate = useNavigate()
  return (
    <ListGroup title={t('account.status')}>
      <ListRow
        icon={<ShieldAlert size={ICON_SIZE} />}
        title={t('account.status')}
        hint={t('account.status.hint')}
        onClick={() => navigate('/settings/account')}
      />
    </ListGroup>
  )
}

/**
 * An empty list can mean three things, and their order matters. If the list is known, nobody is
 * blocked, even when a later load has failed. If it isn't known and loading failed, a row offers
 * another try. Otherwise a placeholder is shown. The joined ids in `data-fresh` change whenever a
 * row goes, for example from `a,b,c` to `b,c`.
 */
function BlockedPeople() {
  const t = useT()
  const people = useBlockedList()
  const { failed, load } = useBlockedPeople()
  const isKnown = useBlockedLoaded()
  return (
    // The second tap on “Unblock” would otherwise unblock the next person, who has moved up.
    <div data-fresh={people.map(({ id }) => id).join()}>
      <ListGroup id="blocked" title={t('privacy.blocked')}>
        {!people.length &&
          (isKnown ? (
            <ListRow title={t('privacy.blocked.none')} />
          ) : failed ? (
            <ListRow title={t('people.failed')} wrap value={t('offline.retry')} chevron={false} onClick={() => void load(true)} />
          ) : (
            <ListSkeleton rows={1} faces />
          ))}
        {people.map((person) => (
          <BlockedRow key={person.id} person={person} />
        ))}
      </ListGroup>
    </div>
  )
}

function Consent() {
  const t = useT()
  const locale = useLocale()
  const consent = useProfileStore((profile) => profile.consent)
  // Without a recorded consent the whole section is left out, since there is no version or day to
  // show. The version stays text and only its digits are adapted to the language.
  if (!consent) return null
  return (
    <ListGroup title={t('privacy.consent')}>
      <ListRow
        icon={<ScrollText size={ICON_SIZE} />}
        tone="success"
        title={t('privacy.consent.row')}
        hint={t('setup.consent.record', { v: localizeDigits(consent.version, locale), d: formatDay(consent.at, locale) })}
        onClick={() => useLegalSheet.getState().show('index')}
      />
    </ListGroup>
  )
}
