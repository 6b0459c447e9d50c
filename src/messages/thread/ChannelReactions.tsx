import { SmilePlus } from 'lucide-react'
import { useState } from 'react'
import { useMyAvatar } from '#/account/ownIdentity'
import { useCount, useDir, useT } from '#/core/i18n/hooks'
import type { ChatMessage } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { Avatar } from '#/ui/identity/Avatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { reactionsAnimate } from '#/ui/kit/pictures/lottieFiles'
import { Burst } from './MessageReactions'
import { ReactionLottie } from './ReactionLottie'
import { MESSAGE_REACTIONS } from './reactionCatalogue'
import { useThreadTools } from './threadTools'

/** The number pops in again whenever it changes. */
function PoppingCount({ value }: { value: string }) {
  const [first] = useState(value)
  return (
    <span key={value} className={cn(value !== first && 'pops')}>
      {value}
    </span>
  )
}

/** The reactions below a channel's post, with their counts. */
export function ChannelReactions({ message }: { message: ChatMessage }) {
  const t = useT()
  const count = useCount()
  const me = useMyAvatar()
  const { id } = useThreadTools()
  const [all, setAll] = useState(false)
  const [given, setGiven] = useState<string | null>(null)
  const counts = new Map(message.reactionCounts?.map(({ emoji, count }) => [emoji, count]))
  const shown = MESSAGE_REACTIONS.filter((reaction) => all || reaction.id === message.myReaction || (counts.get(reaction.id) ?? 0) > 0)
  return (
    <div dir={useDir()} data-claims="tap" className="flex flex-wrap gap-1.5 pt-3">
      {shown.map((reaction) => {
        const isMine = reaction.id === message.myReaction
        const n = counts.get(reaction.id) ?? 0
        const isFresh = isMine && given === reaction.id
        return (
          <PlainButton
            key={reaction.id}
            aria-pressed={isMine}
            aria-label={[t(reaction.label), n > 0 && count(n)].filter(Boolean).join(' · ')}
            className={cn(
              'small relative flex h-8.5 items-center gap-1.5 rounded-full px-2.5 font-bold tabular-nums transition active:scale-95',
              isMine ? 'edge-active bg-brand-soft text-brand' : 'bg-surface-2 text-ink-muted',
            )}
            feel={isMine ? 'warning' : 'select'}
            onClick={() => {
              setGiven(isMine ? null : reaction.id)
              setAll(false)
              useMessages.getState().react(id, message.id, reaction.id)
            }}
          >
            {isFresh && reactionsAnimate() && <Burst />}
            <span className="relative">
              <ReactionLottie id={reaction.id} size={21} play={isFresh} grow={1.25} />
              {isMine && <Avatar src={me.src} fallback={me.fallback} size={13} className="-end-1.5 -bottom-1 absolute" />}
            </span>
            {n > 0 && <PoppingCount value={count(n)} />}
          </PlainButton>
        )
      })}
      {!all && shown.length < MESSAGE_REACTIONS.length && (
        <PlainButton
          aria-label={t('react.more')}
          className="hit grid h-8.5 w-10 place-items-center rounded-full bg-surface-2 text-ink-muted"
          feel="select"
          onClick={() => setAll(true)}
        >
          <SmilePlus size={18} />
        </PlainButton>
      )}
    </div>
  )
}
