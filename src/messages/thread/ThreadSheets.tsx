import { Archive, ArchiveRestore, Ban, Bell, BellOff, Flag, Palette, Trash2, UserRound } from 'lucide-react'
import { openExternally } from '#/core/device/openExternal'
import { useT } from '#/core/i18n/hooks'
import { InviteToGameSheet } from '#/games/platform/rooms/InviteToGameSheet'
import { useChatSettingsStore } from '#/messages/chatSettingsStore'
import type { ChatThread } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { threadById } from '#/messages/store/threads'
import { openPersonSheet } from '#/people/personSheetStore'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { blockUser } from '#/safety/blocks/blockUser'
import { ReportSheet } from '#/safety/reports/ReportSheet'
import { PhotoViewer } from '#/ui/kit/pictures/PhotoViewer'
import { ActionSheet } from '#/ui/kit/sheets/ActionSheet'
import { ConfirmSheet } from '#/ui/kit/sheets/ConfirmSheet'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { ForwardSheet } from './ForwardSheet'
import { JumpSheet } from './JumpSheet'
import { SkinSheet } from './SkinSheet'
import { useThreadTools, useThreadView } from './threadTools'

/** Lets the sheet close before the list scrolls. */
const JUMP_AFTER_MS = 240

const { toggleArchive, toggleMute, clearThread, deleteMessage, setSkin, setPattern } = useMessages.getState()

interface ThreadSheetsProps {
  thread: ChatThread
  now: number
  onLeave: () => void
}

/** All sheets that a conversation can open. */
export function ThreadSheets({ thread, now, onLeave }: ThreadSheetsProps) {
  const t = useT()
  const navigate = useNavigate()
  const { view, jumpTo } = useThreadTools()
  const sheet = useThreadView((state) => state.sheet)
  const photo = useThreadView((state) => state.photo)
  const { openSheet, closeSheet } = view.getState()
  const chatSettings = useChatSettingsStore()
  const { id, person, official, support, archived, muted } = thread
  const isPerson = !official && !support
  const name = person.name
  const openSheetOf = <Kind extends NonNullable<typeof sheet>['kind']>(kind: Kind) =>
    sheet?.kind === kind ? (sheet as Extract<typeof sheet, { kind: Kind }>) : null
  const [link, tag, report] = [openSheetOf('link'), openSheetOf('tag'), openSheetOf('report')]
  const deleted = openSheetOf('delete')?.message
  function toggleArchived(): void {
    toggleArchive(id)
    if (!archived) onLeave()
  }
  function blockPerson(): void {
    blockUser(person, id)
    onLeave()
  }

  return (
    <>
      <ActionSheet
        open={sheet?.kind === 'menu'}
        onClose={closeSheet}
        title={name}
        actions={[
          isPerson && { label: t('msg.menu.profile'), icon: <UserRound size={19} />, onPress: () => openPersonSheet(person) },
          { label: t('chat.menu.skin'), icon: <Palette size={19} />, onPress: () => openSheet({ kind: 'skin' }) },
          {
            label: t(archived ? 'chat.menu.unarchive' : 'chat.menu.archive'),
            icon: archived ? <ArchiveRestore size={19} /> : <Archive size={19} />,
            onPress: toggleArchived,
          },
          {
            label: t(muted ? 'msg.menu.unmute' : 'msg.menu.mute'),
            icon: muted ? <Bell size={19} /> : <BellOff size={19} />,
            onPress: () => toggleMute(id),
          },
          { label: t('chat.menu.clear'), icon: <Trash2 size={19} />, danger: true, onPress: () => openSheet({ kind: 'clear' }) },
          isPerson && { label: t('msg.menu.block'), icon: <Ban size={19} />, danger: true, onPress: () => openSheet({ kind: 'block' }) },
          isPerson && { label: t('msg.menu.report'), icon: <Flag size={19} />, danger: true, onPress: () => openSheet({ kind: 'report' }) },
        ]}
      />
      <ConfirmSheet
        open={sheet?.kind === 'clear'}
        onClose={closeSheet}
        title={t('chat.clear.title')}
        text={t('chat.clear.body', { name })}
        confirm={t('chat.clear.cta')}
        danger
        icon={<Trash2 size={28} />}
        onConfirm={() => {
          clearThread(id)
          onLeave()
        }}
      />
      <ConfirmSheet
        open={deleted !== undefined}
        onClose={closeSheet}
        title={t('chat.delete.title')}
        text={deleted && t(deleted.mine ? 'chat.delete.both' : 'chat.delete.own', { name })}
        confirm={t('chat.act.delete')}
        danger
        icon={<Trash2 size={28} />}
        onConfirm={() => {
          if (deleted) deleteMessage(id, deleted.id)
        }}
      />
      <ConfirmSheet
        open={sheet?.kind === 'block'}
        onClose={closeSheet}
        title={t('msg.block.title')}
        text={t('msg.block.body', { name })}
        confirm={t('msg.block.cta')}
        danger
        icon={<Ban size={28} />}
        onConfirm={blockPerson}
      />
      <ReportSheet
        target={report && { key: report.message ? `message:${report.message.id}` : `u${person.id}`, name, kind: 'person' }}
        onClose={closeSheet}
        onBlock={() => blockUser(person, id)}
        onDone={() => {
          closeSheet()
          if (threadById(id)?.blocked) onLeave()
        }}
      />
      <SkinSheet
        open={sheet?.kind === 'skin'}
        note={t('chat.skin.note')}
        skin={thread.skin ?? chatSettings.skin}
        pattern={thread.pattern ?? chatSettings.pattern}
        onClose={closeSheet}
        // If all conversations use another look, the default one has to be stored explicitly.
        onSkin={(skin) => setSkin(id, skin ?? (chatSettings.skin ? 'default' : undefined))}
        onPattern={(pattern) => setPattern(id, pattern ?? (chatSettings.pattern ? 'none' : undefined))}
      />
      <ForwardSheet message={openSheetOf('forward')?.message ?? null} from={id} onClose={closeSheet} />
      <JumpSheet
        open={sheet?.kind === 'jump'}
        messages={thread.messages}
        now={now}
        onClose={closeSheet}
        onJump={(messageId) => {
          closeSheet()
          setTimeout(jumpTo, JUMP_AFTER_MS, messageId)
        }}
      />
      <InviteToGameSheet who={openSheetOf('game')?.person ?? null} onClose={closeSheet} footer={<AdSlot slot="chat.game.sheet" />} />
      <ConfirmSheet
        open={link !== null}
        onClose={closeSheet}
        title={t('chat.link.open')}
        text={
          link && (
            <>
              <span dir="ltr" className="mb-2 block break-all font-bold text-ink">
                {link.address}
              </span>
              {t('chat.link.confirm', { host: link.host })}
            </>
          )
        }
        confirm={t('chat.link.open')}
        onConfirm={() => {
          if (link) void openExternally(link.address)
        }}
      />
      <ConfirmSheet
        open={tag !== null}
        onClose={closeSheet}
        title={tag?.tag ?? ''}
        text={t('chat.tag.body')}
        confirm={t('chat.tag.go')}
        onConfirm={() => {
          if (tag) navigate(`/explore?q=${encodeURIComponent(tag.tag)}`)
        }}
      />
      <PhotoViewer photo={photo} onClose={() => view.setState({ photo: null })} />
    </>
  )
}
