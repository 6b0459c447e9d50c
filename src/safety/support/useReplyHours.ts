import { useNum, useT } from '#/core/i18n/hooks'
import { useWalletStore } from '#/rewards/walletStore'
import { useTicketsStore } from './ticketsStore'

/** How many hours a reply takes for this user, and the text that says so. */
export function useReplyHours() {
  const t = useT()
  const num = useNum()
  const gold = useWalletStore((wallet) => wallet.gold)
  const { replyHours } = useTicketsStore(({ meta }) => meta)
  const priority = replyHours.gold ?? 4
  const standard = replyHours.normal ?? 24
  const promise = gold ? t('support.eta.priority', { h: num(priority) }) : t('support.eta.standard', { h: num(standard) })
  return { gold, priority, standard, promise }
}
