/*
 * Renders one shelf as a heading and a horizontal row of cells. It keeps no state: the parent
 * passes in the picked id, and taps go back up as item ids.
 */
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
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
  // Counts free items too, as long as the user hasn't taken them. With 8 items of which 5 are
  // owned, the header says 3 are locked. With 0, which includes an empty shelf, it says that all
  // are owned.
  const locked = items.filter(({ owned }) => !owned).length
  return (
    <section>
      <header className="flex flex-wrap items-baseline justify-between gap-x-2 px-5 pb-2">
        <h3 className="h3">{label}</h3>
        <span className="tiny text-ink-muted">{locked ? t('shop.locked', { n: num(locked) }) : t('shop.allYours')}</span>
        <span className="small w-full text-pretty text-ink-muted">{note}</span>
      </header>
      <Scroller role="listbox" aria-label={label} aria-orientation="horizontal" className="flex gap-2 px-5">
        {items.map((item) => (
          <PickerCell
            key={item.id}
            item={item}
            active={item.id === picked}
            onPick={() => {
              haptic('light')
              // Passes only the item id, since the parent already knows which shelf this is.
              onPick(item.id)
            }}
          />
        ))}
      </Scroller>
    </section>
  )
}
