import {
  Ban,
  Camera,
  ChevronRight,
  CornerDownLeft,
  Crown,
  Eye,
  Gauge,
  HardDrive,
  Images,
  ListMusic,
  Mic,
  Shield,
  UserRoundCheck,
} from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { PermissionButton } from '#/account/PermissionButton'
import { PRIVACY, usePrivacyStore } from '#/account/privacyStore'
import { SharedSwitch } from '#/account/SharedSwitch'
import { useIsSettingPending } from '#/account/settingsSync'
import { type PermissionAnswer, type PermissionKind, usePermission } from '#/core/device/permissions'
import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { CHAT_SETTINGS, nextVoiceRate, useChatSettingsStore } from '#/messages/chatSettingsStore'
import { clearVoiceCache, voiceCacheStats } from '#/messages/voice/voiceCache'
import { useWalletStore } from '#/rewards/walletStore'
import { BlockedRow } from '#/safety/blocks/BlockedRow'
import { type BlockedPerson, useBlockedLoaded } from '#/safety/blocks/blockedPeople'
import { NobodyBlocked } from '#/safety/blocks/NobodyBlocked'
import { useBlockedList } from '#/safety/blocks/useBlockedList'
import { cn } from '#/ui/kit/cn'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Screen } from '#/ui/kit/screens/Screen'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { FRESH_SKINS, lookMarks } from './chatSkins'
import { SkinSheet } from './SkinSheet'

const ICON_SIZE = 19
const MEGABYTE = 1_000_000

/** Settings for the look and behaviour of all conversations on this phone. */
export function ChatSettingsScreen() {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const { enterSends, autoPlayVoice, voiceRate, readReceipts, skin, pattern, set } = useChatSettingsStore()
  const messageFrom = usePrivacyStore((privacy) => privacy.messageFrom)
  const isMessageFromUntold = useIsSettingPending(PRIVACY.messageFrom)
  const blocked = useBlockedList()
  const isKnown = useBlockedLoaded()
  const [sheet, setSheet] = useState<'skin' | 'blocked' | null>(null)
  const closeSheet = () => setSheet(null)

  return (
    <Screen title={t('cset.title')}>
      <ListGroup title={t('cset.look')}>
        <SkinRow onOpen={() => setSheet('skin')} />
      </ListGroup>

      <ListGroup title={t('cset.behaviour')}>
        <ListRow
          icon={<CornerDownLeft size={ICON_SIZE} className="mirror" />}
          title={t('cset.enterSends')}
          hint={t('cset.enterSendsHint')}
          wrap
          checked={enterSends}
          onChange={(on) => set({ enterSends: on })}
        />
        <ListRow
          icon={<ListMusic size={ICON_SIZE} />}
          title={t('cset.autoPlay')}
          hint={t('cset.autoPlayHint')}
          wrap
          checked={autoPlayVoice}
          onChange={(on) => set({ autoPlayVoice: on })}
        />
        <ListRow
          icon={<Gauge size={ICON_SIZE} />}
          title={t('cset.voiceRate')}
          hint={t('cset.voiceRateHint', { x: `×${num(voiceRate)}` })}
          chevron={false}
          onClick={() => set({ voiceRate: nextVoiceRate(voiceRate) })}
        />
        <SavedNotesRow />
      </ListGroup>

      <ListGroup title={t('cset.permissions')}>
        <PermissionRow icon={<Mic size={ICON_SIZE} />} label="cset.perm.mic" kind="microphone" />
        <PermissionRow icon={<Camera size={ICON_SIZE} />} label="cset.perm.camera" kind="camera" />
        <PermissionRow icon={<Images size={ICON_SIZE} />} label="cset.perm.photos" kind="photos" />
        <ListRow icon={<Shield size={ICON_SIZE} />} title={t('cset.permsAll')} onClick={() => navigate('/settings/permissions')} />
      </ListGroup>

      <ListGroup title={t('cset.privacy')}>
        <SharedSwitch
          setting={CHAT_SETTINGS.readReceipts}
          icon={<Eye size={ICON_SIZE} />}
          title={t('cset.readReceipts')}
          hint={t('cset.readReceiptsHint')}
          checked={readReceipts}
          onChange={(on) => set({ readReceipts: on })}
        />
        <ListRow
          icon={<UserRoundCheck size={ICON_SIZE} />}
          title={t('privacy.messageFrom')}
          hint={t(isMessageFromUntold ? 'privacy.waits' : `privacy.messageFrom.${messageFrom}`)}
          onClick={() => navigate('/settings/privacy')}
        />
        <ListRow
          icon={<Ban size={ICON_SIZE} />}
          tone="danger"
          title={t('cset.blocked')}
          hint={blocked.length ? num(blocked.length) : isKnown && t('cset.blockedNone')}
          onClick={() => setSheet('blocked')}
        />
      </ListGroup>

      <SkinSheet
        open={sheet === 'skin'}
        skin={skin}
        pattern={pattern}
        onClose={closeSheet}
        onSkin={(skin) => set({ skin: skin ?? null })}
        onPattern={(pattern) => set({ pattern: pattern ?? null })}
      />
      <BlockedSheet open={sheet === 'blocked'} onClose={closeSheet} people={blocked} />
    </Screen>
  )
}

