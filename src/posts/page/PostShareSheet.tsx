import { Check, Search } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import type { Person } from '#/people/person'
import { useShareTargets } from '#/people/useReachablePeople'
import { useNum, usePick, useT } from '#/ui/i18n/hooks'
import { PersonFace } from '#/ui/identity/PersonFace'
import { Button } from '#/ui/kit/Button'
import { cn } from '#/ui/kit/cn'
import { Input } from '#/ui/kit/Input'
import { ShareRow } from '#/ui/kit/ShareRow'
import { Sheet } from '#/ui/kit/Sheet'
import { normalizeText } from '#/ui/text/normalize'
import type { Post } from '../post'
import { usePostActions } from '../postActions'
import { postLink, sendToPeople } from './sharing'

const DETENTS = [0.62, 0.94]
const BRIEFLY_MS = 1600
const CLOSE_AFTER_MS = 900
const WAYS = ['copy', 'telegram', 'whatsapp', 'sms', 'more'] as const

interface PostShareSheetProps {
  /** The sheet is open while it is set. */
  post: Post | null
  onClose: () => void
}

/** Sends a post to people in the app, or its link out of it. */
export function PostShareSheet({ post, onClose }: PostShareSheetProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const people = useShareTargets(post !== null)
  const [search, setSearch] = useState('')
  const [picked, setPicked] = useState<ReadonlySet<number>>(new Set())
  const [state, setState] = useState<'idle' | 'sending' | 'done' | 'failed'>('idle')
  const [openFor, setOpenFor] = useState<number>()
  if (post && post.id !== openFor) {
    setOpenFor(post.id)
    setSearch('')
    setPicked(new Set())
    setState('idle')
  }
  const shownId = useRef<number>(undefined)
  useEffect(() => {
    shownId.current = post?.id
  }, [post])
  const close = () => {
    setOpenFor(undefined)
    onClose()
  }

  const wanted = normalizeText(search)
  const shown = people.filter(({ name }) => normalizeText(pick(name)).includes(wanted))
  function toggle(id: number): void {
    const next = new Set(picked)
    if (!next.delete(id)) next.add(id)
    setPicked(next)
  }

  async function send(): Promise<void> {
    if (!post || state !== 'idle') return
    haptic('medium')
    setState('sending')
    const sent = await sendToPeople(post, [...picked])
    // Another post may be shared by then.
    const isStillOpen = () => shownId.current === post.id
    if (!isStillOpen()) return
    setState(sent ? 'done' : 'failed')
    if (sent) setTimeout(() => isStillOpen() && close(), CLOSE_AFTER_MS)
    else setTimeout(() => isStillOpen() && setState('idle'), BRIEFLY_MS)
  }

  const label = {
    idle: t('explore.share.send', { n: num(picked.size) }),
    sending: t('explore.share.send', { n: num(picked.size) }),
    done: t('chat.post.sent'),
    failed: t('explore.share.failed'),
  }[state]
  return (
    <Sheet
      open={post !== null}
      onClose={close}
      title={t('explore.share.title')}
      detents={DETENTS}
      footer={
        <div className="flex flex-col gap-2">
          {post && (
            <ShareRow
              key={post.id}
              title={pick(post.author.name)}
              text={pick(post.caption).trim() || pick(post.author.name)}
              link={postLink(post.id)}
              ways={WAYS}
              onShared={() => usePostActions.getState().shareOut(post.id, post.shares)}
            />
          )}
          {picked.size > 0 && (
            <Button
              variant="primary"
              tone={state === 'failed' ? 'danger' : undefined}
              size="lg"
              block
              loading={state === 'sending'}
              icon={state === 'done' && <Check size={19} />}
              onClick={send}
            >
              {label}
            </Button>
          )}
        </div>
      }
    >
      <div className="sticky -top-1 z-1 -mx-5 bg-surface px-5 pt-1 pb-4">
        <Input
          value={search}
          icon={<Search size={18} />}
          aria-label={t('explore.share.search')}
          placeholder={t('explore.share.search')}
          onChange={(event) => setSearch(event.target.value)}
          onClear={() => setSearch('')}
        />
      </div>
      {!shown.length && <p className="py-8 text-center text-ink-muted">{t(wanted ? 'explore.share.noMatch' : 'explore.share.nobody')}</p>}
      <div className="grid grid-cols-3 gap-x-2 gap-y-4">
        {shown.map((person) => (
          <SharePersonCell key={person.id} person={person} picked={picked.has(person.id)} onPick={() => toggle(person.id)} />
        ))}
      </div>
    </Sheet>
  )
}

function SharePersonCell({ person, picked, onPick }: { person: Person; picked: boolean; onPick: () => void }) {
  const pick = usePick()
  return (
    <button
      type="button"
      aria-pressed={picked}
      className="flex min-w-0 flex-col items-center gap-1.5 transition-transform active:scale-95 [contain-intrinsic-size:auto_96px] [content-visibility:auto]"
      onClick={() => {
        haptic('select')
        onPick()
      }}
    >
      <span className={cn('relative rounded-full transition-shadow', picked && 'ring-3 ring-brand')}>
        <PersonFace person={person} size={72} />
        {picked && (
          <span className="absolute end-0 bottom-0 grid size-6 place-items-center rounded-full bg-brand text-on-brand ring-2 ring-ground">
            <Check aria-hidden="true" size={14} strokeWidth={3} />
          </span>
        )}
      </span>
      <span className="small max-w-full truncate px-1">{pick(person.name)}</span>
    </button>
  )
}
