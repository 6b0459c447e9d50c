import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { renewQuote } from '#/messages/records'
import { useThread } from '#/messages/store/messagesStore'
import { useCheckingText } from '#/safety/screening/useCheckingText'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { QuotedLine, replyTitle } from './ReplyQuote'
import { useThreadTools, useThreadView } from './threadTools'
import type { usePhotoSending } from './usePhotoSending'

/** Shows the message that is edited or answered. */
export function ReferenceStrips() {
  const t = useT()
  const { id, view, person } = useThreadTools()
  const editing = useThreadView((state) => state.editing)
  const endEdit = useThreadView((state) => state.endEdit)
  const chosen = useThreadView((state) => state.replyTo)
  const quote = renewQuote(chosen ?? undefined, useThread(id)?.messages ?? [])
  return (
    <>
      {editing && (
        <Strip title={t('chat.edit.title')} onCancel={endEdit}>
          <span {...langAndDir(editing.text)} className="block truncate">
            {editing.text}
          </span>
        </Strip>
      )}
      {quote && (
        <Strip title={replyTitle(quote, person.name, t)} onCancel={() => view.setState({ replyTo: null })}>
          <QuotedLine quote={quote} />
        </Strip>
      )}
    </>
  )
}

/** Shows the photos that wait for another try, and a note while photos are being checked. */
export function PhotoStrips({ photos }: { photos: ReturnType<typeof usePhotoSending> }) {
  const t = useT()
  const { unchecked, checking, retryUnchecked, dropUnchecked, stopChecking } = photos
  const status = useCheckingText('moderate.checking')
  const words = checking.map(({ text }) => text.trim()).join(' ')
  return (
    <>
      {unchecked.length > 0 && (
        <Strip title={t('chat.photo.label')} onCancel={dropUnchecked}>
          <span className="flex items-center gap-2.5 pt-1">
            {unchecked.map(({ src }) => (
              <img key={src} src={src} alt="" className="size-10 min-w-0 rounded-xl object-cover" />
            ))}
            <PlainButton className="hit shrink-0 font-semibold text-brand" onClick={retryUnchecked}>
              {t('chat.state.retry')}
            </PlainButton>
          </span>
        </Strip>
      )}
      {checking.length > 0 && (
        <div className="small flex items-center justify-center gap-2 pb-2 text-ink-muted">
          <Spinner size={14} />
          <p role="status" className="flex min-w-0 gap-2">
            <span className="max-w-full shrink-0">{t(status)}</span>
            {words && (
              <span {...langAndDir(words)} className="truncate">
                {words}
              </span>
            )}
          </p>
          {stopChecking && <CancelButton onCancel={stopChecking} />}
        </div>
      )}
    </>
  )
}

/** Shows above the field what the next message refers to. */
function Strip({ title, onCancel, children }: { title: string; onCancel: () => void; children: ReactNode }) {
  return (
    <div
      data-strip
      className="small mx-2 -mb-3.5 flex items-center gap-2.5 rounded-t-[20px] bg-surface px-3.5 pt-2 pb-5.5 shadow-elev-1 inset-ring inset-ring-line"
    >
      <span className="h-8.5 w-[3px] shrink-0 rounded-full bg-brand" />
      <span className="min-w-0 flex-1">
        <b className="tiny block truncate text-brand">{title}</b>
        {children}
      </span>
      <CancelButton onCancel={onCancel} />
    </div>
  )
}

function CancelButton({ onCancel }: { onCancel: () => void }) {
  const t = useT()
  return (
    <PlainButton
      aria-label={t('chat.act.cancel')}
      className="hit -me-1.5 grid size-9 shrink-0 place-items-center rounded-full text-ink-muted"
      onPointerDown={(event) => event.preventDefault()}
      feel="select"
      onClick={onCancel}
    >
      <X size={18} />
    </PlainButton>
  )
}
