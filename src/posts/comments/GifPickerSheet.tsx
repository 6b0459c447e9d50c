import { Search } from 'lucide-react'
import { useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { usePick, useT } from '#/core/i18n/hooks'
import { isAbortError } from '#/core/net/searchCache'
import { useLoad } from '#/core/net/useLoad'
import { orElse } from '#/lib/rethrowBug'
import { Chip } from '#/ui/kit/Chip'
import { NothingFound } from '#/ui/kit/drawings'
import { EmptyState } from '#/ui/kit/EmptyState'
import { InfiniteSentinel } from '#/ui/kit/InfiniteSentinel'
import { Input } from '#/ui/kit/Input'
import { OfflineState } from '#/ui/kit/OfflineState'
import { Scroller } from '#/ui/kit/Scroller'
import { Sheet } from '#/ui/kit/Sheet'
import { GifGrid, GifSkeleton } from './GifGrid'
import { type Gif, type GifPage, type GifTopic, gifTopics, listGifs, recentGifs, rememberGif, searchGifs, suggestGifs } from './gifs'

const DEBOUNCE_MS = 280
const DETENTS = [0.62, 0.94]

/** The content of the grid. `term` is a topic, `find` the user's own search. */
type View = { kind: 'recent' | 'trend' | 'popular' } | { kind: 'term' | 'find'; text: string }

const fetchGifs = (view: View, cursor: string | null, signal?: AbortSignal): Promise<GifPage> =>
  'text' in view ? searchGifs(view.text, cursor, signal) : listGifs(view.kind === 'popular' ? 'popular' : 'trend', cursor, signal)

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

interface Shown extends GifPage {
  status: 'loading' | 'ready' | 'failed'
}
const NO_TOPICS: readonly GifTopic[] = []
const LOADING: Shown = { gifs: [], cursor: null, status: 'loading' }

/** Only mounted while the sheet is open, so each opening starts anew. */
function Picker({ onPick }: { onPick: (gif: Gif) => void }) {
  const t = useT()
  const pick = usePick()
  const [recent] = useState(recentGifs)
  const [view, setView] = useState<View>({ kind: recent.length ? 'recent' : 'trend' })
  const [text, setText] = useState('')
  const [query, setQuery] = useState('')
  const { data: topics = NO_TOPICS } = useLoad(() => gifTopics(), [])
  const [suggested, setSuggested] = useState<readonly string[]>([])
  const [shown, setShown] = useState<Shown>(LOADING)
  const [tries, setTries] = useState(0)
  const key = 'text' in view ? `${view.kind}:${view.text}` : view.kind

  function changeQuery(wanted: string): void {
    setText(wanted)
    setQuery(wanted.trim())
  }
  useEffect(() => {
    const timer = setTimeout(() => setQuery(text.trim()), DEBOUNCE_MS)
    return () => clearTimeout(timer)
  }, [text])
  useEffect(() => {
    if (!query) {
      setSuggested([])
      setView((now) => (now.kind === 'find' ? { kind: 'trend' } : now))
      return
    }
    setView({ kind: 'find', text: query })
    const asking = new AbortController()
    suggestGifs(query, asking.signal).then(setSuggested, () => {})
    return () => asking.abort()
  }, [query])

  // biome-ignore lint/correctness/useExhaustiveDependencies: `key` contains everything in `view`
  useEffect(() => {
    if (view.kind === 'recent') return setShown({ gifs: recent, cursor: null, status: 'ready' })
    setShown(LOADING)
    const asking = new AbortController()
    fetchGifs(view, null, asking.signal).then(
      (page) => !asking.signal.aborted && setShown({ ...page, status: 'ready' }),
      (error) => !isAbortError(error) && setShown({ ...LOADING, status: 'failed' }),
    )
    return () => asking.abort()
  }, [key, recent, tries])

  async function loadMoreGifs(): Promise<boolean> {
    const { cursor, gifs } = shown
    if (!cursor) return true
    const page = await fetchGifs(view, cursor).catch(orElse(null))
    setShown((now) => {
      // Another list has replaced it.
      if (now.gifs !== gifs) return now
      const fresh = page?.gifs.filter(({ id }) => !gifs.some((gif) => gif.id === id)) ?? []
      return { ...now, gifs: [...gifs, ...fresh], cursor: page ? page.cursor : cursor }
    })
    return !!page
  }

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
          onClear={() => changeQuery('')}
        />
        <Scroller className="-mx-5 flex gap-2 px-5">
          {query
            ? suggested.map((word) => (
                <Chip key={word} active={query === word} onClick={() => changeQuery(word)}>
                  {word}
                </Chip>
              ))
            : (['recent', 'trend', 'popular'] as const)
                .filter((kind) => kind !== 'recent' || recent.length > 0)
                .map((kind) => (
                  <Chip key={kind} active={view.kind === kind} onClick={() => setView({ kind })}>
                    {t(kind === 'trend' ? 'gif.hot' : `gif.${kind}`)}
                  </Chip>
                ))}
          {!query &&
            topics.map((topic) => (
              <Chip key={topic.term} active={key === `term:${topic.term}`} onClick={() => setView({ kind: 'term', text: topic.term })}>
                {pick(topic)}
              </Chip>
            ))}
        </Scroller>
      </div>
      {shown.status === 'loading' && <GifSkeleton />}
      {shown.status === 'failed' && <OfflineState onRetry={() => setTries(tries + 1)} />}
      {shown.status === 'ready' && !shown.gifs.length && (
        <EmptyState small drawing={<NothingFound />} title={t('gif.empty')} text={t('gif.emptyHint')} />
      )}
      {shown.gifs.length > 0 && <GifGrid gifs={shown.gifs} onPick={onPick} />}
      {shown.cursor && <InfiniteSentinel margin={400} onMore={loadMoreGifs} />}
    </>
  )
}
