import { Lock, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { daysLeft, STYLE_SLOTS, type StyleSlot, styleById } from '#/core/rules/styleCatalogue'
import { useStyleStore } from '#/rewards/style/styleStore'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { type StylePeek, useTriedStyle } from './useTriedStyle'

interface WornChipsProps {
  peek: StylePeek | null
  onTakeOff: (slot: StyleSlot) => unknown
}

/** The items that the user wears. A lock marks an item that isn't paid for, and a cross takes an item off. */
export function WornChips({ peek, onTakeOff }: WornChipsProps) {
  const look = useTriedStyle(peek)
  const t = useT()
  const num = useNum()
  const { grants, worn, now, wear } = useStyleStore()
  const tried = peek?.owned ? null : peek?.slot
  const chips = STYLE_SLOTS.flatMap((slot): ReactNode => {
    if (slot === 'face')
      return tried === slot ? (
        <Chip key={slot} locked>
          {t('style.slot.face')} · {t('style.peek')}
        </Chip>
      ) : (
        []
      )
    const item = styleById(look[slot] ?? '')
    if (!item) return []
    const name = t(`style.item.${item.id}`)
    const label = `${t(`style.slot.${slot}`)} · ${name}`
    if (tried === slot)
      return (
        <Chip key={slot} locked>
          {label} · {t('style.peek')}
        </Chip>
      )
    const days = daysLeft(grants[item.id], now)
    const takeOff = worn[slot] === item.id && t('style.takeOffOne', { name: `${t(`style.slot.${slot}`)} ${name}` })
    return (
      <Chip
        key={slot}
        takeOff={takeOff}
        onTakeOff={() => {
          wear(slot, null)
          onTakeOff(slot)
        }}
      >
        {label}
        {days !== null && ` · ${t('shop.daysLeft', { n: num(days) })}`}
      </Chip>
    )
  })
  return <Scroller className="scrollbar-none flex gap-1.5 rounded-full">{chips}</Scroller>
}

interface ChipProps {
  locked?: boolean
  takeOff?: string | false
  onTakeOff?: () => void
  children: ReactNode
}

const Chip = ({ locked, takeOff, onTakeOff, children }: ChipProps) => (
  <span className="tiny flex min-h-8 shrink-0 items-center gap-1 whitespace-nowrap rounded-full bg-fill px-3 text-ink-muted inset-ring inset-ring-line">
    {locked && <Lock aria-hidden="true" size={12} />}
    <span>{children}</span>
    {takeOff && (
      <IconButton label={takeOff} className="-me-2.5 size-7 rounded-full" onClick={onTakeOff}>
        <X size={14} />
      </IconButton>
    )}
  </span>
)
