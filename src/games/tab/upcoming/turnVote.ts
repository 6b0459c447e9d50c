import { haptic } from '#/core/device/haptics'
import { getLocale } from '#/ui/i18n/locale'
import { translate } from '#/ui/i18n/translate'
import { pushAlert } from '#/ui/kit/alertStore'
import { type NextGame, useNextGamesStore } from './nextGamesStore'

/** Handles a tap on the vote button: adds the vote, or withdraws it. */
export async function turnVote({ id, mine }: NextGame): Promise<void> {
  haptic(mine.voted ? 'select' : 'success')
  if (await useNextGamesStore.getState().vote(id)) return
  haptic('error')
  pushAlert({ id: 'next.vote', tone: 'warning', title: translate(getLocale(), 'games.publish.failed') })
}
