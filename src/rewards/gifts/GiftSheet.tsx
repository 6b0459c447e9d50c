import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { haptic } from '#/core/device/haptics'
import { smoothly, useMediaQuery } from '#/core/device/mediaQueries'
import { usePerfMode } from '#/core/device/perfMode'
import { whenFree } from '#/core/interruptions/queue'
import { checkSanction } from '#/core/net/sanctionSheet'
import { useLoad } from '#/core/net/useLoad'
import { useOperation } from '#/core/net/useOperation'
import { useIsFormerSample } from '#/core/net/withoutAccount'
import { logActivity } from '#/people/activityLog'
import { useFriendBirthdays, useHasBirthday } from '#/people/friendBirthdays'
import { confirmMissing, openStoreSheet } from '#/rewards/wallet/storeSheet'
import { applyWalletDelta, syncWallet, useWalletStore } from '#/rewards/walletStore'
import { usePick, useT } from '#/ui/i18n/hooks'
import { Avatar } from '#/ui/identity/Avatar'
import { CoinArt, DiamondArt } from '#/ui/identity/CurrencyArt'
import { CurrencySum } from '#/ui/identity/CurrencySum'
import { pushAlert } from '#/ui/kit/alertStore'
import { celebrate } from '#/ui/kit/celebrate'
import { cn } from '#/ui/kit/cn'
import { flyTo } from '#/ui/kit/flyTo'
import { Sheet } from '#/ui/kit/Sheet'
import { SlidingNumber } from '#/ui/kit/SlidingNumber'
import { GIFT_TIER_IDS, GIFT_TIERS, type GiftDef } from '#/ui/rules/giftTiers'
import { playSfx } from '#/ui/sound/sfx'
import { PayButton } from '../PayButton'
import { pictureReady } from '../pictureReady'
import { GiftCell, GiftSheetSection } from './GiftCell'
import { GiftPriceChip } from './GiftPriceChip'
import { GiftTile } from './GiftTile'
import { loadUserGifts, sendGift, useUserGiftsStore } from './giftCalls'
import { loadSentGifts } from './giftInventory'
import { BIRTHDAY_GIFTS, GIFTS, giftArtUrl, giftById } from './gifts'
import { forgetGiftOnWay, noteGiftOnWay, useGiftsOnWay } from './giftsOnWay'
import { type Occasion, useGiftsStore } from './giftsStore'
import { GIFT_TIER_BG } from './tierLooks'

