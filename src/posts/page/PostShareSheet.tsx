import { Check } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useShareTargets } from '#/messages/useShareTargets'
import { PeoplePicker } from '#/people/PeoplePicker'
import { useNum, usePick, useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { ShareRow } from '#/ui/kit/ShareRow'
import { Sheet } from '#/ui/kit/Sheet'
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
  const [picked, setPicked] = useState<readonly number[]>([])
  const [state, setState] = useState<'idle' | 'sending' | 'done' | 'failed'>('idle')
  const [openFor, setOpenFor] = useState<number>()
  if (post && post.id !== openFor) {
    setOpenFor(post.id)
    setPicked([])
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

  async function send(): Promise<void> {
    if (!post || state !== 'idle') return
    haptic('medium')
    setState('sending')
    const sent = await sendToPeople(post, picked)
    // Another post may be shared by then.
    const isStillOpen = () => shownId.current === post.id
    if (!isStillOpen()) return
    setState(sent ? 'done' : 'failed')
    if (sent) setTimeout(() => isStillOpen() && close(), CLOSE_AFTER_MS)
    else setTimeout(() => isStillOpen() && setState('idle'), BRIEFLY_MS)
  }

  const label = {
    idle: t('explore.share.send', { n: num(picked.length) }),
    sending: t('explore.share.send', { n: num(picked.length) }),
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
          {picked.length > 0 && (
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
      <PeoplePicker
        people={people}
        others="friends"
        chosen={picked}
        onPick={({ id }) => setPicked(picked.includes(id) ? picked.filter((other) => other !== id) : [...picked, id])}
      />
    </Sheet>
  )
}
