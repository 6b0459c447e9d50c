/*
 * Loads the past edits of a post and lists them as cards, with badges for what changed, the time
 * and the replaced caption struck through. `readEdits` turns the untyped response into `Edit`
 * values, or into null for a post that is gone. `Edits` passes that to `useLoad` and picks the
 * view: gone, failed, loading, empty or the list.
 */
import { useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { apiRequest } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { langAndDir } from '#/core/text/langAndDir'
import { useWhen } from '#/core/text/useWhen'
import { fieldsOf, numberOf, optionalList, readList, textOf } from '#/lib/readFields'
import { Card } from '#/ui/kit/Card'
import { EmptyAlbum, NothingFound } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { Badge } from '#/ui/kit/text/Badge'

/**
 * Maps the field names of the response to translation keys. A name that isn't listed appears on
 * its badge as it came. The lookup uses `Object.hasOwn`, so that a name such as `toString` isn't
 * found on the prototype.
 */
const FIELDS = {
  caption: 'edit.history.caption',
  media: 'edit.history.media',
  vote: 'edit.history.vote',
  comments: 'edit.history.comments',
  place: 'edit.history.place',
  mentions: 'edit.history.mentions',
  tags: 'edit.history.tags',
  state: 'edit.history.state',
} as const

/**
 * Null or empty captions get no struck-through line. The badge alone then tells that the caption
 * changed.
 */
interface Edit {
  id: number
  changed: string[]
  at: number
  /** The caption before the edit. */
  caption: string | null
}

/** Null: the post doesn't exist any more. Throws without a response. */
async function readEdits(post: number): Promise<Edit[] | null> {
  try {
    const { data } = fieldsOf(await apiRequest(`/posts/${post}/edits`, { reads: ['posts'] }))
    return readList<object>(data, 'object').map((value, k) => {
      const { id, changed, at, before } = fieldsOf(value)
      // The id is also the React key of the card. An entry without one takes its position, so the
      // third gets 2.
      return {
        id: numberOf(id) ?? k,
        changed: optionalList<string>(changed, 'string'),
        at: numberOf(at) ?? 0,
        caption: textOf(fieldsOf(before).caption),
      }
    })
  } catch (error) {
    // A refusal is an answer, so it becomes a value. Other errors go on to the caller, where the
    // user can retry.
    if (isRefusal(error)) return null
    throw error
  }
}

export function EditHistorySheet({ post, open, onClose }: { post: number; open: boolean; onClose: () => void }) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('edit.history')} tone="grouped">
      <Edits post={post} />
    </Sheet>
  )
}

function Edits({ post }: { post: number }) {
  const t = useT()
  const num = useNum()
  const when = useWhen()
  const { data: edits, failed, reload } = useLoad(() => readEdits(post), [post])

  // Null has to be tested first and strictly: it would also pass `!edits` below, and a missing
  // post would look as if it were loading for ever.
  if (edits === null) return <EmptyState small drawing={<NothingFound />} title={t('post.gone')} />
  // Comes before the skeleton, because after a failed first load there are no edits either.
  if (failed) return <OfflineState onRetry={reload} />
  if (!edits) return <ListSkeleton rows={3} className="-mx-3" />
  if (!edits.length) return <EmptyState small drawing={<EmptyAlbum />} title={t('edit.history.empty')} />
  return (
    <div className="flex flex-col gap-3">
      <p className="small text-ink-muted">{t('edit.history.count', { n: num(edits.length) })}</p>
      {edits.map(({ id, changed, at, caption }) => (
        <Card key={id} className="flex flex-col gap-2 p-4">
          <span className="flex flex-wrap items-center gap-1.5">
            {changed.map((field) => (
              <Badge key={field}>{Object.hasOwn(FIELDS, field) ? t(FIELDS[field as keyof typeof FIELDS]) : field}</Badge>
            ))}
            <span className="tiny ms-auto text-ink-faint">{when(at)}</span>
          </span>
          {caption && changed.includes('caption') && (
            <p {...langAndDir(caption)} className="text-ink-muted line-through">
              {caption}
            </p>
          )}
        </Card>
      ))}
    </div>
  )
}
