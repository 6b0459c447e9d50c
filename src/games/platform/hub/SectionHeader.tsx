import { ChevronRight } from 'lucide-react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/ui/i18n/hooks'

/** The name of a part of the games' page, and the way to all of it. */
export function SectionHeader({ title, onAll }: { title: string; onAll?: () => unknown }) {
  const t = useT()
  return (
    <header className="flex items-center justify-between gap-3 px-1 pb-2">
      <h2 className="h2 min-w-0 truncate">{title}</h2>
      {onAll && (
        <button
          type="button"
          aria-label={`${t('game.all')}: ${title}`}
          className="hit small inline-flex shrink-0 items-center gap-1 rounded-md text-ink-muted"
          onClick={() => {
            haptic('select')
            onAll()
          }}
        >
          {t('game.all')}
          <ChevronRight aria-hidden="true" size={16} className="mirror" />
        </button>
      )}
    </header>
  )
}
