import { ChevronRight, MailQuestion } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { useLocation } from 'react-router'
import { useNow } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { agoLabel } from '#/core/text/durations'
import { langAndDir } from '#/core/text/langAndDir'
import { MINUTE } from '#/lib/time'
import { previewText } from '#/messages/kinds'
import type { ChatThread } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { AvatarGroup } from '#/ui/identity/AvatarGroup'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { photoOf } from '#/ui/identity/someone'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { FirstHello } from '#/ui/kit/pictures/drawings'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useReplace } from '#/ui/navigation/navigation'

/** The button that opens messages from people whom the user doesn't know. */
export function RequestsCard({ threads, onOpen }: { threads: readonly ChatThread[]; onOpen: () => void }) {
  const t = useT()
  const num = useNum()
  if (!threads.length) return null
  return (
    <Card>
      <PlainButton className="flex min-h-16 w-full items-center gap-3 px-3 py-2 text-start" feel="select" onClick={onOpen}>
        <IconTile>
          <MailQuestion size={20} />
        </IconTile>
        <span className="min-w-0 flex-1">
          <span className="h3 block truncate">{t('msg.requests.title')}</span>
          <span className="tiny block truncate text-ink-muted">{t('msg.requests.sub', { n: num(threads.length) })}</span>
        </span>
        <AvatarGroup
          size={26}
          total={Math.min(3, threads.length)}
          items={threads.map(({ person }) => ({ src: photoOf(person), fallback: person.fallback }))}
        />
        <ChevronRight aria-hidden="true" size={18} className="mirror shrink-0 text-ink-faint" />
      </PlainButton>
    </Card>
  )
}

/**
 * Opens the requests for links and notifications with `/messages?sheet=requests`. A separate component, because the address changes more
 * often than the inbox.
 */
export function AskedRequests({ onAsk }: { onAsk: () => void }) {
  const { pathname, search } = useLocation()
  const replace = useReplace()
  const shouldOpen = pathname === '/messages' && new URLSearchParams(search).get('sheet') === 'requests'
  const answer = useEffectEvent(onAsk)
  useEffect(() => {
    if (shouldOpen && replace(pathname)) answer()
  }, [shouldOpen, pathname, replace])
  return null
}

const { accept, decline } = useMessages.getState()

interface RequestsSheetProps {
  open: boolean
  onClose: () => void
  threads: readonly ChatThread[]
  onOpenThread: (id: number) => void
}

export function RequestsSheet({ open, onClose, threads, onOpenThread }: RequestsSheetProps) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('msg.requests.title')} tone="grouped">
      <p className="small px-1 pb-3 text-ink-muted">{t('msg.requests.note')}</p>
      {!threads.length && <EmptyState small drawing={<FirstHello />} title={t('msg.requests.empty')} />}
      <ul className="flex flex-col gap-3">
        {threads.map((thread) => (
          <Request
            key={thread.id}
            thread={thread}
            onDecline={() => decline(thread.id)}
            onAccept={() => {
              accept(thread.id)
              onOpenThread(thread.id)
            }}
          />
        ))}
      </ul>
    </Sheet>
  )
}

function Request({ thread, onAccept, onDecline }: { thread: ChatThread; onAccept: () => void; onDecline: () => void }) {
  const t = useT()
  const locale = useLocale()
  const now = useNow(MINUTE)
  const { person, messages, last } = thread
  const first = messages.find(({ system }) => !system)
  const at = first?.at ?? last?.at
  const [bio, words] = [person.bio, first ? previewText(first, locale) : (last?.text ?? '')]
  const ago = at === undefined ? null : agoLabel(at, now, locale)
  return (
    <li>
      <Card className="p-3">
        <div className="flex items-center gap-3">
          <PersonAvatar person={person} size="md" presence={person.online} />
          <div className="min-w-0 flex-1">
            <PersonName person={person} className="h3" />
            <p className="tiny flex text-ink-muted">
              <span {...langAndDir(bio)} className="truncate">
                {bio}
              </span>
            </p>
          </div>
          {ago && <span className="tiny shrink-0 text-ink-muted">{ago}</span>}
        </div>
        <p {...langAndDir(words)} className="mt-2 line-clamp-4 rounded-field bg-fill px-3 py-2">
          {words}
        </p>
        <div className="mt-3 flex gap-2">
          <Button
            variant="primary"
            className="flex-1"
            onClick={() => {
              haptic('success')
              onAccept()
            }}
          >
            {t('msg.requests.accept')}
          </Button>
          <Button
            className="flex-1"
            onClick={() => {
              haptic('warning')
              onDecline()
            }}
          >
            {t('msg.requests.decline')}
          </Button>
        </div>
      </Card>
    </li>
  )
}
