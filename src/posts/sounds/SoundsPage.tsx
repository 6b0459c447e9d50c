import { FileAudio, Mic, Search } from 'lucide-react'
import { useDeferredValue, useEffect, useRef, useState } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { cutText } from '#/core/text/cutText'
import { includesFolded } from '#/core/text/match'
import { normalizeText } from '#/core/text/normalize'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { Input } from '#/ui/kit/fields/Input'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { NothingFound } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { Screen } from '#/ui/kit/screens/Screen'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { LOOPS } from './loops'
import { SoundRecordSheet } from './SoundRecordSheet'
import { SoundRow } from './SoundRow'
import { soundPlayer } from './soundPlayer'
import { type SoundClip, useSoundsStore } from './soundsStore'

/** In seconds. */
const MAX_SECONDS = 30
const TITLE_MAX = 40

const mostUsed = (a: SoundClip, b: SoundClip) => b.uses - a.uses || b.createdAt - a.createdAt

/** The length in seconds; null if the file can't be played. */
async function lengthOf(src: string): Promise<number | null> {
  const audio = new Audio()
  audio.preload = 'metadata'
  const seconds = await new Promise<number>((resolve) => {
    audio.onloadedmetadata = () => resolve(audio.duration)
    audio.onerror = () => resolve(0)
    audio.src = src
  })
  return Number.isFinite(seconds) && seconds > 0 ? seconds : null
}

/** The sounds that can be added to a post. */
export function SoundsPage() {
  const t = useT()
  const navigate = useNavigate()
  const me = useMePerson()
  const { byId, order, add } = useSoundsStore()
  const [query, setQuery] = useState('')
  const wanted = normalizeText(useDeferredValue(query))
  const [recording, setRecording] = useState(false)
  const file = useRef<HTMLInputElement>(null)
  useEffect(() => () => soundPlayer.stop(), [])

  const findSounds = (ids: readonly string[]) => ids.flatMap((id) => byId[id] ?? [])
  const mine = findSounds(order)
  const used = Object.values(byId)
    .filter(({ uses }) => uses > 0)
    .sort(mostUsed)
  const originals = findSounds(LOOPS.map(({ id }) => id))
  const found = [...new Set([...mine, ...used, ...originals])].filter(({ title, author }) =>
    [title.fa, title.en, author ? author.name : ''].some((text) => includesFolded(normalizeText(text), wanted)),
  )

  function openComposer({ id }: SoundClip): void {
    haptic('medium')
    navigate(`/post/new?sound=${encodeURIComponent(id)}`)
  }
  async function addSoundFile(picked: File): Promise<void> {
    const isStillHere = guardNavigation()
    const src = URL.createObjectURL(picked)
    const seconds = await lengthOf(src)
    if (!seconds) {
      haptic('error')
      return URL.revokeObjectURL(src)
    }
    const title = cutText(picked.name.replace(/\.[a-z0-9]+$/i, ''), TITLE_MAX)
    const clip = add({ title, author: me, src, start: 0, end: Math.min(MAX_SECONDS, seconds), origin: 'file' })
    if (isStillHere()) openComposer(clip)
  }

  const renderSection = (title: string, sounds: readonly SoundClip[], empty?: string, author = true) =>
    (sounds.length > 0 || empty) && (
      <ListGroup title={title}>
        {sounds.map((sound) => (
          <SoundRow key={sound.id} sound={sound} author={author} onOpen={() => navigate(`/sound/${encodeURIComponent(sound.id)}`)} />
        ))}
        {!sounds.length && empty && <EmptyState small drawing={<NothingFound />} title={empty} className="py-6" />}
      </ListGroup>
    )
  return (
    <Screen
      title={t('sounds.title')}
      bar={
        <Input
          value={query}
          aria-label={t('sounds.search')}
          placeholder={t('sounds.search')}
          enterKeyHint="search"
          icon={<Search size={18} />}
          onChange={(event) => setQuery(event.target.value)}
          onClear={() => setQuery('')}
        />
      }
    >
      {wanted ? (
        renderSection(t('sounds.results'), found, t('sounds.noResults'))
      ) : (
        <>
          <ListGroup>
            <ListRow
              icon={<Mic size={19} />}
              tone="love"
              title={t('sounds.make.record')}
              hint={t('sounds.make.recordHint')}
              onClick={() => setRecording(true)}
            />
            <ListRow
              icon={<FileAudio size={19} />}
              title={t('sounds.make.file')}
              hint={t('sounds.make.fileHint')}
              onClick={() => file.current?.click()}
            />
          </ListGroup>
          {renderSection(t('sounds.mine'), mine, t('sounds.mineEmpty'))}
          <AdSlot slot="sounds.list.inline" />
          {renderSection(t('sounds.trending'), used)}
          {renderSection(t('sounds.originals'), originals, undefined, false)}
        </>
      )}
      <SoundRecordSheet
        open={recording}
        onClose={() => {
          soundPlayer.stop()
          setRecording(false)
        }}
        onSaved={openComposer}
      />
      <input
        ref={file}
        type="file"
        accept="audio/*"
        hidden
        onChange={({ currentTarget }) => {
          const [picked] = currentTarget.files ?? []
          currentTarget.value = ''
          if (picked) void addSoundFile(picked)
        }}
      />
    </Screen>
  )
}
