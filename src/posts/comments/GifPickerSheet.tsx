import { Search } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { usePick, useT } from '#/core/i18n/hooks'
import { useFurtherPages } from '#/core/net/reading/useFurtherPages'
import { useLoad } from '#/core/net/reading/useLoad'
import { useSearch } from '#/core/net/reading/useSearch'
import { Chip } from '#/ui/kit/buttons/Chip'
import { Input } from '#/ui/kit/fields/Input'
import { InfiniteSentinel } from '#/ui/kit/lists/InfiniteSentinel'
import { NothingFound } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { GifGrid, GifSkeleton } from './GifGrid'
import { type Gif, type GifPage, type GifTopic, gifTopics, listGifs, recentGifs, rememberGif, searchGifs, suggestGifs } from './gifs'

const DEBOUNCE_MS = 280
const DETENTS = [0.62, 0.94]

/** The content of the grid. `term` is a topic, `find` the user's own search. */
type View = { kind: 'recent' | 'trend' | 'popular' } | { kind: 'term' | 'find'; text: string }

const fetchGifs = (view: View, cursor: string | null): Promise<GifPage> =>
  'text' in view ? searchGifs(view.text, cursor) : listGifs(view.kind === 'popular' ? 'popular' : 'trend', cursor)

interface GifPickerSheetProps {
  open: boolean
  onClose: () => void
  onPick: (gif: Gif) => void
}

export function GifPickerSheet({ open, onClose, onPick }: GifPickerSheetProps) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('explore.comment.gif')} detents={DETENTS}>
      <Picker
        onPick={(gif) => {
          haptic('select')
          rememberGif(gif)
          onPick(gif)
          onClose()
        }}
      />
    </Sheet>
  )
}

const NO_TOPICS: readonly GifTopic[] = []
const NO_GIFS: GifPage = { gifs: [], cursor: null }

/** Only mounted while the sheet is open, so each opening starts anew. */
function Picker({ onPick }: { onPick: (gif: Gif) => void }) {
  const t = useT()
  const pick = usePick()
  const [recent] = useState(recentGifs)
  const [chosen, setChosen] = useState<View>({ kind: recent.length ? 'recent' : 'trend' })
  const [text, setText] = useState('')
  /** The text once the user pauses. */
  const [query, setQuery] = useState('')
  const { data: topics = NO_TOPICS } = useLoad(() => gifTopics(), [])
  const { found: suggested } = useSearch(text.trim() || null, (signal) => suggestGifs(text.trim(), signal))
  const view: View = query ? { kind: 'find', text: query } : chosen
  const key = 'text' in view ? `${view.kind}:${view.text}` : view.kind
  const isRecent = view.kind === 'recent'
  const { data, isLoading, failed, reload } = useLoad(!isRecent && (() => fetchGifs(view, null)), [key])
  const first = isRecent ? { gifs: recent, cursor: null } : data
  const { list, loadMore } = useFurtherPages(key, 'gifs', first ?? NO_GIFS, (cursor) => fetchGifs(view, cursor))

  function search(words: string): void {
    setText(words)
    setQuery(words.trim())
    // What shows after the search.
    if (words.trim()) setChosen({ kind: 'trend' })
  }
  const searchNow = useEffectEvent(search)
  useEffect(() => {
    const timer = setTimeout(() => searchNow(text), DEBOUNCE_MS)
    return () => clearTimeout(timer)
  }, [text])

  return (
    <>
      <div className="sticky -top-1 z-1 -mx-5 flex flex-col gap-2 bg-surface px-5 pt-1 pb-3">
        <Input
          value={text}
          icon={<Search size={18} />}
          enterKeyHint="search"
          aria-label={t('gif.search')}
          placeholder={t('gif.search')}
          onChange={(event) => setText(event.target.value)}
          onClear={() => search('')}
        />
        <Scroller className="-mx-5 flex gap-2 px-5">
          {query
            ? suggested?.map((word) => (
                <Chip key={word} active={query === word} onClick={() => search(word)}>
                  {word}
                </Chip>
              ))
            : (['recent', 'trend', 'popular'] as const)
                .filter((kind) => kind !== 'recent' || recent.length > 0)
                .map((kind) => (
                  <Chip key={kind} active={view.kind === kind} onClick={() => setChosen({ kind })}>
                    {t(kind === 'trend' ? 'gif.hot' : `gif.${kind}`)}
                  </Chip>
                ))}
          {!query &&
            topics.map((topic) => (
              <Chip key={topic.term} active={key === `term:${topic.term}`} onClick={() => setChosen({ kind: 'term', text: topic.term })}>
                {pick(topic)}
              </Chip>
            ))}
        </Scroller>
      </div>
      {isLoading && <GifSkeleton />}
      {failed && <OfflineState onRetry={reload} />}
      {first && !list.gifs.length && <EmptyState small drawing={<NothingFound />} title={t('gif.empty')} text={t('gif.emptyHint')} />}
      {list.gifs.length > 0 && <GifGrid gifs={list.gifs} onPick={onPick} />}
      {list.cursor && <InfiniteSentinel margin={400} onMore={loadMore} />}
    </>
  )
}
