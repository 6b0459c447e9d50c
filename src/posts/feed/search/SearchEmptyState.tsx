import { useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { NothingFound } from '#/ui/kit/drawings'
import type { City } from '#/ui/text/cities'
import { CityScopeRow } from './SearchRows'

interface SearchEmptyStateProps {
  query: string
  /** It was a tag. */
  tag: boolean
  /** Filters narrow what explore shows. */
  narrowed: boolean
  cities: readonly City[]
  onSettings: () => unknown
  onCity: (id: string) => unknown
}

export function SearchEmptyState({ query, tag, narrowed, cities, onSettings, onCity }: SearchEmptyStateProps) {
  const t = useT()
  return (
    <>
      <div className="flex flex-col items-center gap-4 pt-10 text-center">
        <NothingFound />
        <p className="text-balance text-ink-muted">
          {tag && query.length > 1 ? t('explore.search.tag.empty') : t('explore.search.empty', { q: query })}
        </p>
        {narrowed && <Button onClick={onSettings}>{t('explore.search.empty.settings')}</Button>}
      </div>
      <CityScopeRow cities={cities} onPick={onCity} />
    </>
  )
}
