import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { checkSanction } from '#/core/access/sanctionSheet'
import { haptic } from '#/core/device/haptics'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { usePick, useT } from '#/core/i18n/hooks'
import { hasNetwork } from '#/core/net/connection/reachability'
import { useLoad } from '#/core/net/reading/useLoad'
import { useOperation } from '#/core/net/writing/useOperation'
import { GIFT_TIER_IDS, GIFT_TIERS, type GiftDef } from '#/core/rules/giftTiers'
import { useIsFormerSample } from '#/core/session/withoutAccount'
import { playSfx } from '#/core/sound/sfx'
import { useFriendBirthdays, useHasBirthday } from '#/people/friendBirthdays'
import { checkBalance, showShortage } from '#/rewards/wallet/storeSheet'
import { useBalances } from '#/rewards/walletStore'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { PayButton } from '../PayButton'
import { GiftCell, GiftSheetSection } from './GiftCell'
import { GiftPriceChip } from './GiftPriceChip'
import { type GiftChoice, GiftSheetHeader } from './GiftSheetHeader'
import { giftOperation, loadUserGifts, useUserGiftsStore } from './giftCalls'
import { BIRTHDAY_GIFTS, GIFTS, giftById } from './gifts'
import { forgetGiftOnWay, noteGiftOnWay, useGiftsOnWay } from './giftsOnWay'
import type { Occasion } from './giftsStore'
import { giveGift } from './giveGift'

const OPEN_MS = 420
const SPECIAL_PLATE = 'var(--kv-gold-soft)'

const FAILURES = {
  // The same as in the person's profile, so that the answer doesn't tell of a block.
  blocked: 'profile.gone',
  limited: 'gift.limited',
  unsure: 'gift.unsure',
  account: 'failure.account',
  offline: 'gift.offline',
  refused: 'gift.failed',
  restricted: 'gift.failed',
  server: 'gift.failed',
  busy: 'gift.failed',
} as const

interface GiftSheetProps {
  open: boolean
  onClose: () => void
  /** The recipient's id. */
  to: string
  toName: string
  toPhoto?: string | null
  /** The drawn avatar of people without a photo. */
  toAvatar?: string | null
  /** Called after the gift was sent, before the sheet closes. */
  onSent?: (gift: GiftDef) => void
  /** The id of the preselected gift. */
  initial?: string | null
}

