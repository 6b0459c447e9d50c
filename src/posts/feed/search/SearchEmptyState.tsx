import { useT } from '#/ui/i18n/hooks'
import { NothingFound } from '#/ui/kit/drawings'
import { EmptyState } from '#/ui/kit/EmptyState'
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
      <EmptyState
        drawing={<NothingFound />}
        title={tag && query.length > 1 ? t('explore.search.tag.empty') : t('explore.search.empty', { q: query })}
        action={narrowed ? { label: t('explore.search.empty.settings'), onPress: onSettings } : undefined}
      />
      <CityScopeRow cities={cities} onPick={onCity} />
    </>
  )
}
