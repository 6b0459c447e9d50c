import { useEffect, useRef } from 'react'
import { useStore } from 'zustand'
import { useToday } from '#/core/clock/useNow'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { kindOf } from '#/core/rules/styleCatalogue'
import { useChatSettingsStore } from '#/messages/chatSettingsStore'
import type { ChatThread } from '#/messages/records'
import { useReadMark } from '#/messages/store/change/readMarks'
import { isFirstMessage } from '#/messages/store/firstMessages'
import { useCapLeft } from '#/messages/store/messagesStore'
import { watchThread } from '#/messages/store/receive/live'
import { useMyStyle } from '#/rewards/style/styleStore'
import { photoOf } from '#/ui/identity/someone'
import { useBackClose } from '#/ui/navigation/backStack'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { BlockedBar } from './BlockedBar'
import { Composer } from './Composer'
import { lookMarks } from './chatSkins'
import { refreshAnimatedEmoji } from './emojiAnimations'
import { MessageMenu } from './MessageMenu'
import { preloadReactions } from './reactionCatalogue'
import { ThreadHeader } from './ThreadHeader'
import { ThreadMessages } from './ThreadMessages'
import { ThreadSheets } from './ThreadSheets'
import { ThreadContext } from './threadTools'
import { useEdgeSwipe } from './useEdgeSwipe'
import { useNewestPage } from './useNewestPage'
import { useNewThreadView } from './useNewThreadView'
import { useThreadActions } from './useThreadActions'
import { useThreadScroll } from './useThreadScroll'
import './thread.css'

const INBOX = '/messages'

/** A conversation with a person or with support, or the posts of the app's channel. */
export function ConversationScreen({ thread }: { thread: ChatThread }) {
  const t = useT()
  const navigate = useNavigate()
  const { id, person, messages, official = false } = thread
  const view = useNewThreadView(thread)
  const screen = useRef<HTMLDivElement>(null)
  const chatSettings = useChatSettingsStore()
  const worn = kindOf(useMyStyle().bubble)
  const messagesLeft = useCapLeft()
  const now = useToday()
  const isMenuOpen = useStore(view, ({ menu }) => menu !== null)
  const isPhotoOpen = useStore(view, ({ photo }) => photo !== null)
  const isEditing = useStore(view, ({ editing }) => editing !== null)

  const page = useNewestPage(thread)
  useEffect(() => watchThread(id), [id])
  useEffect(() => preloadReactions(), [])
  useLoad(refreshAnimatedEmoji, [])

  const scroll = useThreadScroll({
    id,
    count: messages.length,
    ready: page.state !== 'loading',
  })
  useReadMark(screen, { thread, hasLoaded: page.state === 'ready', isEndInView: scroll.isAtEnd })
  const tools = useThreadActions(thread, view, scroll.findMessage)

  const openInbox = () => leaveTo(navigate, INBOX)
  const handleBack = () => {
    if (isEditing) view.getState().endEdit()
    else openInbox()
  }
  useBackClose(isEditing, handleBack)
  useEdgeSwipe(screen, handleBack, isMenuOpen || isPhotoOpen || isEditing)

  const look = lookMarks({ skin: thread.skin ?? chatSettings.skin, pattern: thread.pattern ?? chatSettings.pattern })
  return (
    <ThreadContext value={tools}>
      <div
        ref={screen}
        {...look}
        data-worn={worn ?? undefined}
        data-menu={isMenuOpen || undefined}
        className="thread absolute inset-0 flex flex-col overflow-hidden text-ink"
      >
        {!look['data-skin'] && (
          <div aria-hidden="true" className="thread-sky">
            {photoOf(person) && <img src={photoOf(person)!} alt="" decoding="async" />}
          </div>
        )}
        <ThreadHeader thread={thread} onBack={handleBack} />
        <ThreadMessages thread={thread} page={page} scroll={scroll} />
        {official || thread.ended ? (
          <p className="small relative z-10 px-6 pt-2 pb-[calc(16px+var(--kv-safe-bottom))] text-center text-ink-muted">
            {t(official ? 'chat.official.noReply' : 'profile.gone')}
          </p>
        ) : thread.blocked ? (
          <BlockedBar thread={thread} />
        ) : (
          <Composer capLeft={isFirstMessage(thread) ? messagesLeft : Number.POSITIVE_INFINITY} onSent={scroll.stickToEnd} />
        )}
        <MessageMenu />
        <ThreadSheets thread={thread} now={now} onLeave={openInbox} />
      </div>
    </ThreadContext>
  )
}
