import { Hash, MapPin, Search, X } from 'lucide-react'
import type { KeyboardEvent, RefObject } from 'react'
import { useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Spinner } from '#/ui/kit/screens/Spinner'

interface ExploreSearchFieldProps {
  ref: RefObject<HTMLInputElement | null>
  text: string
  /** The tag or city to which the search is limited. */
  tag: string | null
  city: string | null
  loading: boolean
  onType: (text: string) => unknown
  onKeyDown: (event: KeyboardEvent) => unknown
  onClearScope: () => unknown
}

export function ExploreSearchField({ ref, text, tag, city, loading, onType, onKeyDown, onClearScope }: ExploreSearchFieldProps) {
  const t = useT()
  const scopeName = tag ? `#${tag}` : city
  return (
    <div className="flex h-12 min-w-0 flex-1 items-center gap-2 rounded-full bg-fill ps-4 pe-1.5 inset-ring inset-ring-line shadow-fill focus-within:inset-ring-2 focus-within:inset-ring-brand">
      {loading ? (
        <span role="status" aria-label={t('explore.search.searching')} className="shrink-0 text-brand">
          <Spinner size={18} />
        </span>
      ) : (
        <Search aria-hidden="true" size={18} className="shrink-0 text-ink-faint" />
      )}
      {scopeName && (
        <PlainButton
          aria-label={t('explore.search.scope.clear', { name: scopeName })}
          className="small inline-flex min-h-8 max-w-[55%] shrink-0 items-center gap-1 rounded-full bg-brand-soft ps-2.5 pe-2 font-bold text-brand"
          onClick={onClearScope}
        >
          {tag ? <Hash aria-hidden="true" size={13} /> : <MapPin aria-hidden="true" size={13} />}
          <bdi className="truncate">{tag ?? city}</bdi>
          <X aria-hidden="true" size={13} />
        </PlainButton>
      )}
      <input
        ref={ref}
        value={text}
        aria-label={t('explore.search')}
        placeholder={tag ? t('explore.search.inTag', { tag }) : t('explore.search.placeholder')}
        {...langAndDir(text)}
        enterKeyHint="search"
        autoComplete="off"
        autoCorrect="off"
        spellCheck={false}
        className="h-full min-w-0 flex-1 bg-transparent outline-none placeholder:text-ink-faint"
        onChange={(event) => onType(event.target.value)}
        onKeyDown={onKeyDown}
      />
      {text && (
        <IconButton
          label={t('explore.search.clear')}
          className="size-9 rounded-full"
          onClick={() => {
            onType('')
            ref.current?.focus()
          }}
        >
          <X size={16} />
        </IconButton>
      )}
    </div>
  )
}
