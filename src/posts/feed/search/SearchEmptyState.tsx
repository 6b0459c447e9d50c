import { useT } from '#/core/i18n/hooks'
import { NothingFound } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'

interface SearchEmptyStateProps {
  query: string
  /** The search was for a tag. */
  tag: boolean
  /** The explore feed has active filters. */
  narrowed: boolean
  onSettings: () => unknown
}

export function SearchEmptyState({ query, tag, narrowed, onSettings }: SearchEmptyStateProps) {
  const t = useT()
  return (
    <EmptyState
      drawing={<NothingFound />}
      title={tag && query.length > 1 ? t('explore.search.tag.empty') : t('explore.search.empty', { q: query })}
      action={narrowed ? { label: t('explore.search.empty.settings'), onPress: onSettings } : undefined}
    />
  )
}
