import { Clock, Hash, MapPin, X } from 'lucide-react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { allCities } from '#/core/text/cities'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import type { Post } from '../../post'
import { postCity } from '../../postCity'
import { SearchSectionHeader, TagChip } from './SearchRows'
import { type SearchHistoryEntry, useSearchHistory } from './searchHistory'
import { useTrendingTags } from './searchTags'

const MAX_CITIES = 6

const MARKS = { query: Clock, topic: Hash, tag: Hash, city: MapPin }

interface SearchStartViewProps {
  /** The posts of the feed, whose cities are offered. */
  posts: readonly Post[]
  onRun: (entry: SearchHistoryEntry) => unknown
  onTag: (slug: string) => unknown
  onCity: (id: string) => unknown
}

/** Shown before the user has typed anything: recent searches, popular tags, and the cities of the posts. */
export function SearchStartView({ posts, onRun, onTag, onCity }: SearchStartViewProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const { entries, remove, clear } = useSearchHistory()
  const trending = useTrendingTags()
  const cities = busiestCities(posts)
  return (
    <>
      {entries.length > 0 && (
        <section>
          <header className="flex items-center justify-between px-1">
            <h2 className="h3">{t('explore.search.recent')}</h2>
            <PlainButton className="hit small font-medium text-ink-muted" feel="warning" onClick={clear}>
              {t('explore.search.clearAll')}
            </PlainButton>
          </header>
          {entries.map((entry) => {
            const Mark = MARKS[entry.kind]
            return (
              <div key={`${entry.kind} ${entry.value}`} className="flex items-center">
                <PlainButton className="flex min-w-0 flex-1 items-center gap-3 px-1 py-2.5 text-start" onClick={() => onRun(entry)}>
                  <Mark aria-hidden="true" size={18} className="shrink-0 text-ink-faint" />
                  <bdi className="truncate">{entry.label}</bdi>
                </PlainButton>
                <IconButton label={t('explore.search.remove')} onClick={() => remove(entry)}>
                  <X size={16} />
                </IconButton>
              </div>
            )
          })}
        </section>
      )}
      {trending.length > 0 && (
        <section>
          <SearchSectionHeader title={t('explore.search.trending')} />
          <div className="flex flex-wrap gap-2">
            {trending.map((tag) => (
              <TagChip key={tag.slug} tag={tag} onClick={() => onTag(tag.slug)} />
            ))}
          </div>
        </section>
      )}
      {cities.length > 0 && (
        <section>
          <SearchSectionHeader title={t('explore.search.places')} />
          <div className="grid grid-cols-2 gap-2">
            {cities.map(({ city, count }) => (
              <PlainButton
                key={city.id}
                className="flex items-center gap-3 rounded-card bg-fill p-3 text-start inset-ring inset-ring-line shadow-fill transition-transform active:scale-[0.98]"
                onClick={() => onCity(city.id)}
              >
                <span aria-hidden="true" className="grid size-9 shrink-0 place-items-center rounded-full bg-brand-soft text-brand">
                  <MapPin size={17} />
                </span>
                <span className="min-w-0">
                  <span className="h3 block truncate">{pick(city.name)}</span>
                  <span className="tiny block text-ink-muted">{t('explore.search.results', { n: num(count) })}</span>
                </span>
              </PlainButton>
            ))}
          </div>
        </section>
      )}
    </>
  )
}

/** The cities from which most of these posts are. Equal ones keep the gazetteer's order. */
function busiestCities(posts: readonly Post[]) {
  const counts = new Map<string, number>()
  for (const city of posts.map(postCity)) if (city) counts.set(city, (counts.get(city) ?? 0) + 1)
  if (!counts.size) return []
  return allCities()
    .flatMap((city) => ({ city, count: counts.get(city.id) ?? 0 }))
    .filter(({ count }) => count > 0)
    .sort((a, b) => b.count - a.count)
    .slice(0, MAX_CITIES)
}