/** Lets the user choose a gift for a person and sends it. */
export function GiftSheet({ open: isWanted, onClose, to, toName, toPhoto, toAvatar, onSent, initial }: GiftSheetProps) {
  const t = useT()
  const pick = usePick()
  const isFormerSample = useIsFormerSample(to)
  const open = isWanted && !isFormerSample
  const balances = useBalances()
  const wishes = useUserGiftsStore(({ byUser }) => byUser[Number(to)]?.wishes) ?? []
  const occasion: Occasion | undefined = useHasBirthday(Number(to)) ? 'birthday' : undefined
  /** The gift that is being sent to this person or has arrived, including one sent before the sheet was last closed. */
  const onWay = useGiftsOnWay((gifts) => gifts[to])
  const sending = onWay?.is === 'sending'
  const sent = onWay?.is === 'sent' ? onWay.gift : null
  const [choice, setChoice] = useState<GiftChoice | null>(null)
  const chosen = choice && choice.gift !== sent ? choice.gift : null
  const [error, setError] = useState<string | null>(null)
  /** The server is asked whether the user can pay for the chosen gift. */
  const [isAsking, setAsking] = useState(false)
  const { isUnsure } = useOperation(giftOperation(to, chosen?.id ?? ''))
  const list = useRef<HTMLDivElement>(null)

  /** A gift that may already be paid can be sent again with any balance, because it isn't charged twice. */
  const canAfford = (gift: GiftDef) => (isUnsure && gift === chosen) || balances[gift.currency] >= gift.price

  const isAsked = open && !!Number(to)
  useLoad(isAsked && (() => loadUserGifts(Number(to), true)), [to])
  useLoad(isAsked && (() => useFriendBirthdays.getState().load()), [to])

  function chooseGift(next: GiftChoice | null): void {
    setChoice(next)
    setError(null)
    setAsking(false)
  }

  const preselectGift = useEffectEvent(() => {
    const gift = onWay?.gift ?? giftById(initial)
    if (!gift) return
    chooseGift({ gift })
    return setTimeout(() => {
      list.current?.querySelector(`[data-gift="${gift.id}"]`)?.scrollIntoView({ block: 'center', behavior: scrollBehavior() })
    }, OPEN_MS)
  })
  useEffect(() => {
    if (!open) return
    const timer = preselectGift()
    return () => {
      clearTimeout(timer)
      forgetGiftOnWay(to, 'sent')
    }
  }, [open, to])

  function closeSheet(): void {
    chooseGift(null)
    onClose()
  }

  function handleTap(gift: GiftDef, on: boolean, picture: Element): void {
    // The response refers to the gift that is being sent.
    if (sending) return
    haptic('select')
    // `checkBalance` then ignores the answer about the previous gift.
    guardNavigation()
    chooseGift(on ? null : { gift, picture })
    if (!on) forgetGiftOnWay(to, 'sent')
  }

  async function confirmShortage(gift: GiftDef): Promise<void> {
    setAsking(true)
    const balance = await checkBalance(gift)
    setAsking(false)
    if (balance === 'unknown') setError(t('wallet.unknown'))
    if (balance !== 'short') return
    haptic('warning')
    closeSheet()
    showShortage(gift)
  }

  async function sendChosenGift(): Promise<void> {
    if (!chosen || sending) return
    if (checkSanction('gift')) return closeSheet()
    if (!canAfford(chosen)) return confirmShortage(chosen)
    // Offline, nothing has been sent.
    if (!isUnsure && !hasNetwork()) return setError(t('gift.offline'))
    setError(null)
    const isStillHere = guardNavigation()
    const receiver = { name: toName, photo: toPhoto, fallback: toAvatar }
    const outcome = await giveGift(to, receiver, chosen, occasion, isUnsure)
    // The sheet may have been closed meanwhile, and opened for another person.
    const isOpen = isStillHere()
    if (!outcome.ok) {
      if (outcome.why === 'left') return
      haptic('warning')
      if (outcome.why === 'short') return closeSheet()
      const text = t(FAILURES[outcome.why])
      if (isOpen) setError(text)
      else {
        const title = t('gift.chosen', { gift: pick(chosen.name), name: toName })
        whenFree('result', () => pushAlert({ id: 'gift-failed', title, body: text, tone: 'warning' }))
      }
      return
    }
    const confirmation = outcome.wish
      ? t('gift.wishes.granted', { name: toName })
      : t('gift.sent', { gift: pick(chosen.name), name: toName })
    // It may be the earlier one, and the user may have wanted a second.
    const body = isUnsure ? t('gift.sent.once') : undefined
    const showConfirmation = () => pushAlert({ id: 'gift-sent', title: confirmation, body, tone: 'info', ms: 2800 })
    haptic('reward')
    playSfx('coin')
    onSent?.(chosen)
    if (isOpen) {
      showConfirmation()
      celebrate('stars')
      closeSheet()
    } else {
      whenFree('result', showConfirmation)
      noteGiftOnWay(to, { gift: chosen, is: 'sent' })
    }
  }

  const renderCell = (gift: GiftDef, plate?: string) => (
    <GiftCell
      key={gift.id}
      gift={gift}
      on={chosen === gift}
      can={canAfford(gift)}
      wish={wishes.includes(gift.id)}
      plate={plate}
      onTap={handleTap}
    />
  )
  const renderCells = (ids: readonly string[]) => ids.map((id) => renderCell(giftById(id)!, SPECIAL_PLATE))

  const name = chosen && pick(chosen.name)
  const usualTitle = t(occasion === 'birthday' ? 'gift.birthday.title' : 'gift.title', { name: toName })
  const named = sent && !chosen ? t('gift.sent', { gift: pick(sent.name), name: toName }) : usualTitle
  const title = name ? t('gift.chosen', { gift: name, name: toName }) : named
  const ready = chosen && canAfford(chosen)

  return (
    <Sheet
      open={open}
      onClose={closeSheet}
      tall
      title={usualTitle}
      header={
        <GiftSheetHeader
          choice={choice}
          name={toName}
          photo={toPhoto}
          avatar={toAvatar}
          title={title}
          trouble={isUnsure ? t('gift.unsure') : error}
        />
      }
      footer={
        <PayButton
          block
          size="lg"
          buys={`${open} ${chosen?.id}`}
          variant={chosen ? 'primary' : 'secondary'}
          disabled={!chosen}
          loading={sending || isAsking}
          trailing={
            chosen && (
              <span className="inline-flex items-center gap-1 tabular-nums">
                <CurrencySum currency={chosen.currency} value={chosen.price} size={18} after />
              </span>
            )
          }
          onClick={sendChosenGift}
        >
          {name ? (ready ? t('gift.sendThis', { gift: name }) : t('gift.topup')) : t('gift.pick')}
        </PayButton>
      }
    >
      <div ref={list}>
        {wishes.length > 0 && (
          <GiftSheetSection accent title={t('gift.wishes.theirs', { name: toName })} sub={t('gift.wishes.theirsSub')}>
            {renderCells([...new Set(wishes)])}
          </GiftSheetSection>
        )}
        {occasion === 'birthday' && (
          <GiftSheetSection title={t('gift.birthday.shelf')} sub={t('gift.birthday.shelfSub')}>
            {renderCells(BIRTHDAY_GIFTS)}
          </GiftSheetSection>
        )}
        {GIFT_TIER_IDS.map((tier) => (
          <GiftSheetSection key={tier} title={pick(GIFT_TIERS[tier].name)} sub={<GiftPriceChip tier={tier} />}>
            {GIFTS.filter((gift) => gift.tier === tier).map((gift) => renderCell(gift))}
          </GiftSheetSection>
        ))}
      </div>
    </Sheet>
  )
}
