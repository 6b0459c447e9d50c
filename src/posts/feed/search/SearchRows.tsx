import { Hash, MapPin } from 'lucide-react'
import { useNum, usePercent, usePick, useT } from '#/core/i18n/hooks'
import type { City } from '#/core/text/cities'
import { langAndDir } from '#/core/text/langAndDir'
import type { Person } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { StyledName } from '#/ui/identity/StyledName'
import { sealOfPerson } from '#/ui/identity/someone'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { Chip } from '#/ui/kit/buttons/Chip'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Bone, Bones } from '#/ui/kit/screens/Bones'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { Badge } from '#/ui/kit/text/Badge'
import { PostPicture } from '../../PostPicture'
import type { Post } from '../../post'
import { MatchHighlight } from './MatchHighlight'
import type { FoundTag } from './searchTags'

const ROW = 'flex w-full items-center gap-3 rounded-2xl px-1 py-2 text-start transition-transform active:scale-[0.985]'

interface SearchSectionHeaderProps {
  title: string
  hint?: string
  more?: string
  onMore?: () => unknown
}

export const SearchSectionHeader = ({ title, hint, more, onMore }: SearchSectionHeaderProps) => (
  <header className="flex items-baseline gap-2 px-1 pb-2">
    <h2 className="h3 min-w-0 truncate">{title}</h2>
    {hint && <span className="small shrink-0 text-ink-muted tabular-nums">{hint}</span>}
    {more && onMore && (
      <PlainButton className="hit small ms-auto shrink-0 font-medium text-brand" feel="light" onClick={() => onMore()}>
        {more}
      </PlainButton>
    )}
  </header>
)

export function SearchSkeleton() {
  const t = useT()
  return (
    <Bones label={t('explore.search.searching')} className="flex flex-col gap-4">
      {['first', 'second', 'third'].map((row) => (
        <div key={row} className="flex items-center gap-3 px-1">
          <Bone className="size-10 shrink-0 rounded-full" />
          <div className="flex flex-1 flex-col gap-2">
            <Bone className="h-3.5 w-2/5 rounded-full" />
            <Bone className="h-3 w-3/5 rounded-full" />
          </div>
        </div>
      ))}
    </Bones>
  )
}

interface TagResultRowProps {
  tag: FoundTag
  terms: readonly string[]
  onClick: () => unknown
}

export function TagResultRow({ tag: { slug, posts_count }, terms, onClick }: TagResultRowProps) {
  const t = useT()
  const num = useNum()
  return (
    <PlainButton className={ROW} onClick={onClick}>
      <span aria-hidden="true" className="grid size-10 shrink-0 place-items-center rounded-full bg-brand-soft text-brand">
        <Hash size={19} />
      </span>
      <span className="min-w-0 flex-1">
        <span {...langAndDir(slug)} className="h3 block truncate [text-align:-webkit-match-parent]">
          <MatchHighlight text={`#${slug}`} terms={terms} />
        </span>
        <span className="small block text-ink-muted">{t('explore.search.results', { n: num(posts_count) })}</span>
      </span>
    </PlainButton>
  )
}

interface PersonResultRowProps {
  person: Person
  /** Somebody else in the list has the same name, so the username shows, too. */
  hasNamesake: boolean
  terms: readonly string[]
  onOpen: (person: Person) => unknown
}

export function PersonResultRow({ person, hasNamesake, terms, onOpen }: PersonResultRowProps) {
  const t = useT()
  const percent = usePercent()
  const seal = sealOfPerson(person)
  const bio = person.bio
  return (
    <PlainButton className={ROW} feel="select" onClick={() => onOpen(person)}>
      <PersonAvatar person={person} presence={person.online || undefined} />
      <span className="min-w-0 flex-1">
        <span className="h3 flex items-center gap-1">
          <StyledName gold={person.gold} look={person.style ?? undefined} className="min-w-0 truncate">
            <MatchHighlight text={person.name} terms={terms} />
          </StyledName>
          {seal && <VerifiedBadge kind={seal} size={18} />}
        </span>
        {hasNamesake && person.username && (
          <span dir="ltr" className="tiny block truncate text-ink-muted [text-align:-webkit-match-parent]">
            @{person.username}
          </span>
        )}
        {bio && (
          <span {...langAndDir(bio)} className="small block truncate text-ink-muted [text-align:-webkit-match-parent]">
            <MatchHighlight text={bio} terms={terms} />
          </span>
        )}
      </span>
      {person.match > 0 && <Badge tone="love">{t('explore.search.match', { p: percent(person.match) })}</Badge>}
    </PlainButton>
  )
}

export function PostResultTile({ post, onClick }: { post: Post; onClick: () => unknown }) {
  return (
    <PlainButton
      aria-label={post.caption || post.author.name}
      className="aspect-square overflow-hidden rounded-2xl transition-transform active:scale-[0.97]"
      onClick={onClick}
    >
      <PostPicture post={post} marks="likes" />
    </PlainButton>
  )
}

export function TagChip({ tag: { slug, posts_count }, onClick }: { tag: FoundTag; onClick: () => unknown }) {
  const num = useNum()
  return (
    <Chip className="max-w-full" onClick={onClick}>
      <span {...langAndDir(slug)} className="truncate font-bold text-ink">
        #{slug}
      </span>
      {posts_count > 0 && <span className="tiny text-ink-muted tabular-nums">{num(posts_count)}</span>}
    </Chip>
  )
}

interface CityChipsProps {
  cities: readonly City[]
  /** There are no other results. */
  alone: boolean
  onPick: (id: string) => unknown
}

/** Cities to which the user can limit the search. */
export function CityScopeRow({ cities, alone, onPick }: CityChipsProps) {
  const t = useT()
  const pick = usePick()
  if (!cities.length) return null
  return (
    <section>
      <SearchSectionHeader title={t(alone ? 'explore.search.places' : 'explore.search.scope')} />
      <Scroller className="flex gap-2">
        {cities.map(({ id, name, province }) => (
          <Chip key={id} icon={<MapPin size={15} />} onClick={() => onPick(id)}>
            {pick(name)}
            {cities.some((other) => other.id !== id && pick(other.name) === pick(name)) && ` (${pick(province)})`}
          </Chip>
        ))}
      </Scroller>
    </section>
  )
}
