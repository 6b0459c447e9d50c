import {
  BellOff,
  BellRing,
  Crown,
  Gamepad2,
  Gift,
  Heart,
  ImageIcon,
  Lock,
  type LucideIcon,
  MessageCircle,
  Moon,
  Percent,
  ShieldCheck,
  UsersRound,
} from 'lucide-react'
import { useEffect, useState } from 'react'
import { openAppSettings } from '#/core/device/appSettings'
import { isNative } from '#/core/device/nativeShell'
import { useDigits, useT } from '#/core/i18n/hooks'
import { trackEvent } from '#/lib/analytics'
import { onVisibilityChange } from '#/lib/foreground'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Screen } from '#/ui/kit/screens/Screen'
import type { Tone } from '#/ui/kit/tones'
import { askNotificationPermission, type NotificationPermissionState, notificationPermission } from './askPermission'
import { type ChannelId, NOTIF_CHANNEL_ORDER, NOTIFICATION_CHANNELS } from './channels'
import { clockOfMinutes } from './display'
import { useNotificationsStore } from './notificationsStore'

const LOOKS: Record<ChannelId, [icon: LucideIcon, tone: Tone]> = {
  messages: [MessageCircle, 'info'],
  matches: [Heart, 'love'],
  turns: [Gamepad2, 'success'],
  people: [UsersRound, 'brand'],
  content: [ImageIcon, 'brand'],
  rewards: [Gift, 'gold'],
  billing: [Crown, 'gold'],
  system: [ShieldCheck, 'info'],
  promos: [Percent, 'love'],
}

/** Lets the user choose their notifications, and shows whether the phone allows any. */
export function NotificationSettingsScreen() {
  const t = useT()
  return (
    <Screen title={t('notifSettings.title')}>
      <p className="px-1 text-ink-muted">{t(isNative ? 'notifSettings.subtitle' : 'notifSettings.subtitle.web')}</p>
      <Permission />
      <ListGroup>
        {NOTIF_CHANNEL_ORDER.map((id) => (
          <Channel key={id} id={id} />
        ))}
      </ListGroup>
      <QuietHours />
    </Screen>
  )
}

/** The current permission, which the user may have changed in the system settings. */
function useNotificationPermission() {
  const [state, setState] = useState<NotificationPermissionState>('unknown')
  useEffect(() => {
    let current = true
    const updatePermission = async () => {
      const found = await notificationPermission()
      if (current) setState(found)
    }
    void updatePermission()
    const stop = onVisibilityChange(updatePermission)
    return () => {
      current = false
      stop()
    }
  }, [])
  return [state, setState] as const
}

function Permission() {
  const t = useT()
  const [state, setState] = useNotificationPermission()
  if (state === 'denied')
    return (
      <Card className="flex gap-3 p-4">
        <IconTile tone="warning">
          <BellOff size={19} />
        </IconTile>
        <div className="flex-1">
          <h2 className="h3">{t(isNative ? 'notifSettings.blocked.title' : 'notifSettings.blocked.title.web')}</h2>
          <p className="small text-ink-muted">{t(isNative ? 'notifSettings.blocked.body' : 'notifSettings.blocked.body.web')}</p>
          {isNative && (
            <Button variant="primary" size="sm" className="mt-3" onClick={openAppSettings}>
              {t('notifSettings.blocked.cta')}
            </Button>
          )}
        </div>
      </Card>
    )
  // A browser gets no notifications while the page is closed, so there is nothing to turn on.
  if (state === 'prompt' && isNative)
    return (
      <Card className="flex gap-3 p-4">
        <IconTile>
          <BellRing size={19} />
        </IconTile>
        <div className="flex-1">
          <h2 className="h3">{t('notifSettings.off.title')}</h2>
          <p className="small text-ink-muted">{t('notifSettings.off.body')}</p>
          <Button variant="primary" size="sm" className="mt-3" onClick={async () => setState(await askNotificationPermission('manual'))}>
            {t('notifSettings.off.cta')}
          </Button>
        </div>
      </Card>
    )
  return null
}

function Channel({ id }: { id: ChannelId }) {
  const t = useT()
  const on = useNotificationsStore(({ channels }) => channels[id])
  const [Icon, tone] = LOOKS[id]
  const row = { title: t(`notif.channel.${id}`), icon: <Icon size={19} />, tone }
  if (!NOTIFICATION_CHANNELS[id].optional)
    return <ListRow {...row} hint={t('notifSettings.locked')} trailing={<Lock size={17} className="me-3 text-ink-faint" />} />
  return (
    <ListRow
      {...row}
      hint={t(`notif.channel.${id}.about`)}
      checked={on}
      onChange={(next) => {
        useNotificationsStore.getState().setChannel(id, next)
        trackEvent('notification_channel_toggle', { channel: id, on: next })
      }}
    />
  )
}

function QuietHours() {
  const t = useT()
  const digits = useDigits()
  const { quietFrom, quietTo, quietOn, setQuiet } = useNotificationsStore()
  return (
    <ListGroup hint={t('notifSettings.quiet.body')}>
      <ListRow
        icon={<Moon size={19} />}
        title={t('notifSettings.quiet.title')}
        hint={t('notifSettings.quiet.range', { from: clockOfMinutes(quietFrom, digits), to: clockOfMinutes(quietTo, digits) })}
        checked={quietOn}
        onChange={(on) => setQuiet({ quietOn: on })}
      />
    </ListGroup>
  )
}
