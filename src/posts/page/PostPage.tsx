import { useEffect, useEffectEvent, useState } from 'react'
import { useLocation, useNavigationType, useSearchParams } from 'react-router'
import { isMe } from '#/account/ownIdentity'
import { openExternally } from '#/core/device/openExternal'
import { useT } from '#/core/i18n/hooks'
import { openUntrustedLink } from '#/core/links/openUntrustedLink'
import { parseTypedUrl } from '#/core/links/parseTypedUrl'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { perUserMemory } from '#/core/storage/persistedStore'
import { lookupUser } from '#/people/lookupUser'
import type { Person } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { followInvite } from '#/rewards/invites/followInvite'
import { blockUser } from '#/safety/blocks/blockUser'
import { ReportSheet } from '#/safety/reports/ReportSheet'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { NotFoundScreen } from '#/ui/kit/screens/NotFoundScreen'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { ConfirmSheet } from '#/ui/kit/sheets/ConfirmSheet'
import { useLastValue } from '#/ui/kit/useLastValue'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { leaveTo, useReplace } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useVisit } from '#/ui/navigation/visits'
import { CommentsSheet } from '../comments/CommentsSheet'
import { useCommentsStore } from '../comments/commentsStore'
import type { LinkedComment } from '../comments/useLinkedComment'
import { useHiddenPosts } from '../hiddenPosts'
import type { Post } from '../post'
import { currentPostId, useCachedPost, usePostRecords } from '../postRecords'
import { openPromoteSheet } from '../promoteSheetStore'
import { CloseReels } from './CloseReels'
import { OwnerMenu } from './OwnerMenu'
import { PostLikersSheet, PostViewsSheet } from './PostPeopleSheets'
import { PostShareSheet } from './PostShareSheet'
import { ReelsPager } from './ReelsPager'
import type { ReelActions } from './reelActions'
import { usePostList } from './usePostList'
import './reels.css'

type OpenSheet = 'comments' | 'share' | 'viewers' | 'likers' | 'report' | 'mine'
interface Opened {
  sheet: OpenSheet
  id: number
  writes?: boolean
  meant?: LinkedComment
}

/** By history key: the people's sheet that was open when the user went on to another page, such as a commenter's profile. */
const leftOpen = perUserMemory(() => new Map<string, Opened>())

/** A link may lead to a post whose page is already open, perhaps further down its list. So every visit starts the page anew. */
export function PostPage({ id }: { id: number }) {
  return <OpenPost key={useVisit()} id={id} />
}

