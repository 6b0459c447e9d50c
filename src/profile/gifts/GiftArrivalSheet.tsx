import { useEffect, useState } from 'react'
import { useLocation } from 'react-router'
import { haptic } from '#/core/device/haptics'
import { usePerfMode } from '#/core/device/perfMode'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { GIFT_TIERS } from '#/core/rules/giftTiers'
import { useSessionStore } from '#/core/session/sessionStore'
import { playSfx } from '#/core/sound/sfx'
import { isQuietNow } from '#/notifications/notificationsStore'
import { useIsBlocked } from '#/people/blocked'
import { useLikesStore } from '#/people/likesStore'
import { usePassesStore } from '#/people/passesStore'
import { GiftScratchCard } from '#/rewards/gifts/GiftScratchCard'
import { type GiftArrival, loadUnseenGifts, markGiftsSeen, useUnseenGiftsStore, waitingGifts } from '#/rewards/gifts/giftInventory'
import { giftById } from '#/rewards/gifts/gifts'
import { PageDots } from '#/rewards/PageDots'
import { Avatar } from '#/ui/identity/Avatar'
import { AnimatePresence } from '#/ui/kit/animation/AnimatePresence'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { motion } from '#/ui/kit/animation/motion'
import { T } from '#/ui/kit/animation/transitions'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useWhenFree } from '#/ui/navigation/interruptions/whenFree'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { GiftThanksActions } from './GiftThanksActions'

const SHELF = '/me/gifts'
const DECK = '/'

const hasMetNobody = () => !useLikesStore.getState().ids.length && !usePassesStore.getState().people.length

