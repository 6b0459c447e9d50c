/*
 * Gives components small React hooks over shared state: store selectors, a media query and the
 * realtime connection, with plain values as results.
 */
import { useEffect, useState } from 'react'
import { useCountsStore } from '#/account/countsStore'
import { useMediaQuery } from '#/core/device/mediaQueries'
import { isNative } from '#/core/device/nativeShell'
import { isRealtimeConnected, onRealtimeConnection } from '#/core/realtime/socket'
import { cardsLeft } from '#/rewards/cardsLeft'
import { grantRewards } from '#/rewards/grantRewards'
import { useWalletStore } from '#/rewards/walletStore'

export const useCardsLeft = (): number => useWalletStore(cardsLeft)

export const useGrantRewards = (): typeof grantRewards => grantRewards

export function useIsMobile(): boolean {
  return useMediaQuery('(pointer: coarse), (max-width: 767px)') || isNative
}

export function useRealtimeConnected(): boolean {
  // React calls the passed function once, for the first value. After that, the listener updates
  // it, and its return value serves as the effect's cleanup.
  const [connected, setConnected] = useState(isRealtimeConnected)
  useEffect(() => onRealtimeConnection(setConnected), [])
  return connected
}

export const useViewsCount = (): number => useCountsStore(({ counts }) => counts?.views ?? 0)
