import { Reply } from 'lucide-react'
import { memo, type ReactNode, useId, useRef, useState } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { useT } from '#/core/i18n/hooks'
import { findGameLinks } from '#/core/rules/gameLinks'
import { langAndDir } from '#/core/text/langAndDir'
import type { ChatMessage, ChatSticker, ThreadId } from '#/messages/records'
import { VoiceBubble } from '#/messages/voice/VoiceBubble'
import { useWalletStore } from '#/rewards/walletStore'
import { cn } from '#/ui/kit/cn'
import { reactionsAnimate } from '#/ui/kit/pictures/lottieFiles'
import { LinkifiedText } from '#/ui/kit/text/LinkifiedText'
import { BigAnimatedEmoji, BigEmoji, inlineEmoji } from './AnimatedEmoji'
import { bigEmojiOf } from './bigEmoji'
import { ChannelReactions } from './ChannelReactions'
import { animatedEmojiSrc } from './emojiAnimations'
import { GameInviteCard, GameLinkCard } from './GameCard'
import { gameLinkOf } from './gameLinkOf'
import { MessageFoot } from './MessageFoot'
import { MessageReactions } from './MessageReactions'
import { PhotoCard } from './PhotoCard'
import { PostCard } from './PostCard'
import { openMenu, pressBubble, tapBubble } from './pressBubble'
import { ReactionLottie } from './ReactionLottie'
import { MissingQuote, ReplyQuote } from './ReplyQuote'
import { DOUBLE_TAP_REACTION } from './reactionCatalogue'
import { StickerPicture } from './StickerPicture'
import { Ticks, useDeliveryState } from './Ticks'
import { useThreadTools, useThreadView } from './threadTools'

const STICKER = 132

interface MessageBubbleProps {
  message: ChatMessage
  /** Whether the message is the first or last one of its run. */
  first: boolean
  last: boolean
  /** It is the newest message. */
  fresh: boolean
  /** The message is the newest invitation or the answer to it. */
  openGame: boolean
  /** The message comes from support. */
  service: boolean
  /** The message is in the app's channel. */
  channel: boolean
}

/** A message with its touch gestures. Keys and screen readers can press it, too. */
export const MessageBubble = memo(function MessageBubble(props: MessageBubbleProps) {
  const { message, first, last, fresh, openGame, channel } = props
  const { photo, game } = message
  const t = useT()
  const tools = useThreadTools()
  const isChosen = useThreadView(({ menu }) => menu?.message.id === message.id)
  const unsettled = useDeliveryState(message)
  const [blooms, setBlooms] = useState(0)
  const bubble = useRef<HTMLDivElement>(null)
  const { look, body } = useBody(props)
  const id = useId()
  const pressed = { message, openGame, tools, onLove: () => reactionsAnimate() && setBlooms((count) => count + 1) }
  return (
    // biome-ignore lint/a11y/useSemanticElements: an article of the log, which can be pressed
    <div
      role="article"
      aria-labelledby={id}
      tabIndex={fresh ? 0 : -1}
      data-mid={message.id}
      data-chosen={isChosen || undefined}
      className={cn('msg', message.mine && 'is-mine', first && 'is-first', last && 'is-last', fresh && 'is-new')}
      onPointerDown={(event) => pressBubble(event, pressed)}
      onClick={({ detail, target }) => {
        // Only for screen readers. Touches are handled by `pressBubble`.
        if (detail === 0 && !(target as Element).closest('[data-claims]')) tapBubble(pressed, bubble.current!)
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || event.target !== event.currentTarget) return
        // Otherwise the key would also press what gets the focus next.
        event.preventDefault()
        tapBubble(pressed, bubble.current!)
      }}
      onContextMenu={(event) => {
        event.preventDefault()
        if ((event.nativeEvent as PointerEvent).pointerType !== 'touch') openMenu(pressed, bubble.current!)
      }}
    >
      <span aria-hidden="true" className="msg-answer">
        <Reply size={18} />
      </span>
      <div ref={bubble} id={id} data-bubble className={cn('bubble', look)}>
        <span className="sr-only">{message.mine ? t('chat.game.you') : tools.person.name}: </span>
        {message.replyTo ? (
          <ReplyQuote quote={message.replyTo} isReceived={!message.mine} />
        ) : (
          message.replyToId && <MissingQuote threadId={tools.id} id={message.replyToId} />
        )}
        {body}
        {channel ? <ChannelReactions message={message} /> : <MessageReactions message={message} />}
        {unsettled && !last && (
          <Ticks message={message} size={16} quiet="text-ink-faint" className="msg-mark" onPicture={!!(photo ?? game)} />
        )}
        {blooms > 0 && (
          <span key={blooms} aria-hidden="true" className="bloom">
            <ReactionLottie id={DOUBLE_TAP_REACTION} size={72} play />
          </span>
        )}
      </div>
      {last && <MessageFoot message={message} />}
    </div>
  )
})