const OPEN_MS = 420
const SPECIAL_PLATE = 'var(--kv-gold-soft)'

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
  const lite = usePerfMode() === 'lite'
  const coins = useWalletStore((wallet) => wallet.coins)
  const gems = useWalletStore((wallet) => wallet.diamonds)
  const wishes = useUserGiftsStore(({ byUser }) => byUser[Number(to)]?.wishes) ?? []
  const occasion: Occasion | undefined = useHasBirthday(Number(to)) ? 'birthday' : undefined
  /** The gift that is being sent to this person or has arrived, including one sent before the sheet was last closed. */
  const onWay = useGiftsOnWay((gifts) => gifts[to])
  const sending = onWay?.is === 'sending'
  const sent = onWay?.is === 'sent' ? onWay.gift : null
  const [picked, setChosen] = useState<GiftDef | null>(null)
  const chosen = picked === sent ? null : picked
  /** The gift in the header. It changes when the chosen gift's animation has ended there. */
  const [landed, setLanded] = useState<GiftDef | null>(null)
  const [error, setError] = useState<string | null>(null)
  /** The server is asked whether the user can pay for the chosen gift. */
  const [isAsking, setAsking] = useState(false)
  /** Incremented with each choice, so that the end of an older animation or question changes nothing. */
  const generation = useRef(0)
  /** Incremented when the sheet closes. A later response must not affect the sheet that is open by then, perhaps for another person. */
  const visit = useRef(0)
  const { isUnsure, ask } = useOperation(open, `gift ${to} ${chosen?.id}`)
  const stage = useRef<HTMLDivElement>(null)

  /** The screen is low, so the header is smaller, to leave room for the gifts. */
  const low = useMediaQuery('(max-height: 700px)')
  const stageSize = low ? 48 : 104
  const balanceOf = ({ currency }: GiftDef) => (currency === 'coin' ? coins : gems)
  /** A gift that may already be paid can be sent again with any balance, because it isn't charged twice. */
  const can = (gift: GiftDef) => (isUnsure && gift === chosen) || balanceOf(gift) >= gift.price

  const isAsked = open && !!Number(to)
  useLoad(isAsked && (() => loadUserGifts(Number(to), true)), [to])
  useLoad(isAsked && (() => useFriendBirthdays.getState().load()), [to])

  function choose(gift: GiftDef | null): number {
    setChosen(gift)
    setError(null)
    setAsking(false)
    return ++generation.current
  }

  const begin = useEffectEvent(() => {
    const gift = onWay?.gift ?? giftById(initial)
    if (!gift) return
    choose(gift)
    setLanded(gift)
    return setTimeout(() => {
      const cell = stage.current?.closest('[role=dialog]')?.querySelector(`[data-gift="${gift.id}"]`)
      cell?.scrollIntoView({ block: 'center', behavior: smoothly() })
    }, OPEN_MS)
  })
  useEffect(() => {
    if (!open) return
    const timer = begin()
    return () => {
      clearTimeout(timer)
      visit.current++
      forgetGiftOnWay(to, 'sent')
    }
  }, [open, to])

  function clear(): void {
    choose(null)
    setLanded(null)
  }

  function close(): void {
    clear()
    onClose()
  }

  async function tap(gift: GiftDef, on: boolean, picture: Element): Promise<void> {
    // The response refers to the gift that is being sent.
    if (sending) return
    haptic('select')
    if (on) return clear()
    const mine = choose(gift)
    forgetGiftOnWay(to, 'sent')
    const src = giftArtUrl(gift.id)
    if (!lite && src) {
      const copy = Object.assign(new Image(), { src, alt: '' })
      await pictureReady(copy)
      if (generation.current !== mine) return
      await flyTo(
        picture,
        stage.current,
        (tile) => {
          tile.style.cssText += `;display:grid;place-items:center;border-radius:20px;background:${GIFT_TIER_BG[gift.tier]}`
          copy.style.cssText = 'width:76%;height:76%;object-fit:contain'
          tile.append(copy)
        },
        {
          // In the same frame in which the flying copy is removed, so that nothing flickers.
          onLand: () => generation.current === mine && flushSync(() => setLanded(gift)),
        },
      )
    }
    if (generation.current === mine) setLanded(gift)
  }

  function showShort(gift: GiftDef): void {
    haptic('warning')
    const { diamonds, coins: left } = useWalletStore.getState()
    const need = Math.max(1, gift.price - (gift.currency === 'coin' ? left : diamonds))
    close()
    openStoreSheet(gift.currency, { kind: 'short', need })
  }

  async function askMissing(gift: GiftDef): Promise<void> {
    const mine = generation.current
    const isHere = () => generation.current === mine
    setAsking(true)
    const missing = await confirmMissing(gift)
    if (!isHere()) return
    setAsking(false)
    if (missing) showShort(gift)
  }

  async function send(): Promise<void> {
    if (!chosen || sending) return
    if (checkSanction('gift')) return close()
    if (!can(chosen)) return askMissing(chosen)
    // Offline, nothing has been sent.
    if (!isUnsure && !navigator.onLine) return setError(t('gift.offline'))
    noteGiftOnWay(to, { gift: chosen, is: 'sending' })
    setError(null)
    const askedAt = performance.now()
    const mine = visit.current
    const outcome = await ask((deed) => sendGift(to, chosen.id, occasion, deed))
    const isShort = !outcome.ok && (outcome.error === 'insufficient_balance' || outcome.error === 'insufficient_gems')
    // The balance was lower than the one shown.
    if (isShort) await syncWallet.afresh()
    forgetGiftOnWay(to)
    const isHere = () => mine === visit.current
    if (!outcome.ok) {
      const { error: why } = outcome
      if (why === 'left') return
      if (isShort && isHere()) return showShort(chosen)
      haptic('warning')
      const refused = why === 'gift_blocked' || why === 'gift_self'
      const text = t(refused ? 'gift.refused' : why === 'unsure' ? 'gift.unsure' : why === 'account' ? 'failure.account' : 'gift.failed')
      if (isHere()) setError(text)
      else pushAlert({ id: 'gift-failed', title: text, tone: 'warning' })
      return
    }
    applyWalletDelta({ coins: outcome.coins, diamonds: outcome.gems }, askedAt)
    const said = outcome.wish ? t('gift.wishes.granted', { name: toName }) : t('gift.sent', { gift: pick(chosen.name), name: toName })
    const tell = () => pushAlert({ id: 'gift-sent', title: said, tone: 'info', ms: 2800 })
    if (isHere()) tell()
    else whenFree('result', tell)
    logActivity({ kind: 'profile.gift', subject: toName, photo: toPhoto || undefined, who: Number(to) || undefined, route: `/u/${to}` })
    useGiftsStore.getState().send(chosen.id, to, undefined, occasion, { name: toName, photo: toPhoto, fallback: toAvatar })
    // The list may already have been reloaded after the first response was lost.
    if (isUnsure) void loadSentGifts(true)
    haptic('reward')
    playSfx('coin')
    if (isHere()) celebrate('stars')
    onSent?.(chosen)
    if (isHere()) close()
    else noteGiftOnWay(to, { gift: chosen, is: 'sent' })
  }

  const cell = (gift: GiftDef, plate?: string) => (
    <GiftCell key={gift.id} gift={gift} on={chosen === gift} can={can(gift)} wish={wishes.includes(gift.id)} plate={plate} onTap={tap} />
  )
  const cells = (ids: readonly string[]) => ids.map((id) => cell(giftById(id)!, SPECIAL_PLATE))

  const name = chosen && pick(chosen.name)
  const usualTitle = t(occasion === 'birthday' ? 'gift.birthday.title' : 'gift.title', { name: toName })
  const named = sent && !chosen ? t('gift.sent', { gift: pick(sent.name), name: toName }) : usualTitle
  const title = name ? t('gift.chosen', { gift: name, name: toName }) : named
  const ready = chosen && can(chosen)
  const trouble = isUnsure ? t('gift.unsure') : error

  return (
    <Sheet
      open={open}
      onClose={close}
      tall
      title={usualTitle}
      header={
        <div className={cn('flex items-center gap-x-3 gap-y-2 px-5 pb-3', low ? 'flex-wrap' : 'flex-col')}>
          <div
            className={cn(
              'relative flex items-center gap-2 rounded-full bg-surface-2 px-3 py-1.5 small font-bold',
              low && 'order-last ms-auto',
            )}
          >
            <span className="sr-only">{t('wallet.gem')}</span>
            <DiamondArt size={16} />
            <SlidingNumber value={gems} />
            <span className="mx-1 h-3.5 w-px bg-line-strong" />
            <span className="sr-only">{t('wallet.coin')}</span>
            <CoinArt size={16} />
            <SlidingNumber value={coins} />
          </div>
          <div ref={stage} className="relative grid place-items-center" style={{ width: stageSize, height: stageSize }}>
            <span className={cn('transition-opacity duration-200', landed && 'opacity-0')}>
              <Avatar src={toPhoto} fallback={toAvatar} name={toName} size={stageSize} eager />
            </span>
            {landed && (
              <span key={landed.id} className="absolute inset-0">
                <GiftTile gift={landed} size={stageSize} radius={low ? 16 : 28} eager />
              </span>
            )}
          </div>
          <h2
            role={trouble ? 'alert' : undefined}
            className={cn(
              // With large text, the balances move below the title.
              low ? 'h3 min-w-0 flex-[1_1_3.6lh]' : 'h2 flex min-h-[2lh] items-center text-balance text-center',
              trouble ? 'text-danger' : low && 'line-clamp-2',
              // Beside the balances the text would be cut off.
              trouble && low && 'small order-last basis-full text-center',
            )}
          >
            {trouble ?? title}
          </h2>
        </div>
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
          onClick={send}
        >
          {name ? (ready ? t('gift.sendThis', { gift: name }) : t('gift.topup')) : t('gift.pick')}
        </PayButton>
      }
    >
      {wishes.length > 0 && (
        <GiftSheetSection accent title={t('gift.wishes.theirs', { name: toName })} sub={t('gift.wishes.theirsSub')}>
          {cells([...new Set(wishes)])}
        </GiftSheetSection>
      )}
      {occasion === 'birthday' && (
        <GiftSheetSection title={t('gift.birthday.shelf')} sub={t('gift.birthday.shelfSub')}>
          {cells(BIRTHDAY_GIFTS)}
        </GiftSheetSection>
      )}
      {GIFT_TIER_IDS.map((tier) => (
        <GiftSheetSection key={tier} title={pick(GIFT_TIERS[tier].name)} sub={<GiftPriceChip tier={tier} />}>
          {GIFTS.filter((gift) => gift.tier === tier).map((gift) => cell(gift))}
        </GiftSheetSection>
      ))}
    </Sheet>
  )
}
