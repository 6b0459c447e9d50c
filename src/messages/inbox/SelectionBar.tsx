import { Archive, ArchiveRestore, Bell, BellOff, CheckCheck, CircleDashed, ListChecks, type LucideIcon, Trash2, X } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import './InboxHeader.css'

interface SelectionBarProps {
  count: number
  allPicked: boolean
  allArchived: boolean
  allMuted: boolean
  onCancel: () => void
  onSelectAll: () => void
  onSelectNone: () => void
  onRead: () => void
  onArchive: (archived: boolean) => void
  onMute: (muted: boolean) => void
  onDelete: () => void
}

/** Replaces the header while conversations are selected, and offers actions on all of them. */
export function SelectionBar({ count, allPicked, allArchived, allMuted, ...on }: SelectionBarProps) {
  const t = useT()
  const num = useNum()
  const title = t('msg.pick.title', { n: num(count) })
  const actions: [label: TextKey, icon: LucideIcon, run: () => void][] = [
    allPicked ? ['msg.pick.none', CircleDashed, on.onSelectNone] : ['msg.pick.all', ListChecks, on.onSelectAll],
    ['msg.pick.read', CheckCheck, on.onRead],
    [allArchived ? 'msg.pick.unarchive' : 'msg.pick.archive', allArchived ? ArchiveRestore : Archive, () => on.onArchive(!allArchived)],
    [allMuted ? 'msg.pick.unmute' : 'msg.pick.mute', allMuted ? Bell : BellOff, () => on.onMute(!allMuted)],
    ['msg.pick.delete', Trash2, on.onDelete],
  ]
  return (
    <div role="toolbar" aria-label={title} className="inbox-head">
      <HeaderButton round label={t('common.cancel')} icon={<X size={19} />} onClick={on.onCancel} />
      <b
        role="status"
        aria-label={title}
        title={title}
        className="small grid min-h-8 min-w-8 place-items-center rounded-full bg-brand px-2 text-on-brand"
      >
        {num(count)}
      </b>
      <div className="grid flex-1 grid-cols-[repeat(5,minmax(min-content,1fr))]">
        {actions.map(([label, Icon, run]) => (
          <PlainButton
            key={label}
            disabled={!count && run !== on.onSelectAll}
            className={cn(
              'tiny flex min-h-12 min-w-0 flex-col items-center justify-center gap-0.5 rounded-field transition-transform active:scale-90 disabled:opacity-40',
              label === 'msg.pick.delete' ? 'text-danger' : 'text-ink-muted',
            )}
            feel="select"
            onClick={() => run()}
          >
            <Icon aria-hidden="true" size={19} />
            <span className="max-w-full truncate">{t(label)}</span>
          </PlainButton>
        ))}
      </div>
    </div>
  )
}