/** A post on the whole screen, with the list from which it was opened, and all sheets that cover it. */
function OpenPost({ id }: { id: number }) {
  const t = useT()
  const navigate = useNavigate()
  const [search] = useSearchParams()
  const { pathname, key } = useLocation()
  const [ownPath] = useState(pathname)
  const replace = useReplace()
  const leavePage = () => leaveTo(navigate, '/explore')
  const { posts, isFound, missing, retry, start, handleReached } = usePostList(id)
  const [open, setOpen] = useState<Opened | null>(() => leftOpen().get(key) ?? null)
  useEffect(() => {
    // While the page closes, the address is already that of the next one.
    if (pathname !== ownPath) return
    if (open?.sheet === 'comments' || open?.sheet === 'likers') leftOpen().set(key, { ...open, writes: false })
    else leftOpen().delete(key)
  }, [open, key, pathname, ownPath])
  const opened = useCachedPost(open?.id) ?? null
  // A sheet doesn't stay open above the next post, but a report goes on after its author was blocked.
  if (open && open.sheet !== 'report' && !posts.some((post) => post.id === currentPostId(open.id))) setOpen(null)
  const [link, setLink] = useState<{ outside: string; host: string } | null>(null)
  const shownLink = useLastValue(link)

  const closeSheet = () => setOpen(null)
  const openSheet = (sheet: OpenSheet) => (post: Post) => setOpen({ sheet, id: post.id })
  const postInSheet = (sheet: OpenSheet) => (open?.sheet === sheet ? opened : null)
  const reported = postInSheet('report')

  // The last post may disappear while the user looks at it, because its author was blocked or has deleted it.
  const isEmpty = posts.length === 0
  /** The user returns from the editor, where they have deleted the post. */
  const isReturn = useNavigationType() === 'POP'
  const [isDeleted] = useState(() => isReturn && usePostRecords.getState().gone.has(currentPostId(id)))
  const leaveNothing = useEffectEvent(leavePage)
  useEffect(() => {
    if (isDeleted || (isFound && isEmpty && !missing && !reported)) leaveNothing()
  }, [isDeleted, isFound, isEmpty, missing, reported])

  // A notification about a comment opens the comments directly.
  const wantsComments = search.get('c') === '1'
  const [comment, replier] = [search.get('comment'), search.get('by')].map(Number)
  const first = posts[start]?.id
  useEffect(() => {
    if (!wantsComments || !first) return
    setOpen({ sheet: 'comments', id: first, meant: comment ? { comment, replier } : undefined })
    void useCommentsStore.getState().refreshLoaded(first)
    replace(pathname)
  }, [wantsComments, first, replace, pathname, comment, replier])

  function openPerson(person: Person): void {
    if (isMe(person.id)) navigate('/me')
    else openPersonSheet(person)
  }
  async function openMention(name: string): Promise<void> {
    const isStillHere = guardNavigation()
    const person = await lookupUser(name)
    if (!isStillHere()) return
    if (person && typeof person === 'object') openPerson(person)
    else pushAlert({ id: 'mention', tone: 'warning', title: t(person ? FAILURE_TEXTS[person] : 'chat.mention.missing') })
  }
  const openPiece: ReelActions['onOpen'] = (kind, text) => {
    if (kind === 'tag') return void navigate(`/explore?q=${encodeURIComponent(text)}`)
    if (kind === 'mention') return void openMention(text)
    const place = parseTypedUrl(text)
    if (place && 'inside' in place) openUntrustedLink(place.inside, navigate)
    else if (place && 'invite' in place) void followInvite(place.invite, place)
    else setLink(place)
  }

  if (isEmpty && missing)
    return <NotFoundScreen title={t('post.gone')} onBack={leavePage} onRetry={missing === 'lost' ? retry : undefined} />
  const hideAndLeave = () => {
    if (reported) useHiddenPosts.getState().hide(reported.id)
    closeSheet()
    // Without a post, the page closes by itself.
    if (!isEmpty) leavePage()
  }
  return (
    <>
      {isEmpty ? (
        <div data-theme="dark" className="reels absolute inset-0 grid place-items-center">
          <CloseReels onClose={leavePage} />
          {!isFound && <Spinner size={28} />}
        </div>
      ) : (
        <ReelsPager
          posts={posts}
          start={start}
          small={open?.sheet === 'comments'}
          onClose={leavePage}
          onPage={handleReached}
          onAuthor={openPerson}
          onComments={openSheet('comments')}
          onWrite={(post) => setOpen({ sheet: 'comments', id: post.id, writes: true })}
          onShare={openSheet('share')}
          onMore={(post) => openSheet(isMe(post.author.id) ? 'mine' : 'report')(post)}
          onViewers={openSheet('viewers')}
          onLikers={openSheet('likers')}
          onBoost={openPromoteSheet}
          onOpen={openPiece}
        />
      )}
      <CommentsSheet
        post={postInSheet('comments')}
        writes={open?.writes}
        meant={open?.meant}
        onClose={closeSheet}
        onProfile={openMention}
        onAuthor={openPerson}
        onGo={(path) => void navigate(path)}
      />
      <PostShareSheet post={postInSheet('share')} onClose={closeSheet} />
      <PostViewsSheet post={postInSheet('viewers')} onClose={closeSheet} />
      <PostLikersSheet post={postInSheet('likers')} onClose={closeSheet} onPerson={openPerson} />
      <ReportSheet
        target={reported && { key: `p${reported.id}`, name: reported.author.name, kind: 'post' }}
        onClose={closeSheet}
        onDone={hideAndLeave}
        onLess={hideAndLeave}
        onBlock={() => reported && blockUser(reported.author)}
      />
      <OwnerMenu post={postInSheet('mine')} onClose={closeSheet} onEdit={(post) => navigate(`/post/${post.id}/edit`)} onGone={leavePage} />
      <ConfirmSheet
        open={link !== null}
        onClose={() => setLink(null)}
        title={t('chat.link.open')}
        text={
          shownLink && (
            <>
              <span dir="ltr" className="mb-2 block break-all font-bold text-ink">
                {shownLink.outside}
              </span>
              {t('chat.link.confirm', { host: shownLink.host })}
            </>
          )
        }
        confirm={t('chat.link.open')}
        onConfirm={() => {
          if (link) void openExternally(link.outside)
        }}
      />
    </>
  )
}
