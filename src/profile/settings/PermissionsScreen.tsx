import { Bell, Camera, Images, type LucideIcon, Mic } from 'lucide-react'
import { PermissionButton } from '#/account/PermissionButton'
import { isNative } from '#/core/device/nativeShell'
import { type PermissionAnswer, type PermissionKind, usePermission } from '#/core/device/permissions'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { cn } from '#/ui/kit/cn'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Screen } from '#/ui/kit/screens/Screen'
import type { Tone } from '#/ui/kit/tones'

const PERMISSIONS: [kind: PermissionKind, Icon: LucideIcon, title: TextKey, why: TextKey][] = [
  ['camera', Camera, 'perms.camera', 'perms.camera.why'],
  ['photos', Images, 'perms.photos', 'perms.photos.why'],
  ['microphone', Mic, 'perms.mic', 'perms.mic.why'],
]

const STATES: Record<PermissionAnswer, [says: TextKey, ink: string, tone: Tone]> = {
  granted: ['cset.perm.on', 'text-success', 'success'],
  blocked: ['cset.perm.blocked', 'text-danger', 'danger'],
  unavailable: ['cset.perm.unavailable', 'text-danger', 'danger'],
  denied: ['cset.perm.off', 'text-warning', 'brand'],
  prompt: ['cset.perm.ask', 'text-ink-faint', 'brand'],
  unknown: ['cset.perm.unknown', 'text-ink-faint', 'brand'],
}

/** The app's permissions, and what each is needed for. */
export function PermissionsScreen() {
  const t = useT()
  return (
    <Screen title={t('settings.perms.title')}>
      <p className="px-1 text-ink-muted">{t('perms.intro')}</p>
      <ListGroup title={t('perms.group.device')}>
        {PERMISSIONS.map(([kind, Icon, title, why]) => (
          <PermissionRow key={kind} kind={kind} Icon={Icon} title={t(title)} why={t(why)} />
        ))}
      </ListGroup>
      <ListGroup title={t('perms.group.notify')} hint={t(isNative ? 'perms.foot' : 'perms.foot.web')}>
        <ListRow icon={<Bell size={19} />} title={t('perms.notify')} hint={t('perms.notify.why')} wrap />
      </ListGroup>
    </Screen>
  )
}

function PermissionRow({ kind, Icon, title, why }: { kind: PermissionKind; Icon: LucideIcon; title: string; why: string }) {
  const t = useT()
  const permission = usePermission(kind)
  const [label, ink, tone] = STATES[permission.state]
  return (
    <ListRow
      icon={<Icon size={19} />}
      tone={tone}
      title={
        <>
          {title} <span className={cn('small font-medium', ink)}>{t(label)}</span>
        </>
      }
      hint={why}
      wrap
      trailing={<PermissionButton kind={kind} title={title} permission={permission} />}
    />
  )
}
