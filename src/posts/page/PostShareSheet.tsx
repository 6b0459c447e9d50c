import { Check } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useMediaQuery } from '#/core/device/mediaQueries'
import { formatList } from '#/core/i18n/format'
import { useNum, useT } from '#/core/i18n/hooks'
import { useReachability } from '#/core/net/connection/reachability'
import { useShareTargets } from '#/messages/useShareTargets'
import { PeoplePicker } from '#/people/PeoplePicker'
import type { Person } from '#/people/person'
import { Button } from '#/ui/kit/buttons/Button'
import { ShareRow } from '#/ui/kit/buttons/ShareRow'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import type { Post } from '../post'
import { usePostActions } from '../postActions'
import { postLink, sendToPeople } from './sharing'

const DETENTS = [0.62, 0.94]
/** On a low screen, the lower height has no room for faces with names once somebody is selected. */
const LOW_DETENTS = DETENTS.slice(1)
const BRIEFLY_MS = 1600
const CLOSE_AFTER_MS = 900
const WAYS = ['copy', 'telegram', 'whatsapp', 'sms', 'more'] as const

interface PostShareSheetProps {
  /** The sheet is open while this is set. */
  post: Post | null
  onClose: () => void
}

/** Sends a post to people in the app, or shares its link outside of it. */
export function PostShareSheet({ post, onClose }: PostShareSheetProps) {
  const t = useT()
  const num = useNum()
  const { people, ...source } = useShareTargets(post !== null)
  const isCut = useReachability((line) => line.isUnreachable)
  const isLow = useMediaQuery('(max-height: 700px)')
  const [detents, setDetents] = useState(DETENTS)
  const [picked, setPicked] = useState<readonly Person[]>([])
  const [state, setState] = useState<'idle' | 'sending' | 'done' | 'failed'>('idle')
  const shownId = post?.id
  const [openFor, setOpenFor] = useState<number>()
  if (shownId !== openFor) {
    setOpenFor(shownId)
    // The content stays while the sheet closes.
    if (shownId) {
      setPicked([])
      setState('idle')
      // Decided when the sheet opens, because the keyboard may make the screen lower later.
      setDetents(isLow ? LOW_DETENTS : DETENTS)
    }
  }
  /** A new object each time the sheet opens. */
  const opening = useRef<object>(undefined)
  useEffect(() => {
    opening.current = { shownId }
  }, [shownId])

  async function sendPost(): Promise<void> {
    if (!post || state !== 'idle') return
    haptic('medium')
    setState('sending')
    const from = opening.current
    const missed = await sendToPeople(post, picked)
    const reached = picked.filter((friend) => !missed.some(({ person }) => person === friend))
    const [why, ...others] = new Set(missed.map(({ why }) => why))
    if (missed.length)
      pushAlert({
        id: 'post.share',
        tone: 'warning',
        title: t('explore.share.without', { who: formatList(missed.map(({ person }) => person.name)) }),
        // Several people may have several reasons.
        body: why && !others.length ? t(why) : undefined,
      })
    if (from !== opening.current) return
    // People selected meanwhile still have to get it.
    setPicked((now) => now.filter((person) => !reached.includes(person)))
    setState(reached.length ? 'done' : 'failed')
  }

  const closeWhenSent = useEffectEvent(() => (state === 'done' && !picked.length ? onClose() : setState('idle')))
  useEffect(() => {
    if (!shownId || (state !== 'done' && state !== 'failed')) return
    const timer = setTimeout(closeWhenSent, state === 'done' ? CLOSE_AFTER_MS : BRIEFLY_MS)
    return () => clearTimeout(timer)
  }, [state, shownId])

  const label = {
    idle: t('explore.share.send', { n: num(picked.length) }),
    sending: t('explore.share.send', { n: num(picked.length) }),
    done: t(isCut ? 'upload.pill.offline' : 'chat.post.sent'),
    failed: t('explore.share.failed'),
  }[state]
  return (
    <Sheet
      open={post !== null}
      onClose={onClose}
      title={t('explore.share.title')}
      detents={detents}
      footer={
        <div className="flex flex-col gap-2">
          {post && (
            <ShareRow
              key={post.id}
              title={post.author.name}
              text={post.caption.trim() || post.author.name}
              link={postLink(post.id)}
              ways={WAYS}
              className="hide-on-keyboard"
              onShared={() => usePostActions.getState().shareOut(post.id, post.shares)}
            />
          )}
          {(picked.length > 0 || state === 'done') && (
            <Button
              variant="primary"
              tone={state === 'failed' ? 'danger' : undefined}
              size="lg"
              block
              loading={state === 'sending'}
              icon={state === 'done' && <Check size={19} />}
              onClick={sendPost}
            >
              {label}
            </Button>
          )}
        </div>
      }
    >
      <PeoplePicker
        people={people}
        source={source}
        others="friends"
        chosen={picked.map(({ id }) => id)}
        onPick={(person) => {
          const others = picked.filter(({ id }) => id !== person.id)
          setPicked(others.length < picked.length ? others : [...picked, person])
        }}
      />
    </Sheet>
  )
}
