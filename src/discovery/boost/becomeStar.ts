/*
 * Decides what a tap on a star leads to. A boost known to run opens its sheet at once, and without
 * a valid gift a notice explains the star. With a gift, the server is asked for the end time,
 * which then goes to the wallet store while the gift is removed.
 */
import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { getLocale } from '#/core/i18n/locale'
import { type TextKey, translate } from '#/core/i18n/translate'
import { apiRequest } from '#/core/net/request/apiClient'
import { failureText } from '#/core/net/request/failure'
import { useWalletStore } from '#/rewards/walletStore'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { isCardHidden } from '../hiddenCard'
import { useMirrorStore } from '../mirrorStore'
import { parseBoost } from './boostLive'
import { useBoostLiveStore } from './boostLiveStore'
import { isRunning } from './boostTime'

/**
 * All outcomes share the id 'star'.
 */
function showStarNotice(body: TextKey): void {
  const locale = getLocale()
  pushAlert({ id: 'star', title: translate(locale, 'boost.title'), body: translate(locale, body), tone: 'gold', ms: 3000 })
}

/**
 * Set while a request is under way, so further taps don't send a second one.
 */
let looking = false

/** Opens the user's running boost. A free one has been running on the server since it was given. Without a boost, explains what it does. */
export async function becomeStar(): Promise<void> {
  const { boostUntil, setBoostUntil } = useWalletStore.getState()
  const { gift } = useMirrorStore.getState()
  if (isRunning(boostUntil)) return useBoostLiveStore.getState().show()
  if (!gift || gift.endsAt <= serverNow()) return showStarNotice('mirror.tag.star')
  if (looking) return
  looking = true
  // Taken before the request, to tell afterwards whether the user has moved on.
  const isStillHere = guardNavigation()
  try {
    const { until } = parseBoost(await apiRequest('/me/boost', { reads: ['wallet'] }))
    if (!isRunning(until)) return showStarNotice('mirror.tag.star')
    // Cleared only after the server has confirmed the boost, so a failed request can be tried
    // again.
    useMirrorStore.setState({ gift: null })
    setBoostUntil(until!)
    // The boost is stored either way, but the sheet doesn't open over another place. A notice
    // tells of it instead.
    if (!isStillHere()) return showStarNotice(isCardHidden() ? 'privacy.paused.on' : 'boostLive.running')
    haptic('reward')
    useBoostLiveStore.getState().show()
  } catch (error) {
    haptic('warning')
    showStarNotice(failureText(error))
  } finally {
    // Also runs after the early returns above, otherwise later taps would do nothing.
    looking = false
  }
}

/** Handles a tap on the star of another user's card. */
export function openBoost(): void {
  haptic('medium')
  void becomeStar()
}
