import { ChevronRight } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '../buttons/PlainButton'

interface SectionHeaderProps {
  title: string
  /** A short description. */
  hint?: string
  onAll?: () => unknown
}

/** The title of a page's section, with a button to see everything in it. */
export function SectionHeader({ title, hint, onAll }: SectionHeaderProps) {
  const t = useT()
  return (
    <header className="flex items-baseline gap-2 px-1 pb-2">
      <h2 className="h2 shrink-0">{title}</h2>
      <span className="small min-w-0 flex-1 text-ink-muted">{hint}</span>
      {onAll && (
        <PlainButton
          aria-label={`${t('game.all')}: ${title}`}
          className="hit small inline-flex shrink-0 items-center gap-1 rounded-md text-ink-muted"
          feel="select"
          onClick={() => onAll()}
        >
          {t('game.all')}
          <ChevronRight aria-hidden="true" size={16} className="mirror" />
        </PlainButton>
      )}
    </header>
  )
}
