import { Bug, CreditCard, Ellipsis, Handshake, ImageIcon, Lightbulb, type LucideIcon, ShieldAlert, UserRound } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { ListRow } from '#/ui/kit/lists/ListRow'
import type { Tone } from '#/ui/kit/tones'
import type { TicketCategory } from './ticketCategories'

const LOOKS: Record<TicketCategory['id'], [icon: LucideIcon, tone: Tone]> = {
  payment: [CreditCard, 'gold'],
  account: [UserRound, 'brand'],
  safety: [ShieldAlert, 'danger'],
  bug: [Bug, 'warning'],
  content: [ImageIcon, 'diamond'],
  idea: [Lightbulb, 'gold'],
  sponsor: [Handshake, 'love'],
  other: [Ellipsis, 'neutral'],
}

/** A category for a new ticket. */
export function CategoryRow({ category, onPick }: { category: TicketCategory; onPick: () => void }) {
  const t = useT()
  const [Icon, tone] = LOOKS[category.id]
  return (
    <ListRow
      icon={<Icon size={19} />}
      tone={tone}
      title={t(`ticket.cat.${category.id}`)}
      hint={t(`ticket.cat.${category.id}.hint`)}
      badge={category.urgent && t('support.state.urgent')}
      badgeTone="danger"
      onClick={onPick}
    />
  )
}
