import { ArrowDownWideNarrow, Ban, Check, Flag, Trash2 } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { isMe, useMyAvatar, useMyName, useMyUserId } from '#/account/ownIdentity'
import { checkSanction } from '#/core/access/sanctionSheet'
import { useNow } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { useNum, useT } from '#/core/i18n/hooks'
import { useReturnOrReconnect } from '#/core/net/connection/useReturnOrReconnect'
import { isBlockedText } from '#/core/rules/checkWords'
import type { Seal } from '#/core/rules/seal'
import { useSessionStore } from '#/core/session/sessionStore'
import { langAndDir } from '#/core/text/langAndDir'
import { MINUTE } from '#/lib/time'
import type { Person } from '#/people/person'
import { useMyStyle } from '#/rewards/style/styleStore'
import { useWalletStore } from '#/rewards/walletStore'
import { useAskToBlock } from '#/safety/blocks/useAskToBlock'
import { Photo } from '#/ui/identity/Photo'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { InfiniteSentinel } from '#/ui/kit/lists/InfiniteSentinel'
import { LongList } from '#/ui/kit/lists/LongList'
import { FirstHello, NothingFound } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Skeleton } from '#/ui/kit/screens/Skeleton'
import { ActionSheet } from '#/ui/kit/sheets/ActionSheet'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useLastValue } from '#/ui/kit/useLastValue'
import { PostPicture } from '../PostPicture'
import type { Post } from '../post'
import { CommentRow } from './CommentRow'
import { answerComment, commentDraft, dropCommentDraft, tidyCommentDraft } from './commentDrafts'
import { type CommentAuthor, type CommentLine, rowKey } from './commentLine'
import { useCommentsStore, useCommentThread } from './commentsStore'
import { COMMENT_SORTS, cachedComment } from './commentThreads'
import { collapseAllReplies, expandReplies } from './expandedReplies'
import { ReportCommentSheet } from './ReportCommentSheet'
import { useCommentCount, useUnwantedComments } from './reportedComments'
import { SealInfoSheet } from './SealInfoSheet'
import { SteadyList } from './SteadyList'
import { type LinkedComment, useLinkedComment } from './useLinkedComment'
import { WriteComment } from './WriteComment'

const store = useCommentsStore.getState()
const isLoaded = (post: number) => useCommentsStore.getState().threads[post]?.status === 'ready'
const DETENTS = [0.62, 0.94]
const SORT_LABELS = { top: 'explore.comment.sort.kv', new: 'explore.comment.sort.new', old: 'explore.comment.sort.old' } as const

interface CommentsSheetProps {
  /** The sheet is open while this is set. */
  post: Post | null
  /** Opens the sheet with the cursor in the text field. */
  writes?: boolean
  /** Opens the sheet at this comment. */
  meant?: LinkedComment
  /** Called when a name is tapped. */
  onProfile: (username: string) => void
  onAuthor: (author: Person) => void
  /** Called to open a page of the app. */
  onGo: (path: string) => void
  onClose: () => void
}

