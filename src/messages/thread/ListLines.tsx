import { useDir, useT } from '#/core/i18n/hooks'
import type { SystemLine as Line } from '#/messages/records'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { systemLineIcon, systemLineKey } from './systemLines'
import { useThreadTools } from './threadTools'

const CHIP =
  'tiny mx-auto flex w-fit items-center gap-1.5 rounded-full bg-(--kv-c-them,var(--kv-surface)) px-3 py-1 text-ink-muted shadow-elev-1'

/** Marks the start of a day. A tap lists all days. */
export function DayChip({ label }: { label: string }) {
  const t = useT()
  const dir = useDir()
  const { view } = useThreadTools()
  return (
    <div className="day pt-3 pb-1.5">
      <PlainButton
        dir={dir}
        aria-label={`${label} · ${t('chat.jump.title')}`}
        className={CHIP}
        feel="select"
        onClick={() => view.getState().openSheet({ kind: 'jump' })}
      >
        {label}
      </PlainButton>
    </div>
  )
}

/** An event of the conversation, such as a match or a block. */
export function SystemLine({ id, line }: { id: string; line: Line }) {
  const t = useT()
  const Icon = systemLineIcon(line)
  return (
    <div data-mid={id} className="py-2">
      <p dir={useDir()} className={CHIP}>
        <Icon size={13} className="text-brand" />
        {t(systemLineKey(line))}
      </p>
    </div>
  )
}
