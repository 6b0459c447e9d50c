/*
 * Gives haptic feedback at once, sends the vote through the store, and shows an alert if the
 * outcome isn't `ok`.
 */
import { haptic } from '#/core/device/haptics'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { type NextGame, useNextGamesStore } from './nextGamesStore'

/** Handles a tap on the vote button: adds the vote, or withdraws it. */
export async function toggleVote({ id, mine }: NextGame): Promise<void> {
  // Runs before the await, so `mine.voted` is still the state before the tap: true means that this
  // tap withdraws the vote.
  haptic(mine.voted ? 'select' : 'success')
  const outcome = await useNextGamesStore.getState().vote(id)
  if (outcome === 'ok') return
  haptic('error')
  pushAlert({ id: 'next.vote', tone: 'warning', title: translate(getLocale(), FAILURE_TEXTS[outcome]) })
}
