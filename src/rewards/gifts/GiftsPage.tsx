import { Gift } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useTokenStore } from '#/core/net/tokens'
import type { Person } from '#/people/person'
import { useNum, usePick, useT } from '#/ui/i18n/hooks'
import { CoinArt } from '#/ui/identity/CurrencyArt'
import { Button } from '#/ui/kit/Button'
import { Screen } from '#/ui/kit/Screen'
import { Segmented } from '#/ui/kit/Segmented'
import { Spinner } from '#/ui/kit/Spinner'
import { GiftDetailSheet } from './GiftDetailSheet'
import { GiftPersonPicker } from './GiftPersonPicker'
import { GiftRecordTile } from './GiftRecordTile'
import { GiftSheet } from './GiftSheet'
import { loadMyWishes } from './giftCalls'
import { loadInventory, loadMoreInventory, loadSentGifts, useGiftInventoryStore } from './giftInventory'
import { giftsWorth } from './gifts'
import { type GiftRecord, useGiftsStore } from './giftsStore'
import { WishlistCard, WishlistSheet } from './WishlistSheet'

/** The person's own gifts: received, sent and wished for. */
export function GiftsPage() {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const isOnline = useTokenStore((tokens) => tokens.has)
  const { got, sent, wishes } = useGiftsStore()
  const { cursor, loading, at, total } = useGiftInventoryStore()
  const [side, setSide] = useState<'got' | 'sent'>('got')
  const [rec, setRec] = useState<GiftRecord | null>(null)
  const [open, setOpen] = useState<'wishes' | 'people' | null>(null)
  const [to, setTo] = useState<Person | null>(null)
  const [giving, setGiving] = useState(false)

  useEffect(() => {
    void loadInventory()
    void loadMyWishes()
  }, [])
  useEffect(() => {
    if (side === 'sent') void loadSentGifts()
  }, [side])

  const shown = side === 'got' ? got : sent
  const count = isOnline ? (total ?? got.length) : got.length
  const show = (what: typeof open) => {
    haptic('select')
    setOpen(what)
  }

  return (
    <>
      <Screen
        close
        title={t('me.gifts')}
        action={
          <span className="small flex items-center gap-1.5 px-2 font-bold tabular-nums">
            {num(giftsWorth(got))}
            <CoinArt size={18} />
          </span>
        }
        bar={
          <Segmented
            value={side}
            onChange={setSide}
            options={[
              { value: 'got', label: t('gift.tab.got', { n: num(count) }) },
              { value: 'sent', label: t('gift.tab.sent', { n: num(sent.length) }) },
            ]}
          />
        }
        onRefresh={() => (side === 'got' ? loadInventory(true) : loadSentGifts(true))}
      >
        <Button block size="lg" variant="primary" icon={<Gift size={20} />} onClick={() => show('people')}>
          {t('gift.sendSomeone')}
        </Button>
        <WishlistCard wishes={wishes} onWish={() => show('wishes')} />
        {shown.length > 0 ? (
          <div className="grid grid-cols-4 gap-x-2 gap-y-4">
            {shown.map((one) => (
              <GiftRecordTile key={one.key} rec={one} onOpen={() => setRec(one)} />
            ))}
          </div>
        ) : isOnline && loading && at === null ? (
          <span className="mx-auto my-10">
            <Spinner size={24} />
          </span>
        ) : (
          <GiftsEmptyText side={side} />
        )}
        {side === 'got' && cursor && <More key={cursor} />}
      </Screen>
      <GiftDetailSheet rec={rec} side={side} onClose={() => setRec(null)} />
      <WishlistSheet open={open === 'wishes'} onClose={() => setOpen(null)} />
      <GiftPersonPicker
        open={open === 'people'}
        onClose={() => setOpen(null)}
        onPick={(person) => {
          setOpen(null)
          setTo(person)
          setGiving(true)
        }}
      />
      {to && (
        <GiftSheet
          open={giving}
          onClose={() => setGiving(false)}
          to={String(to.id)}
          toName={pick(to.name)}
          toPhoto={to.photos[0]}
          toAvatar={to.fallback}
          onSent={() => void loadSentGifts(true)}
        />
      )}
    </>
  )
}

function GiftsEmptyText({ side }: { side: 'got' | 'sent' }) {
  const t = useT()
  return <p className="body py-10 text-center text-ink-muted">{t(side === 'got' ? 'gift.empty.got' : 'gift.empty.sent')}</p>
}

/** Reads the next page when it comes into view. */
function More() {
  const mark = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    const watch = new IntersectionObserver((entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) void loadMoreInventory()
    })
    watch.observe(mark.current!)
    return () => watch.disconnect()
  }, [])
  return <span ref={mark} aria-hidden="true" className="h-px" />
}
