import { ArrowDown } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { useStore } from 'zustand'
import { useBackClose } from '#/core/device/backStack'
import { haptic } from '#/core/device/haptics'
import { safeRoute } from '#/core/net/deepLinks'
import { FAILURE_TEXTS } from '#/core/net/failure'
import { useFlavor } from '#/core/net/flavour'
import { openFromOutside } from '#/core/net/openFromOutside'
import { readLink } from '#/core/net/readLink'
import { useLoad } from '#/core/net/useLoad'
import { useToday } from '#/core/net/useNow'
import { openMatch } from '#/games/platform/hub/hubRoutes'
import { perUserMemory } from '#/lib/persistedStore'
import { fieldsOf, textOf } from '#/lib/readFields'
import { useNavigate } from '#/lib/useNavigate'
import { useChatSettingsStore } from '#/messages/chatSettingsStore'
import type { ChatThread, ReplyRef } from '#/messages/records'
import { isFirstMessage } from '#/messages/store/firstMessages'
import { watchThread } from '#/messages/store/live'
import { hasUnseen } from '#/messages/store/merge'
import { useCapLeft, useMessages } from '#/messages/store/messagesStore'
import { syncThread } from '#/messages/store/sync'
import { lookupUser } from '#/people/lookupUser'
import { isMe } from '#/people/ownIdentity'
import { openPersonSheet } from '#/people/personSheetStore'
import { followInvite } from '#/rewards/invites/followInvite'
import { useDir, useT } from '#/ui/i18n/hooks'
import { photoOf } from '#/ui/identity/someone'
import { useMyStyle } from '#/ui/identity/styleStore'
import { leaveTo } from '#/ui/kit/navigation'
import { OfflineState } from '#/ui/kit/OfflineState'
import { Spinner } from '#/ui/kit/Spinner'
import { trackNavigation } from '#/ui/kit/trackNavigation'
import { useShown } from '#/ui/kit/useShown'
import { kindOf } from '#/ui/rules/styleCatalogue'
import { refreshAnimatedEmoji } from './animatedEmoji'
import { answerGame } from './answerGame'
import { BlockedBar } from './BlockedBar'
import { Composer } from './Composer'
import { chatNotice } from './chatNotice'
import { lookMarks } from './chatSkins'
import { FirstMessage } from './FirstMessage'
import { MessageList } from './MessageList'
import { MessageMenu } from './MessageMenu'
import { moveAmongMessages } from './messageKeys'
import { preloadReactions } from './messageReactions'
import { PeerBubble } from './PeerBubble'
import { ThreadHeader } from './ThreadHeader'
import { ThreadSheets } from './ThreadSheets'
import { ThreadSkeleton } from './ThreadSkeleton'
import { tellTyping } from './tellTyping'
import { ThreadContext, type ThreadTools } from './threadTools'
import { createThreadView, followDraft, watchEdit } from './threadView'
import { useEdgeSwipe } from './useEdgeSwipe'
import { useThreadScroll } from './useThreadScroll'
import './thread.css'

const INBOX = '/messages'

/** Loads the newest messages. Those already on the phone are shown meanwhile. */
function useNewestPage({ id, last, messages }: ChatThread) {
  const { isLoading, failed, again } = useLoad(() => syncThread(id), [id])
  const isHere = !last || messages.some((message) => message.id === last.id)
  return { state: isHere ? 'ready' : failed ? 'failed' : isLoading ? 'loading' : 'ready', retry: again } as const
}

/** The messages chosen for a reply, by conversation. Like the drafts, they stay while the user is elsewhere. */
const replies = perUserMemory(() => new Map<number, ReplyRef | null>())

const said = (thread: ChatThread) => thread.messages.some(({ kind, deleted }) => kind !== 'system' && !deleted)

