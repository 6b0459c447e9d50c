import { activeSanctions, useAccountStore } from '#/core/access/accountStore'
import { useNow } from '#/core/clock/useNow'
import { useAttentionStore, WHATS_NEW } from '#/core/device/attentionStore'
import { daysUntil, HOUR } from '#/lib/time'
import { useWalletStore } from '#/rewards/walletStore'

/** Something that needs the user's attention. `act`: they must do something. `know`: it is worth knowing. */
export interface AttentionItem {
  id: 'sanction' | 'perms' | 'support' | 'goldEnd' | 'news'
  level: 'act' | 'know'
  n: number
  /** The group of the settings that it belongs to. */
  group: 'you' | 'app' | 'help' | 'money'
}

export interface Attention {
  items: AttentionItem[]
  act: number
  know: number
  /** Changes with every new reason. */
  sig: string
}

const GOLD_WARNING_DAYS = 3

export function useAttention(): Attention {
  const sanctions = useAccountStore((account) => activeSanctions(account.sanctions).length)
  const perms = useAttentionStore((marks) => marks.perms)
  const tickets = useAttentionStore((marks) => marks.tickets)
  const newsSeen = useAttentionStore((marks) => marks.newsSeen)
  const goldUntil = useWalletStore(({ gold, goldUntil }) => (gold ? goldUntil : null))
  const now = useNow(HOUR, goldUntil)

  const items: AttentionItem[] = []
  if (sanctions) items.push({ id: 'sanction', level: 'act', n: sanctions, group: 'you' })
  if (perms) items.push({ id: 'perms', level: 'know', n: perms, group: 'app' })
  if (tickets) items.push({ id: 'support', level: 'know', n: tickets, group: 'help' })
  const goldDays = goldUntil === null ? Number.POSITIVE_INFINITY : daysUntil(goldUntil, now)
  if (goldDays <= GOLD_WARNING_DAYS) items.push({ id: 'goldEnd', level: 'know', n: goldDays, group: 'money' })
  if (WHATS_NEW.rows.length && newsSeen < WHATS_NEW.version)
    items.push({ id: 'news', level: 'know', n: WHATS_NEW.rows.length, group: 'app' })

  const itemsOfLevel = (level: AttentionItem['level']) => items.filter((item) => item.level === level)
  return {
    items,
    act: itemsOfLevel('act').reduce((sum, { n }) => sum + n, 0),
    know: itemsOfLevel('know').length,
    sig: items.map(({ id, n }) => `${id}:${n}`).join('|'),
  }
}
