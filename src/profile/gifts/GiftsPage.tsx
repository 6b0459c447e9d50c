import { Gift } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { useHasSession } from '#/core/session/tokens'
import type { Person } from '#/people/person'
import { GiftRecordTile } from '#/rewards/gifts/GiftRecordTile'
import { GiftSheet } from '#/rewards/gifts/GiftSheet'
import { loadMyWishes } from '#/rewards/gifts/giftCalls'
import {
  loadInventory,
  loadMoreInventory,
  loadMoreSentGifts,
  loadSentGifts,
  useGiftInventoryStore,
  useSentCount,
  useSentGifts,
  useSentGiftsStore,
  useShelf,
  useShelfCount,
} from '#/rewards/gifts/giftInventory'
import { giftsWorth } from '#/rewards/gifts/gifts'
import { type GiftRecord, useGiftsStore } from '#/rewards/gifts/giftsStore'
import { WishlistCard, WishlistSheet } from '#/rewards/gifts/WishlistSheet'
import { ToyArt } from '#/rewards/ToyArt'
import { Button } from '#/ui/kit/buttons/Button'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { InfiniteSentinel } from '#/ui/kit/lists/InfiniteSentinel'
import { LongList } from '#/ui/kit/lists/LongList'
import { Bone, Bones } from '#/ui/kit/screens/Bones'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Screen } from '#/ui/kit/screens/Screen'
import { GiftDetailSheet } from './GiftDetailSheet'
import { GiftPersonPicker } from './GiftPersonPicker'

/** Keys of the skeleton's tiles. */
const SHELF = [1, 2, 3, 4, 5, 6, 7, 8]

/** The user's gifts: received, sent and wished for. */
export function GiftsPage() {
  const t = useT()
  const num = useNum()
  const isOnline = useHasSession()
  const wishes = useGiftsStore((gifts) => gifts.wishes)
  const sent = useSentGifts()
  const got = useShelf()
  const gotCount = useShelfCount()
  const sentCount = useSentCount()
  const inventory = useGiftInventoryStore()
  const sentReading = useSentGiftsStore()
  const [side, setSide] = useState<'got' | 'sent'>('got')
  const [rec, setRec] = useState<GiftRecord | null>(null)
  const [open, setOpen] = useState<'wishes' | 'people' | null>(null)
  const [to, setTo] = useState<Person | null>(null)
  const [giving, setGiving] = useState(false)

  useLoad(loadInventory, [])
  useLoad(loadSentGifts, [])
  useLoad(loadMyWishes, [])

  const shown = side === 'got' ? got : sent
  const { at, failed, cursor } = side === 'got' ? inventory : sentReading
  /** The number of gifts; a placeholder until the server has sent it. */
  const countOf = (reading: { failed: boolean }, count: number | null) => (count === null ? (reading.failed ? '–' : '…') : num(count))
  const reloadGifts = () => (side === 'got' ? loadInventory(true) : loadSentGifts(true))
  const openSheet = (what: typeof open) => {
    haptic('select')
    setOpen(what)
  }

  return (
    <>
      <Screen
        title={t('me.gifts')}
        bar={
          <Segmented
            value={side}
            onChange={setSide}
            options={[
              { value: 'got', label: t('gift.tab.got', { n: countOf(inventory, gotCount) }) },
              { value: 'sent', label: t('gift.tab.sent', { n: countOf(sentReading, sentCount) }) },
            ]}
          />
        }
        onRefresh={reloadGifts}
      >
        <Button block size="lg" variant="primary" icon={<Gift size={20} />} onClick={() => openSheet('people')}>
          {t('gift.sendSomeone')}
        </Button>
        <WishlistCard wishes={wishes} onWish={() => openSheet('wishes')} />
        {shown.length > 0 ? (
          <section>
            {side === 'got' && !cursor && gotCount !== null && (
              <p className="small flex items-center justify-between px-1 pb-3 text-ink-muted">
                {t('gift.worth')}
                <b className="flex items-center gap-1.5 text-ink tabular-nums">
                  <CurrencySum currency="coin" value={giftsWorth(got)} size={18} after />
                </b>
              </p>
            )}
            <LongList
              items={shown}
              rowHeight={27}
              className="grid grid-cols-[repeat(auto-fill,minmax(max(25%-7px,4.2em),1fr))] gap-x-2 gap-y-4 pb-4"
            >
              {(record) => <GiftRecordTile key={record.key} rec={record} onOpen={setRec} />}
            </LongList>
            {cursor && <InfiniteSentinel key={side} onMore={side === 'got' ? loadMoreInventory : loadMoreSentGifts} />}
          </section>
        ) : isOnline && (failed || at === null) ? (
          failed ? (
            <OfflineState onRetry={reloadGifts} />
          ) : (
            <Bones label={t('common.loading')} className="grid grid-cols-4 gap-x-2 gap-y-4">
              {SHELF.map((place) => (
                <Bone key={place} className="aspect-square rounded-card" />
              ))}
            </Bones>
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
          toName={to.name}
          toPhoto={to.photos[0]}
          toAvatar={to.fallback}
          onSent={() => void loadSentGifts()}
        />
      )}
    </>
  )
}