/** A conversation with a person or with support, or the posts of the app's channel. */
export function ConversationScreen({ thread }: { thread: ChatThread }) {
  const t = useT()
  const dir = useDir()
  const navigate = useNavigate()
  const location = useLocation()
  const { id, person, messages, official = false, support = false } = thread
  const [view] = useState(() => {
    const created = createThreadView(id)
    const chosen = replies().get(id)
    // The user may have deleted the conversation since.
    if (chosen && messages.some((one) => one.id === chosen.id || one.clientId === chosen.id)) created.setState({ replyTo: chosen })
    return created
  })
  const [answered] = useState(() => new Set<number>())
  const screen = useRef<HTMLDivElement>(null)
  const usual = useChatSettingsStore()
  const worn = kindOf(useMyStyle().bubble)
  const activity = useMessages((state) => state.activity[id])
  const left = useCapLeft()
  const { social } = useFlavor()
  const now = useToday()
  const isMenuOpen = useStore(view, ({ menu }) => menu !== null)
  const isPhotoOpen = useStore(view, ({ photo }) => photo !== null)
  const isEditing = useStore(view, ({ editing }) => editing !== null)

  const page = useNewestPage(thread)
  // Marks the messages as read at once, but not while a quiz or the first steps cover the conversation.
  useShown(screen, hasUnseen(thread) ? id : null, () => useMessages.getState().read(id), 0)
  useEffect(() => watchThread(id), [id])
  useEffect(() => tellTyping(id, view), [id, view])
  useEffect(() => watchEdit(id, view), [id, view])
  useEffect(() => followDraft(id, view), [id, view])
  useEffect(() => () => void replies().set(id, view.getState().replyTo), [id, view])
  useEffect(() => preloadReactions(), [])
  useLoad(refreshAnimatedEmoji, [])

  const { scroller, column, isLoading, isFar, hasReturned, jumpTo, seek, toEnd, stick } = useThreadScroll({
    id,
    firstId: messages[0]?.id,
    count: messages.length,
    ready: page.state !== 'loading',
  })

  const leave = () => leaveTo(navigate, INBOX)
  const back = () => {
    if (isEditing) view.getState().endEdit()
    else leave()
  }
  useBackClose(isEditing, back)
  useEdgeSwipe(screen, back, isMenuOpen || isPhotoOpen || isEditing)

  const at = textOf(fieldsOf(location.state).at)
  const shownAt = useRef(hasReturned ? at : null)
  const showAt = useEffectEvent(() => {
    if (at && at !== shownAt.current && jumpTo(at, 'instant')) shownAt.current = at
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the message may still be loading
  useEffect(() => showAt(), [at, messages.length])

  async function openMention(handle: string): Promise<void> {
    const isHere = trackNavigation()
    const found = await lookupUser(handle)
    if (!isHere()) return
    if (!found) chatNotice('chat.mention.missing')
    else if (typeof found === 'string') chatNotice(FAILURE_TEXTS[found])
    else if (isMe(found.id)) navigate('/me')
    else openPersonSheet(found)
  }
  const openLink = (address: string): void => {
    const place = readLink(address)
    if (!place) return
    if ('inside' in place) openFromOutside(place.inside, navigate)
    else if ('invite' in place) void followInvite(place.invite)
    else view.getState().open({ kind: 'link', address: place.outside, host: place.host })
  }
  const tools: ThreadTools = {
    id,
    person,
    view,
    jumpTo: (messageId) => void seek(messageId),
    social,
    openPost: (post) => navigate(`/post/${post.id}`),
    openPiece: (kind, text) => {
      if (kind === 'link') openLink(text)
      else if (kind === 'tag') view.getState().open({ kind: 'tag', tag: text })
      else void openMention(text)
    },
    openMatch: (match) => void openMatch(match, navigate),
    answerGame: (message, answer) =>
      void answerGame({
        threadId: id,
        message,
        answer,
        answered,
        go: navigate,
        onQuiz: () => view.getState().open({ kind: 'game', person }),
      }),
    followNotice: ({ open, go }) => {
      if (open) openLink(open)
      else if (go) openFromOutside(safeRoute(go), navigate)
    },
  }

  const isEmpty = !said(thread)
  const waits = isEmpty && page.state !== 'ready' && thread.last !== undefined
  const isNew = isEmpty && !waits && !official && !support && !thread.blocked
  const look = lookMarks({ skin: thread.skin ?? usual.skin, pattern: thread.pattern ?? usual.pattern })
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
        <ThreadHeader thread={thread} onBack={back} />
        <div className="relative mx-auto min-h-0 w-full max-w-160 flex-1">
          {isLoading && (
            <span className="absolute inset-x-0 top-[calc(var(--kv-safe-top)+84px)] z-10 grid place-items-center text-ink-muted">
              <Spinner size={18} />
            </span>
          )}
          <div ref={scroller} className="thread-list absolute inset-0">
            <div ref={column} dir="ltr" role="log" className="flex min-h-full flex-col justify-end" onKeyDown={moveAmongMessages}>
              {page.state === 'loading' && waits && <ThreadSkeleton label={t('chat.page.loading')} />}
              {page.state === 'failed' && waits && (
                <div dir={dir} className="my-auto">
                  <OfflineState onRetry={page.retry} />
                </div>
              )}
              {!waits && <MessageList messages={messages} now={now} channel={official} support={support} />}
              {isNew && (
                <div dir={dir} className="flex flex-1">
                  <FirstMessage
                    person={person}
                    mayWrite={left > 0}
                    onPick={view.getState().write}
                    onPlay={() => view.getState().open({ kind: 'game', person })}
                  />
                </div>
              )}
              {activity && <PeerBubble key={activity} activity={activity} />}
            </div>
          </div>
          {isFar && (
            <button
              type="button"
              aria-label={t('chat.toBottom')}
              className="glass absolute end-3.5 bottom-3.5 z-10 grid size-11 place-items-center rounded-full text-ink-muted transition active:scale-90"
              onClick={() => {
                haptic('select')
                toEnd()
              }}
            >
              <ArrowDown size={20} />
            </button>
          )}
        </div>
        {official ? (
          <p className="small relative z-10 px-6 pt-2 pb-[calc(16px+var(--kv-safe-bottom))] text-center text-ink-muted">
            {t('chat.official.noReply')}
          </p>
        ) : thread.blocked ? (
          <BlockedBar thread={thread} />
        ) : (
          <Composer capLeft={isFirstMessage(thread) ? left : Number.POSITIVE_INFINITY} onSent={stick} />
        )}
        <MessageMenu />
        <ThreadSheets thread={thread} now={now} onLeave={leave} />
      </div>
    </ThreadContext>
  )
}