/** Lets the user unwrap new gifts one by one, on the main pages and on the gifts page. */
export function GiftArrivalSheet({ active: isMainPage }: { active: boolean }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const navigate = useNavigate()
  const { pathname } = useLocation()
  /** Fixed for the whole run. New users aren't interrupted at the first people they see: their gift shows on any other main page. */
  const [metNobody] = useState(hasMetNobody)
  const isNew = useSessionStore((session) => session.isNew) && metNobody
  const active = pathname === SHELF || (isMainPage && !(isNew && pathname === DECK))
  const lite = usePerfMode() === 'lite'
  const unseen = useUnseenGiftsStore()
  const pending = waitingGifts(unseen)
  /** Stays unchanged while the sheet closes. */
  const [taken, setTaken] = useState<readonly GiftArrival[]>([])
  // At the start, the list of blocked people may arrive after the gifts.
  const isBlocked = useIsBlocked()
  const queue = taken.filter(({ from }) => !isBlocked(from?.id))
  const [hasBegun, setShowing] = useState(false)
  const [index, setIndex] = useState(0)
  const [opened, setOpened] = useState(false)
  /** The user may have unwrapped it on another phone meanwhile. */
  const isStillWrapped = unseen.list.some(({ key }) => key === queue[0]?.key)
  const isShowing = hasBegun && queue.length > 0 && (isStillWrapped || opened || index > 0)

  useLoad(active && loadUnseenGifts, [], { refreshes: pending.length > 0 })

  useEffect(() => {
    if (pathname === SHELF) useUnseenGiftsStore.setState({ putOff: [] })
  }, [pathname])
  const isTurn = useWhenFree(pathname === SHELF ? 'expectedGift' : 'gift', active && (isShowing || pending.length > 0))
  const begins = isTurn && active && !isShowing && pending.length > 0
  /** The sheet doesn't cover a match that begins meanwhile, but shows after it. */
  const isOpen = isShowing && active && isTurn
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list is fixed when the sheet opens
  useEffect(() => {
    if (!begins) return
    setTaken(pending)
    setIndex(0)
    setOpened(false)
    setShowing(true)
    if (!isQuietNow()) haptic('select')
  }, [begins])

  const arrival = queue[Math.min(index, queue.length - 1)]
  const gift = giftById(arrival?.gift)
  const isLast = index + 1 >= queue.length

  function closeSheet(path?: string): void {
    // The gifts page shows all of them. If they stayed wrapped there, it would say that there are none.
    const seen = path === SHELF ? queue : queue.slice(0, opened ? index + 1 : index)
    useUnseenGiftsStore.setState(({ putOff }) => ({ putOff: [...putOff, ...queue.map(({ key }) => key)] }))
    void markGiftsSeen(seen.map(({ id }) => id))
    setShowing(false)
    if (path && path !== pathname) navigate(path)
  }

  function revealGift(): void {
    if (opened || !gift) return
    setOpened(true)
    haptic('reward')
    playSfx('reward')
    if (gift.tier >= 4) celebrate('stars')
  }

  function showNextGift(): void {
    if (!opened) revealGift()
    else if (isLast) closeSheet()
    else {
      setIndex(index + 1)
      setOpened(false)
      haptic('select')
    }
  }

  if (!arrival || !gift) return null
  const { from, cut, key } = arrival
  return (
    <Sheet
      open={isOpen}
      onClose={() => closeSheet(pathname)}
      title={queue.length > 1 ? t('gift.new.many', { n: num(queue.length) }) : t('gift.new.one')}
      footer={
        <div data-fresh={`${index} ${opened}`} className="flex flex-col gap-1">
          <Button block size="lg" variant="primary" onClick={showNextGift}>
            {t(opened ? (isLast ? 'gift.new.done' : 'gift.new.next') : 'gift.new.open')}
          </Button>
          {!isLast && (
            <Button block variant="ghost" onClick={() => closeSheet(SHELF)}>
              {t('gift.new.skip')}
            </Button>
          )}
        </div>
      }
    >
      <div className="flex flex-col items-center gap-3">
        <AnimatePresence mode="wait" initial={false}>
          <motion.div
            key={key}
            initial={{ opacity: 0, scale: 0.92, y: 8 }}
            animate={{ opacity: 1, scale: 1, y: 0 }}
            exit={{ opacity: 0, scale: 0.96, y: -6 }}
            transition={lite ? { duration: 0 } : T.enter}
          >
            <GiftScratchCard gift={gift} opened={opened} lite={lite} onReveal={revealGift} label={t('gift.new.hint')} />
          </motion.div>
        </AnimatePresence>
        <h3 className="h2 text-center">{opened ? pick(gift.name) : t('gift.new.hint')}</h3>
        <GiftSenderLine
          arrival={arrival}
          onOpen={
            from
              ? () => {
                  haptic('select')
                  closeSheet(`/u/${from.id}`)
                }
              : undefined
          }
        />
        {opened && (
          <div className="gift-told flex flex-col items-center gap-3">
            <div className="flex items-center gap-2">
              <span className="tiny rounded-full bg-gold-soft px-2.5 py-1 font-bold text-gold">{pick(GIFT_TIERS[gift.tier].name)}</span>
              {cut > 0 && (
                <span
                  role="img"
                  aria-label={t('gift.new.cut', { n: num(cut) })}
                  className="tiny inline-flex items-center gap-1 rounded-full bg-surface-2 px-2.5 py-1 font-bold tabular-nums"
                >
                  <CurrencySum currency="coin" value={cut} size={14} after plus />
                </span>
              )}
            </div>
            {from && (
              <GiftThanksActions
                key={key}
                userId={from.id}
                giftKey={key}
                giftName={pick(gift.name)}
                senderName={from.name}
                senderPhoto={from.photo}
                onLeave={() => closeSheet()}
              />
            )}
          </div>
        )}
        {queue.length > 1 && <PageDots index={index} count={queue.length} />}
      </div>
    </Sheet>
  )
}

export function GiftSenderLine({ arrival: { from, isFromChest, occasion }, onOpen }: { arrival: GiftArrival; onOpen?: () => void }) {
  const t = useT()
  if (!from) return isFromChest && <p className="small text-ink-muted">{t('gift.from.chest')}</p>
  const line = (
    <>
      <Avatar src={from.photo} name="" size={24} />
      <span>
        {t('gift.fromSender')} <b>{from.name}</b>
        {occasion === 'birthday' && ` · ${t('gift.birthday.shelf')}`}
      </span>
    </>
  )
  const look = 'small flex items-center gap-2 text-ink-muted'
  if (!onOpen) return <p className={look}>{line}</p>
  return (
    <PlainButton className={`hit ${look}`} onClick={onOpen}>
      {line}
    </PlainButton>
  )
}
