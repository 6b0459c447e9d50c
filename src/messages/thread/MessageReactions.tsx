import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react'
import { useMyAvatar } from '#/account/ownIdentity'
import { useDir, useT } from '#/core/i18n/hooks'
import type { ChatMessage } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { Avatar } from '#/ui/identity/Avatar'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { reactionsAnimate } from '#/ui/kit/pictures/lottieFiles'
import { recentFlight } from './flyReaction'
import { ReactionLottie } from './ReactionLottie'
import { reactionById } from './reactionCatalogue'
import { useThreadTools } from './threadTools'

interface Group {
  emoji: string
  mine: boolean
  theirs: boolean
}

/** One chip per reaction, with who gave it. Those given only by the current user come last. */
function groupsOf({ reactions = [] }: ChatMessage): Group[] {
  const groups = new Map<string, Group>()
  for (const { emoji, mine } of reactions) {
    // A newer version may have reactions without a picture here.
    if (!reactionById(emoji)) continue
    const group = groups.get(emoji) ?? { emoji, mine: false, theirs: false }
    groups.set(emoji, { ...group, [mine ? 'mine' : 'theirs']: true })
  }
  return [...groups.values()].sort((a, b) => Number(!a.theirs) - Number(!b.theirs))
}

const FLIGHT_MS = 260
const OPENING_MS = 220

export const Burst = () => (
  <span aria-hidden="true" className="face-burst">
    {[0, 60, 120, 180, 240, 300].map((turn) => (
      <i key={turn} style={{ '--turn': `${turn}deg` } as CSSProperties} />
    ))}
  </span>
)

/** The reactions on a message. A new one is animated, and if it came from the other user, the bubble nods. */
export function MessageReactions({ message }: { message: ChatMessage }) {
  const t = useT()
  const dir = useDir()
  const me = useMyAvatar()
  const { id, person } = useThreadTools()
  const box = useRef<HTMLSpanElement>(null)
  const groups = groupsOf(message)
  const signature = groups.map(({ emoji, mine, theirs }) => `${emoji}${Number(mine)}${Number(theirs)}`).join()
  const seen = useRef(message.reactions)
  const [fresh, setFresh] = useState<{ emoji: string; late: boolean } | null>(null)

  const isOnPicture = message.photo && !message.text

  // biome-ignore lint/correctness/useExhaustiveDependencies: `signature` changes with the reactions
  useLayoutEffect(() => {
    const before = seen.current ?? []
    seen.current = message.reactions
    const added = (message.reactions ?? []).filter(
      ({ emoji, mine }) => !before.some((reaction) => reaction.emoji === emoji && reaction.mine === mine),
    )
    if (!added.length || !reactionsAnimate()) return
    const row = box.current!.querySelector('.msg-faces')
    // Opens slowly, so that the other messages don't jump.
    if (row && !before.length && !isOnPicture)
      row.animate([{ height: 0, marginBlock: 0 }, { height: `${row.clientHeight}px` }], { duration: OPENING_MS, easing: 'ease-out' })
    setFresh({ emoji: added[0]!.emoji, late: recentFlight(message.id) === added[0]!.emoji })
    if (added.some(({ mine }) => !mine))
      box.current?.closest('[data-bubble]')?.animate([{}, { scale: 1.03 }, {}], { duration: 380, easing: 'ease-out' })
  }, [signature])

  const size = isOnPicture ? 18 : 19
  const small = isOnPicture ? 13 : 17
  return (
    <span ref={box} className="contents">
      {groups.length > 0 && (
        <span dir={dir} className="msg-faces">
          {groups.map(({ emoji, mine, theirs }) => {
            const isFresh = fresh?.emoji === emoji
            const label = reactionById(emoji)?.label
            return (
              <PlainButton
                key={emoji}
                data-claims="tap"
                data-react={emoji}
                aria-label={label ? t(label) : emoji}
                aria-pressed={mine}
                className="msg-face"
                style={isFresh && fresh.late ? { animationDelay: `${FLIGHT_MS}ms` } : undefined}
                onPointerDown={(event) => event.stopPropagation()}
                feel="warning"
                onClick={() => useMessages.getState().react(id, message.id, emoji)}
              >
                {isFresh && <Burst />}
                <ReactionLottie id={emoji} size={size} play={isFresh && fresh} grow={1.45} delay={isFresh && fresh.late ? FLIGHT_MS : 0} />
                <span className="flex">
                  {theirs && <PersonAvatar person={person} size={small} />}
                  {mine && <Avatar src={me.src} fallback={me.fallback} size={small} className={theirs ? '-ms-2' : undefined} />}
                </span>
              </PlainButton>
            )
          })}
        </span>
      )}
    </span>
  )
}