/** A small preview of how conversations look. */
function SkinRow({ onOpen }: { onOpen: () => void }) {
  const t = useT()
  const num = useNum()
  const gold = useWalletStore((wallet) => wallet.gold)
  const { skin, pattern } = useChatSettingsStore()
  return (
    <ListRow
      title={t('cset.skin')}
      hint={FRESH_SKINS ? t('cset.skinNew', { n: num(FRESH_SKINS) }) : t('cset.skinHint')}
      onClick={onOpen}
      lead={
        <span className="relative shrink-0">
          <span
            dir="ltr"
            aria-hidden="true"
            data-preview
            {...lookMarks({ skin, pattern })}
            className="relative flex size-13 flex-col justify-center gap-1.5 overflow-hidden rounded-2xl bg-(--kv-c-paper,var(--kv-bg)) px-1.5 inset-ring inset-ring-line"
          >
            <i className="relative h-2.5 w-[62%] rounded-full bg-(--kv-c-them,var(--kv-surface-3))" />
            <i className="relative h-2.5 w-[72%] self-end rounded-full bg-(--kv-c-mine,var(--kv-brand))" />
          </span>
          {FRESH_SKINS > 0 && (
            <b className="tiny absolute -end-1.5 -top-1.5 grid size-5 place-items-center rounded-full bg-count text-white">
              {num(FRESH_SKINS)}
            </b>
          )}
        </span>
      }
      trailing={
        gold ? (
          <ChevronRight size={18} className="mirror text-ink-faint" />
        ) : (
          <Crown size={20} className="text-gold-metal" fill="currentColor" />
        )
      }
    />
  )
}

function SavedNotesRow() {
  const t = useT()
  const num = useNum()
  const [saved, setSaved] = useState({ count: 0, bytes: 0 })
  const [cleared, setCleared] = useState(false)
  useEffect(() => void voiceCacheStats().then(setSaved), [])
  const has = saved.count > 0
  async function clearSavedNotes(): Promise<void> {
    await clearVoiceCache()
    setSaved({ count: 0, bytes: 0 })
    setCleared(true)
  }
  const formatSize = () => t('chat.voice.saved.mb', { n: num(Math.max(0.1, Math.round((saved.bytes / MEGABYTE) * 10) / 10)) })
  const hint = cleared
    ? t('chat.voice.saved.cleared')
    : has
      ? t('chat.voice.saved.hint', { n: num(saved.count), size: formatSize() })
      : t('chat.voice.saved.none')
  return (
    <ListRow
      icon={<HardDrive size={ICON_SIZE} />}
      title={t('chat.voice.saved')}
      hint={hint}
      chevron={false}
      onClick={has ? clearSavedNotes : undefined}
    />
  )
}

const STATES: Record<PermissionAnswer, [label: TextKey, tone: string]> = {
  granted: ['cset.perm.on', 'text-success'],
  denied: ['cset.perm.off', 'text-ink-faint'],
  blocked: ['cset.perm.blocked', 'text-danger'],
  unavailable: ['cset.perm.unavailable', 'text-danger'],
  prompt: ['cset.perm.ask', 'text-ink-faint'],
  unknown: ['cset.perm.unknown', 'text-ink-faint'],
}

function PermissionRow({ icon, label, kind }: { icon: ReactNode; label: TextKey; kind: PermissionKind }) {
  const t = useT()
  const permission = usePermission(kind)
  const [says, tone] = STATES[permission.state]
  return (
    <ListRow
      icon={icon}
      tone={permission.state === 'blocked' ? 'danger' : 'brand'}
      title={t(label)}
      hint={<span className={cn('font-medium', tone)}>{t(says)}</span>}
      trailing={<PermissionButton kind={kind} title={t(label)} permission={permission} />}
    />
  )
}

function BlockedSheet({ open, onClose, people }: { open: boolean; onClose: () => void; people: BlockedPerson[] }) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('cset.blocked')} tone="grouped">
      {people.length ? (
        <ListGroup>
          {people.map((person) => (
            <BlockedRow key={person.id} person={person} />
          ))}
        </ListGroup>
      ) : (
        <NobodyBlocked />
      )}
    </Sheet>
  )
}
