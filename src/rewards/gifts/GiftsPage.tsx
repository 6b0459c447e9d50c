import { Gift } from 'lucide-react'
import { useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useTokenStore } from '#/core/net/tokens'
import type { Person } from '#/people/person'
import { useNum, usePick, useT } from '#/ui/i18n/hooks'
import { CoinArt } from '#/ui/identity/CurrencyArt'
import { Button } from '#/ui/kit/Button'
import { EmptyState } from '#/ui/kit/EmptyState'
import { InfiniteSentinel } from '#/ui/kit/InfiniteSentinel'
import { LongList } from '#/ui/kit/LongList'
import { OfflineState } from '#/ui/kit/OfflineState'
import { Screen } from '#/ui/kit/Screen'
import { Segmented } from '#/ui/kit/Segmented'
import { Spinner } from '#/ui/kit/Spinner'
import { ToyArt } from '../ToyArt'
import { GiftDetailSheet } from './GiftDetailSheet'
import { GiftPersonPicker } from './GiftPersonPicker'
import { GiftRecordTile } from './GiftRecordTile'
import { GiftSheet } from './GiftSheet'
import { loadMyWishes } from './giftCalls'
import { loadInventory, loadMoreInventory, loadSentGifts, useGiftInventoryStore, useSentGiftsStore, useShelf } from './giftInventory'
import { giftsWorth } from './gifts'
import { type GiftRecord, useGiftsStore } from './giftsStore'
import { WishlistCard, WishlistSheet } from './WishlistSheet'

/** The person's own gifts: received, sent and wished for. */
export function GiftsPage() {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const isOnline = useTokenStore((tokens) => tokens.has)
  const { sent, wishes } = useGiftsStore()
  const got = useShelf()
  const inventory = useGiftInventoryStore()
  const sentReading = useSentGiftsStore()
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
  const { cursor, total } = inventory
  const { at, failed } = side === 'got' ? inventory : sentReading
  const count = isOnline ? (total ?? got.length) : got.length
  const reload = () => (side === 'got' ? loadInventory(true) : loadSentGifts(true))
  const show = (what: typeof open) => {
    haptic('select')
    setOpen(what)
  }

  return (
    <>
      <Screen
        close
        title={t('me.gifts')}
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
        onRefresh={reload}
      >
        <Button block size="lg" variant="primary" icon={<Gift size={20} />} onClick={() => show('people')}>
          {t('gift.sendSomeone')}
        </Button>
        <WishlistCard wishes={wishes} onWish={() => show('wishes')} />
        {shown.length > 0 ? (
          <section>
            {side === 'got' && !cursor && (
              <p className="small flex items-center justify-between px-1 pb-3 text-ink-muted">
                {t('gift.worth')}
                <b className="flex items-center gap-1.5 text-ink tabular-nums">
                  {num(giftsWorth(got))}
                  <CoinArt size={18} />
                </b>
              </p>
            )}
            <LongList items={shown} rowHeight={27} className="grid grid-cols-4 gap-x-2 gap-y-4 pb-4">
              {(one) => <GiftRecordTile key={one.key} rec={one} onOpen={setRec} />}
            </LongList>
            {side === 'got' && cursor && <InfiniteSentinel onMore={loadMoreInventory} />}
          </section>
        ) : isOnline && at === null ? (
          failed ? (
            <OfflineState onRetry={reload} />
          ) : (
            <span className="mx-auto my-10">
              <Spinner size={24} />
            </span>
          )
        ) : (
          <EmptyState
            className="py-4"
            drawing={<ToyArt src="/toys/giftbox.webp" size={148} fallback={null} />}
            title={t(side === 'got' ? 'gift.empty.got' : 'gift.empty.sent')}
            text={t(side === 'got' ? 'gift.empty.got.sub' : 'gift.empty.sent.sub')}
          />
        )}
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
