import { useEffect } from 'react'
import { useStore } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { SECOND } from '#/lib/time'
import { whileForeground } from '#/lib/whileForeground'
import { useLikesStore } from '#/people/likesStore'
import { useOfferedAd } from '#/rewards/ads/useRewardedAd'
import { getDeckLever } from '#/rewards/cardQuota'
import { useCardRefillAt } from '#/rewards/cardsLeft'
import { useWalletStore } from '#/rewards/walletStore'
import { sayNoCards } from './deckNotices'
import { openDeckSheet } from './deckSheet'
import { OutOfCardsPanel } from './OutOfCardsPanel'
import { remainingCards } from './pile'
import type { Deck } from './useDeck'

const LOOK_MS = 30 * SECOND

/** Shown when all cards are spent or seen, with ways to get more. */
export function NoCards({ deck, active }: { deck: Deck; active: boolean }) {
  const { live, play, deal, scope, reason, empty, gold, mayCome, askRefill, retry, lookForNewcomers } = deck
  const isWaiting = live && active && reason !== 'quota'
  useEffect(() => {
    if (!isWaiting) return
    return whileForeground(() => {
      const timer = setInterval(lookForNewcomers, LOOK_MS)
      return () => clearInterval(timer)
    })
  }, [isWaiting, lookForNewcomers])
  const last = useStore(play.store, ({ decided }) => decided.at(-1)?.card)
  const left = useStore(play.store, (pile) => remainingCards(deal, pile).length)
  const liked = useLikesStore(({ ids }) => ids)
  const canRestart = deal.some(({ person }) => !liked.includes(person.id))
  const diamonds = useWalletStore((wallet) => wallet.diamonds)
  const videos = useWalletStore((wallet) => wallet.videos)
  const refillAt = useCardRefillAt()
  const watch = useOfferedAd('deck_exhausted_rewarded')
  const mostVideos = getDeckLever('deck.videos_per_window')
  return (
    <OutOfCardsPanel
      reason={reason}
      behind={(last ?? deal.at(-1))?.person ?? null}
      wider={empty?.wider ?? 0}
      gold={gold}
      diamonds={diamonds}
      videosLeft={mostVideos ? Math.max(0, mostVideos - videos) : 1}
      refillAt={refillAt}
      peopleLeft={mayCome ? Number.POSITIVE_INFINITY : left}
      onWatchVideo={watch && (() => watch(() => useWalletStore.getState().watchVideo(sayNoCards)))}
      onBuyPack={() => useWalletStore.getState().buyPack() && haptic('reward')}
      onWiden={() => openDeckSheet({ kind: 'filters' })}
      onChangeCity={() => openDeckSheet({ kind: 'scope' })}
      canRestart={canRestart}
      hasElsewhere={scope.mode !== 'country'}
      onRestart={() => {
        if (!canRestart) return retry()
        play.replayDeal()
        lookForNewcomers()
      }}
      onReset={askRefill}
    />
  )
}
