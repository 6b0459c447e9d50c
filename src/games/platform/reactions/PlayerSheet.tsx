import { Ban, Bell, BellOff, Flag, MessageCircle, UserRound } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { threadWith, useMessages } from '#/messages/store/messagesStore'
import { useIsBlocked } from '#/people/blocked'
import type { Person } from '#/people/person'
import { openPersonSheet } from '#/people/personSheetStore'
import { blockUser, unblockUser } from '#/safety/blocks/blockUser'
import { Avatar } from '#/ui/identity/Avatar'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ConfirmSheet } from '#/ui/kit/sheets/ConfirmSheet'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { GameMenuRow } from './GameMenuRow'
import { PlayerReport } from './PlayerReport'

/** Higher ids belong to built-in players, who can only be reported. */
const LAST_PERSON = 90_000_000
export const isHighUserId = (id: number): boolean => id > LAST_PERSON

interface PlayerSheetProps {
  /** The sheet is open while this is set. Keep the component mounted, because sheets opened from here stay open after it. */
  person: Person | null
  /** The picture and name shown at the table, if they differ from the person's. */
  face?: string | null
  name?: string
  onClose: () => void
  onQuickMessage?: () => void
}

/** The menu of actions for another player. */
export function PlayerSheet({ person, face, name, onClose, onQuickMessage }: PlayerSheetProps) {
  const t = useT()
  /** Keeps the content while the sheet closes. */
  const [shown, setShown] = useState({ person, face, name })
  if (person && (person !== shown.person || face !== shown.face || name !== shown.name)) setShown({ person, face, name })
  const [toBlock, setToBlock] = useState<Person | null>(null)
  const [toReport, setToReport] = useState<Person | null>(null)
  const isBlocked = useIsBlocked()
  const thread = useMessages(({ threads }) => shown.person && threadWith(threads, shown.person.id))
  const who = shown.person
  if (!who) return null

  const menuRow = (icon: ReactNode, label: string, act: () => void, more: { hint?: string; danger?: boolean } = {}) => (
    <GameMenuRow
      icon={icon}
      label={label}
      {...more}
      onClick={() => {
        onClose()
        act()
      }}
    />
  )
  const report = menuRow(<Flag size={19} />, t('ludo.player.report'), () => setToReport(who))
  const title = shown.name || who.name
  return (
    <>
      <Sheet
        open={person !== null}
        onClose={onClose}
        title={title}
        tone="grouped"
        header={
          <div className="flex items-center gap-3 px-5 pb-4">
            <Avatar src={shown.face || who.photos[0]} fallback={who.fallback} size="md" />
            <span className="min-w-0">
              <h2 {...langAndDir(title)} className="h2 w-fit max-w-full truncate">
                {title}
              </h2>
              <span className="small block text-ink-muted">{t('ludo.player.actions')}</span>
            </span>
          </div>
        }
      >
        <ListGroup>
          {isHighUserId(who.id) ? (
            report
          ) : isBlocked(who.id) ? (
            <>
              {report}
              {menuRow(<Ban size={19} />, t('msg.menu.unblock'), () => unblockUser(who.id))}
            </>
          ) : (
            <>
              {onQuickMessage &&
                menuRow(<MessageCircle size={19} />, t('ludo.player.quickMessage'), onQuickMessage, {
                  hint: t('ludo.player.quickMessage.body'),
                })}
              {menuRow(<UserRound size={19} />, t('ludo.player.viewProfile'), () => openPersonSheet(who))}
              {thread &&
                menuRow(
                  thread.muted ? <Bell size={19} /> : <BellOff size={19} />,
                  t(thread.muted ? 'ludo.player.unmute' : 'ludo.player.mute'),
                  () => useMessages.getState().toggleMute(thread.id),
                )}
              {report}
              {menuRow(<Ban size={19} />, t('msg.menu.block'), () => setToBlock(who), { danger: true })}
            </>
          )}
        </ListGroup>
      </Sheet>
      <ConfirmSheet
        open={toBlock !== null}
        onClose={() => setToBlock(null)}
        onConfirm={() => blockUser(who)}
        title={t('msg.block.title')}
        text={t(thread ? 'msg.block.body' : 'msg.block.player', { name: who.name })}
        confirm={t('msg.block.cta')}
        cancel={t('ludo.leave.stay')}
        danger
        icon={<Ban size={28} />}
      />
      <Sheet open={toReport !== null} onClose={() => setToReport(null)} title={t('ludo.player.report')} header={null} tone="grouped">
        <PlayerReport name={who.name} targetId={who.id} onDone={() => setToReport(null)} />
      </Sheet>
    </>
  )
}