type Look = 'is-bare' | 'is-photo' | 'is-photo has-words' | 'is-game' | undefined

/** The content of a bubble, and the look that goes with it. */
interface Body {
  look?: Look
  body: ReactNode
}

/** Null if the message is plain text, or its content is missing. A new kind of message doesn't compile without its case. */
function drawContent({ message, openGame }: MessageBubbleProps, threadId: ThreadId): Body | null {
  const { id, mine, text, kind, photo, voice, game, post, sticker } = message
  switch (kind) {
    case 'photo':
      return photo ? { look: text ? 'is-photo has-words' : 'is-photo', body: <PhotoCard message={message} photo={photo} /> } : null
    case 'voice':
      return voice ? { body: <VoiceBubble voice={voice} mine={mine} id={id} threadId={threadId} /> } : null
    case 'game':
      return game ? { look: 'is-game', body: <GameInviteCard message={message} game={game} open={openGame} /> } : null
    case 'post':
      return post ? { body: <PostCard message={message} post={post} /> } : null
    case 'sticker':
      return sticker ? { look: 'is-bare', body: <Sticker sticker={sticker} /> } : null
    // These have no bubbles: see `MessageList`.
    case 'system':
    case 'notice':
    case undefined:
      return null
  }
}

function Sticker({ sticker: { code, src, img, char } }: { sticker: ChatSticker }) {
  if (code !== undefined) return <BigAnimatedEmoji src={src ?? animatedEmojiSrc(code)} char={char} size={STICKER} />
  return img ? <StickerPicture src={img} char={char} /> : <BigEmoji chars={[char || '✨']} animated={false} />
}

function useBody(props: MessageBubbleProps): Body {
  const { message, service } = props
  const t = useT()
  const text = message.text
  const { id: threadId, person, social, openPiece } = useThreadTools()
  const gold = useWalletStore((wallet) => wallet.gold)
  const isLite = usePerfMode() === 'lite'
  const moves = message.mine ? gold : person.gold
  const { kind, replyTo, editedAt } = message

  const emoji = !kind && !replyTo ? bigEmojiOf(text) : null
  if (emoji) return { look: 'is-bare', body: <BigEmoji chars={emoji} animated={moves} /> }
  const content = drawContent(props, threadId)
  if (content) return content
  if (kind === 'post' || !text)
    return { body: <i className="small text-(--quiet)">{t(kind === 'post' ? 'chat.post.gone' : 'chat.unknown')}</i> }

  const link = kind ? null : gameLinkOf(text, findGameLinks(text))
  if (link) return { body: <GameLinkCard {...link} /> }
  return {
    body: (
      <span {...langAndDir(text)} className="block">
        <LinkifiedText
          text={text}
          onOpen={openPiece}
          service={service}
          tags={social ? undefined : []}
          emoji={moves && !isLite ? inlineEmoji : undefined}
        />
        {editedAt && <span className="tiny ms-1.5 inline-block text-(--quiet)">{t('chat.act.edited')}</span>}
      </span>
    ),
  }
}