/** Shows the comments of a post and lets the user write one. */
export function CommentsSheet({ post, writes = false, meant, onProfile, onAuthor, onGo, onClose }: CommentsSheetProps) {
  const t = useT()
  const last = useLastValue(post)
  const thread = useCommentThread(last?.id)
  const author = useMyCommentFace()
  const isUnwanted = useUnwantedComments()
  const field = useRef<HTMLTextAreaElement>(null)

  const [held, setHeld] = useState<CommentLine | null>(null)
  const [reported, setReported] = useState<number | null>(null)
  const [askToBlock, question] = useAskToBlock()
  const [seal, setSeal] = useState<Seal | null>(null)
  const [sorts, setSorts] = useState(false)
  const id = post?.id ?? null
  const now = useNow(id !== null && MINUTE)
  /** The comment that a reply from an earlier visit answers. */
  const [continued, setContinued] = useState<LinkedComment>()

  // biome-ignore lint/correctness/useExhaustiveDependencies: loads the comments once for each opened post
  useEffect(() => {
    collapseAllReplies()
    if (!post) return
    tidyCommentDraft(post.id)
    const { answered } = commentDraft(post.id)
    setContinued(answered ? { comment: answered.id } : undefined)
    void store.open(post)
    return () => tidyCommentDraft(post.id)
  }, [id])
  // The sheet may have been open overnight, and the first attempt may have failed.
  useReturnOrReconnect(post !== null, () => (isLoaded(post!.id) ? store.refreshLoaded(post!.id) : store.open(post!)))

  const first = useLinkedComment(id, meant ?? continued, thread)

  function openWriter({ id, username }: CommentAuthor): void {
    if (isMe(id)) onGo('/me')
    else if (username) onProfile(username)
    else if (id > 0) onGo(`/u/${id}`)
  }
  function openReplies(comment: number): void {
    expandReplies(comment)
    void store.expand(last!.id, comment)
  }
  function startReply(line: CommentLine): void {
    haptic('select')
    answerComment(last!.id, line)
    openReplies(line.id)
    requestAnimationFrame(() => field.current?.focus())
  }
  function sendComment(): boolean {
    if (!post) return false
    const { text, gif, answered } = commentDraft(post.id)
    const body = text.trim()
    if (!body && !gif) return false
    if (isBlockedText(body, 'comment')) {
      haptic('warning')
      return false
    }
    if (checkSanction('comment')) return false
    haptic('medium')
    const written = store.write(post.id, {
      body,
      parent: answered?.id ?? null,
      author,
      gif: gif && { ...gif, url: gif.preview ?? gif.url },
    })
    dropCommentDraft(post.id)
    if (answered) openReplies(answered.id)
    const showWritten = () => {
      // The server may already have replaced its id.
      const id = cachedComment(post.id, written)?.id
      document.querySelector(`[data-comment="${id}"]`)?.scrollIntoView({ block: 'nearest', behavior: scrollBehavior() })
    }
    requestAnimationFrame(showWritten)
    return true
  }

  const postId = last?.id ?? 0
  const owner = last?.author
  const onReply = last?.allowComments ? startReply : undefined
  const renderComment = (line: CommentLine) => (
    <CommentRow
      key={rowKey(line)}
      post={postId}
      line={line}
      now={now}
      owner={owner}
      onProfile={onProfile}
      onWriter={openWriter}
      onSeal={setSeal}
      onReply={onReply}
      onHold={setHeld}
    />
  )
  if (!last) return null
  const isGone = thread.status === 'gone'
  const ids = isGone ? [] : first === null ? thread.ids : [first, ...thread.ids.filter((comment) => comment !== first)]
  const isOwner = isMe(last.author.id)
  // Under their own post, the user can still delete unwanted comments, because others see them. Elsewhere, only those with replies stay.
  // Deleted ones would push the others out of sight. If a link leads to one, its place explains what has happened.
  const hasReplies = ({ id, replies }: CommentLine) => replies > 0 || thread.kids[id]?.some((kid) => !thread.by[kid]?.removed)
  const isListed = (line: CommentLine) => hasReplies(line) || (line.removed ? line.id === first : isOwner || !isUnwanted(line))
  const lines = ids.flatMap((comment) => thread.by[comment] ?? []).filter(isListed)
  const mayDelete = held !== null && (held.mine || isOwner)
  return (
    <>
      <Sheet
        open={post !== null}
        onClose={onClose}
        title={t('explore.comment.title')}
        detents={DETENTS}
        backdropClassName="bg-transparent"
        header={<CommentsHeader post={last} onAuthor={() => onAuthor(last.author)} onSort={() => setSorts(true)} />}
        footer={
          isGone ? undefined : last.allowComments ? (
            <WriteComment key={last.id} post={last.id} onSend={sendComment} field={field} begins={writes} />
          ) : (
            <p className="small text-center text-ink-muted">{t('explore.comment.closed')}</p>
          )
        }
      >
        <div className="-mx-5">
          {thread.status === 'loading' && !thread.ids.length && <CommentsSkeleton />}
          {isGone && <EmptyState small drawing={<NothingFound />} title={t('post.gone')} />}
          <SteadyList post={last.id}>
            <LongList items={lines} rowHeight={72}>
              {renderComment}
            </LongList>
          </SteadyList>
          {/* Comments written meanwhile are shown above it. */}
          {thread.status === 'error' && <OfflineState onRetry={() => store.open(last)} />}
          {thread.status === 'ready' && !lines.length && !thread.cursor && (
            <EmptyState small drawing={<FirstHello />} title={t('explore.comment.empty')} />
          )}
          {thread.cursor && <InfiniteSentinel loading={thread.paging} margin={400} onMore={() => store.more(last.id)} />}
        </div>
      </Sheet>
      <ActionSheet
        open={held !== null}
        onClose={() => setHeld(null)}
        title={t('explore.comment.of', { name: held?.author.name ?? '' })}
        actions={[
          held?.send === 'ok' &&
            !held.mine && {
              label: t('explore.comment.report'),
              icon: <Flag size={19} />,
              tone: 'warning',
              onPress: () => setReported(held.id),
            },
          held?.send === 'ok' &&
            !held.mine &&
            held.author.id > 0 && {
              label: t(isOwner ? 'explore.comment.block' : 'msg.block.cta'),
              icon: <Ban size={19} />,
              danger: true,
              onPress: async () => {
                const { avatar, ...writer } = held.author
                const isSure = await askToBlock({ ...writer, photos: avatar ? [avatar] : [] })
                if (isSure && isOwner) void store.remove(last.id, held.id)
              },
            },
          mayDelete && {
            label: t('explore.comment.delete'),
            icon: <Trash2 size={19} />,
            danger: true,
            onPress: () => {
              haptic('warning')
              void store.remove(last.id, held.id)
            },
          },
        ]}
      />
      <ActionSheet
        open={sorts}
        onClose={() => setSorts(false)}
        title={t('explore.comment.sort')}
        actions={COMMENT_SORTS.map((sort) => ({
          label: t(SORT_LABELS[sort]),
          icon: thread.sort === sort ? <Check size={19} /> : <ArrowDownWideNarrow size={19} />,
          tone: thread.sort === sort ? 'brand' : 'neutral',
          onPress: () => void store.order(last.id, sort),
        }))}
      />
      {question}
      <ReportCommentSheet post={last.id} id={reported} onClose={() => setReported(null)} />
      <SealInfoSheet
        seal={seal}
        onClose={() => setSeal(null)}
        onGet={(wanted) => onGo(wanted === 'photo' ? '/setup?step=verify' : '/settings/support')}
      />
    </>
  )
}

