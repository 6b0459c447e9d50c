import { Archive, ArchiveRestore, MessageCircle, MessageCircleOff, Pencil, Trash2 } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useTickUntil } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { hasNetwork } from '#/core/net/connection/reachability'
import { hasOnlyRefusals } from '#/core/net/request/apiClient'
import { Button } from '#/ui/kit/buttons/Button'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useLastValue } from '#/ui/kit/useLastValue'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { deletePost } from '../compose/uploadQueue'
import { changePost, isUploading } from '../ownPosts'
import type { Post } from '../post'
import { isPromoLive, promoLeftMs, usePromotedPosts } from '../promoteStore'
import { promoteSpanText } from '../promoteTexts'

/** The time left of a post's promotion, which runs on whatever happens to the post. */
export function usePromotionLeft(post: Post | null): string | null {
  const t = useT()
  const num = useNum()
  const promo = usePromotedPosts(({ promos }) => promos[post?.id ?? 0])
  const now = useTickUntil(promo?.until ?? null, post !== null)
  return isPromoLive(promo, now) ? promoteSpanText(promoLeftMs(promo, now), num, t) : null
}

/** Why a change of the post has failed. `unsure`: the text if a response was lost, so that it may have been made. */
function failureSince(start: number, unsure: TextKey): TextKey {
  if (!hasNetwork()) return 'failure.offline'
  return hasOnlyRefusals(start) ? 'failure.refused' : unsure
}

interface OwnerMenuProps {
  /** The menu is open while this is set. */
  post: Post | null
  onClose: () => void
  onEdit: (post: Post) => void
  /** Called when the post has been archived or deleted. */
  onGone: () => void
}

/** The actions for the user's own post. */
export function OwnerMenu({ post, onClose, onEdit, onGone }: OwnerMenuProps) {
  const t = useT()
  const shown = useLastValue(post)
  const [busy, setBusy] = useState<'comments' | 'archive' | null>(null)
  const [deleting, setDeleting] = useState<Post | null>(null)
  const promotionLeft = usePromotionLeft(post)
  if (!shown) return null
  const { allowComments, archived } = shown
  const fixed = busy !== null || isUploading(shown.id)
  const archiveHint = [t('post.mine.archive.sub'), promotionLeft && t('post.mine.archive.promoted', { n: promotionLeft })]

  async function changeSetting(what: 'comments' | 'archive'): Promise<void> {
    if (busy || !post) return
    const isStillHere = guardNavigation()
    const start = performance.now()
    setBusy(what)
    const changed = await changePost(post, what === 'comments' ? { allowComments: !allowComments } : { archived: !archived })
    setBusy(null)
    haptic(changed ? 'success' : 'error')
    if (!changed) return pushAlert({ id: 'post.change', tone: 'danger', title: t(failureSince(start, 'post.mine.change.failed')) })
    if (what === 'comments' || archived || !isStillHere()) return
    onClose()
    onGone()
  }

  const renderSetting = (what: 'comments' | 'archive', title: string, hint: string, icon: ReactNode) => (
    <ListRow
      title={title}
      hint={hint}
      wrap
      icon={icon}
      disabled={fixed}
      chevron={false}
      trailing={busy === what && <Spinner size={18} />}
      onClick={() => void changeSetting(what)}
    />
  )
  return (
    <>
      <Sheet open={post !== null} onClose={() => busy || onClose()} title={t('post.mine.title')} tone="grouped">
        <div className="flex flex-col gap-3">
          <ListGroup>
            <ListRow
              title={t('post.mine.edit')}
              hint={t(isUploading(shown.id) ? 'post.mine.edit.later' : 'post.mine.edit.sub')}
              icon={<Pencil size={19} />}
              disabled={fixed}
              onClick={() => {
                onClose()
                onEdit(shown)
              }}
            />
            {allowComments
              ? renderSetting('comments', t('post.mine.comments.off'), t('post.mine.comments.sub'), <MessageCircleOff size={19} />)
              : renderSetting('comments', t('post.mine.comments.on'), t('post.mine.comments.sub'), <MessageCircle size={19} />)}
            {archived
              ? renderSetting('archive', t('post.mine.unarchive'), t('post.mine.unarchive.sub'), <ArchiveRestore size={19} />)
              : renderSetting('archive', t('post.mine.archive'), archiveHint.filter(Boolean).join(' '), <Archive size={19} />)}
          </ListGroup>
          <ListGroup>
            <ListRow
              title={t('post.mine.delete')}
              hint={t('post.mine.delete.body')}
              icon={<Trash2 size={19} />}
              danger
              chevron={false}
              disabled={busy !== null}
              onClick={() => {
                haptic('warning')
                onClose()
                setDeleting(shown)
              }}
            />
          </ListGroup>
        </div>
      </Sheet>
      <DeletePostSheet
        post={deleting}
        onClose={() => setDeleting(null)}
        onGone={() => {
          setDeleting(null)
          onGone()
        }}
      />
    </>
  )
}

interface DeletePostSheetProps {
  post: Post | null
  onClose: () => void
  onGone: () => void
}

/** Asks for a confirmation, and stays open until the post is deleted. */
export function DeletePostSheet({ post, onClose, onGone }: DeletePostSheetProps) {
  const t = useT()
  const [state, setState] = useState<'idle' | 'busy' | 'failed'>('idle')
  const [failure, setFailure] = useState<TextKey>('post.mine.delete.failed')
  const promotionLeft = usePromotionLeft(post)
  const close = () => {
    if (state === 'busy') return
    setState('idle')
    onClose()
  }
  async function handleDelete(): Promise<void> {
    if (!post) return
    const isStillHere = guardNavigation()
    const start = performance.now()
    haptic('warning')
    setState('busy')
    const done = await deletePost(post.id)
    haptic(done ? 'success' : 'error')
    setState(done ? 'idle' : 'failed')
    setFailure(failureSince(start, 'post.mine.delete.failed'))
    // A notification may have taken the user to another screen meanwhile.
    if (done && isStillHere()) onGone()
    else if (done) onClose()
  }
  return (
    <Sheet open={post !== null} onClose={close} title={t('post.mine.delete')}>
      <div className="flex flex-col gap-3 text-center">
        <p className="text-ink-muted">
          {t('post.mine.delete.body')} {promotionLeft && t('post.mine.delete.promoted', { n: promotionLeft })}
        </p>
        {state === 'failed' && (
          <p role="alert" className="text-danger">
            {t(failure)}
          </p>
        )}
        <div className="mt-2 flex gap-2">
          <Button variant="primary" tone="danger" size="lg" className="flex-1" loading={state === 'busy'} onClick={handleDelete}>
            {t(state === 'failed' ? 'post.mine.delete.retry' : 'post.mine.delete.yes')}
          </Button>
          <Button size="lg" className="flex-1" disabled={state === 'busy'} onClick={close}>
            {t('common.cancel')}
          </Button>
        </div>
      </div>
    </Sheet>
  )
}
