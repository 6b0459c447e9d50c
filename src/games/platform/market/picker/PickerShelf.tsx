import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/ui/i18n/hooks'
import { Scroller } from '#/ui/kit/Scroller'
import { PickerCell } from './PickerCell'
import type { PickableShelf } from './picker'

interface PickerShelfProps {
  shelf: PickableShelf
  /** The id of the item in the bar, if it is from this shelf. */
  picked?: string
  onPick: (id: string) => void
}

export function PickerShelf({ shelf: { label, note, items }, picked, onPick }: PickerShelfProps) {
  const t = useT()
  const num = useNum()
  const locked = items.filter(({ owned }) => !owned).length
  return (
    <section>
      <header className="flex flex-wrap items-baseline gap-x-2 px-5 pb-2">
        <h3 className="h3 shrink-0">{label}</h3>
        <span className="small min-w-0 grow basis-32 text-pretty text-ink-muted">{note}</span>
        <span className="tiny shrink-0 text-ink-muted">{locked ? t('shop.locked', { n: num(locked) }) : t('shop.allYours')}</span>
      </header>
      <Scroller role="listbox" aria-label={label} aria-orientation="horizontal" className="flex gap-2 px-5">
        {items.map((item) => (
          <PickerCell
            key={item.id}
            item={item}
            active={item.id === picked}
            onPick={() => {
              haptic('light')
              onPick(item.id)
            }}
          />
        ))}
      </Scroller>
    </section>
  )
}