/** The user as the author of a comment. */
function useMyCommentFace() {
  const id = useMyUserId() ?? 0
  const name = useMyName()
  const username = useSessionStore((session) => session.username)
  const { src: avatar, fallback } = useMyAvatar()
  const gold = useWalletStore((wallet) => wallet.gold)
  const style = useMyStyle()
  return { id, name, username: username || name, avatar, fallback, gold, seal: null, style }
}

interface CommentsHeaderProps {
  post: Post
  onAuthor: () => void
  onSort: () => void
}

function CommentsHeader({ post, onAuthor, onSort }: CommentsHeaderProps) {
  const t = useT()
  const num = useNum()
  const count = useCommentCount(post)
  const [whole, setWhole] = useState(false)
  const { author } = post
  const name = author.name
  const caption = post.caption
  return (
    <header className="flex items-center gap-3 border-line border-b px-4 pb-3">
      <PostPicture post={post} className="size-11 shrink-0 rounded-[13px]" />
      <div className="min-w-0 flex-1">
        <PlainButton className="hit flex max-w-full items-center gap-1.5" feel="select" onClick={onAuthor}>
          <Photo src={author.photos[0]} fallback={author.fallback} tiny className="size-5 shrink-0 rounded-full" />
          <span {...langAndDir(name)} className="h3 truncate">
            {name}
          </span>
        </PlainButton>
        {caption && (
          <PlainButton
            {...langAndDir(caption)}
            aria-expanded={whole}
            className={cn(
              'small block w-full text-ink-muted [text-align:-webkit-match-parent]',
              whole ? 'max-h-40 overflow-y-auto' : 'truncate',
            )}
            onClick={() => setWhole(!whole)}
          >
            {caption}
          </PlainButton>
        )}
      </div>
      <Button aria-label={t('explore.comment.sort')} className="rounded-full" icon={<ArrowDownWideNarrow size={16} />} onClick={onSort}>
        {num(count)}
      </Button>
    </header>
  )
}

/** Widths of six placeholder comments in percent: the name, then the lines of text. */
const BONES = [
  [28, 62, 38],
  [36, 48],
  [44, 74, 55],
  [28, 54, 30],
  [36, 66],
  [44, 48],
]

function CommentsSkeleton() {
  return (
    <div role="status" aria-label={useT()('explore.comment.loading')}>
      {BONES.map((widths) => (
        <div key={widths.join()} className="flex gap-3 px-4 py-2.5">
          <Skeleton className="size-9 shrink-0 rounded-full" />
          <div className="flex flex-1 flex-col gap-2 pt-1">
            {widths.map((width) => (
              <Skeleton key={width} className="h-3 rounded-full" style={{ width: `${width}%` }} />
            ))}
          </div>
          <Skeleton className="mt-1 size-5 rounded-full" />
        </div>
      ))}
    </div>
  )
}
