import { openAppSettings } from '#/core/device/appSettings'
import { isNative } from '#/core/device/nativeShell'
import type { PermissionKind, usePermission } from '#/core/device/permissions'
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'

interface PermissionButtonProps {
  kind: PermissionKind
  /** The displayed name of the permission. */
  title: string
  permission: ReturnType<typeof usePermission>
}

/**
 * Asks for a permission, or opens the phone's settings if it is blocked. Browsers have no settings to open, and ask for the camera only when
 * it is used.
 */
export function PermissionButton({ kind, title, permission: { state, request } }: PermissionButtonProps) {
  const t = useT()
  const isBlocked = state === 'blocked'
  if (state === 'granted' || state === 'unavailable') return null
  if (!isNative && (isBlocked || kind !== 'microphone')) return null
  const label = t(isBlocked ? 'common.settings' : 'cset.perm.allow')
  return (
    <Button size="sm" aria-label={`${label}: ${title}`} onClick={() => void (isBlocked ? openAppSettings() : request())}>
      {label}
    </Button>
  )
}
