/*
 * Shows the account's password, two-step verification and devices, and opens the sheets that
 * change them. The screen holds the security state and the device list, which load separately, so
 * one can fail without the other. Sheets hand back the new state on success. After a failure that
 * leaves the state in doubt, it is set to null, and closing the sheet makes the screen ask the
 * server again. New recovery codes pass from the verification sheet to a sheet of their own, and
 * are marked as seen when that one closes.
 */
import { KeyRound, LogOut, Plus, ScanLine, ShieldCheck, ShieldOff, Smartphone, Ticket, Trash2 } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { localizeDigits } from '#/core/i18n/format'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { type DeviceSession, listDevices, logoutAll, removeDevice } from '#/core/session/deviceSessionsApi'
import { useSessionStore } from '#/core/session/sessionStore'
import { signOut } from '#/core/session/signOut'
import { useWhen } from '#/core/text/useWhen'
import {
  fetchSecurity,
  markCodesSeen,
  RECOVERY_CODES,
  SECURITY_NONE,
  type SecurityFailure,
  type SecurityState,
  useTotpConfirmation,
} from '#/profile/settings/security/securityApi'
import { useAskToLeave } from '#/safety/leaving/useAskToLeave'
import { Button } from '#/ui/kit/buttons/Button'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Screen } from '#/ui/kit/screens/Screen'
import { type PasswordMode, PasswordSheet } from './PasswordSheet'
import { RecoveryCodesSheet } from './RecoveryCodesSheet'
import { type TotpMode, TotpSheet } from './TotpSheet'

const ICON_SIZE = 19
const FEW_CODES = 4
const NOTICE_MS = 2200

const showNotice = (title: string, tone: 'success' | 'warning' = 'success') =>
  pushAlert({ id: 'security', title, tone, place: 'bottom', ms: NOTICE_MS })

/** Password, two-step verification, and the devices on which the account is signed in. */
export function SecurityScreen() {
  const t = useT()
  /** Null until the server has been asked. After a lost response, it is asked again once the sheet is closed. */
  const [security, setSecurity] = useState<SecurityState | null>(null)
  const [devices, setDevices] = useState<DeviceSession[] | null>(null)
  const [lost, setLost] = useState(false)
  // Kept apart from `lost`, which replaces the whole screen. This one affects only the devices
  // section.
  const [devicesLost, setDevicesLost] = useState(false)
  const [password, setPassword] = useState<PasswordMode | null>(null)
  const [totp, setTotp] = useState<TotpMode | null>(null)
  const [codes, setCodes] = useState<string[] | null>(null)

  async function loadDevices(): Promise<void> {
    const read = await listDevices()
    setDevicesLost(!read)
    // A failed reload keeps the list that was loaded before.
    if (read) setDevices(read)
  }
  async function loadAll(): Promise<void> {
    // Not awaited, so both requests run at the same time.
    void loadDevices()
    const read = await fetchSecurity()
    setLost(!read)
    if (read) setSecurity(read)
    // The user hasn't kept the recovery codes yet, because the response was lost or the app ended.
    if (read?.totp && useTotpConfirmation.getState().unanswered) setTotp('new')
  }
  // While a sheet is open, a missing state isn't loaded. If a password change fails without a
  // clear result, the state becomes null but this stays false. Closing the sheet turns it true,
  // and the effect below loads the state.
  const isDue = !security && !password && !totp
  // Lets the effect call the current `loadAll` without depending on it. Otherwise the effect would
  // run on every render, as the function is new each time.
  const loadNow = useEffectEvent(loadAll)
  useEffect(() => {
    // A failed load leaves `isDue` true, so the effect doesn't run again by itself. The retry
    // button does that.
    if (isDue) void loadNow()
  }, [isDue])

  function forgetIfOutdated({ isUnsure, why }: SecurityFailure): void {
    // With an unsure result, or a conflict with the server's state, the rows could show something
    // wrong. Other failures, such as a wrong password, keep the state.
    if (isUnsure || why === 'state') setSecurity(null)
  }

  if (lost)
    return (
      <Screen title={t('settings.row.security')}>
        <OfflineState onRetry={loadAll} />
      </Screen>
    )

  return (
    <Screen title={t('settings.row.security')}>
      <Password state={security} onOpen={setPassword} />
      <Totp state={security} onOpen={setTotp} />
      <Devices
        list={devices}
        onRetry={devicesLost ? loadDevices : undefined}
        onRemoved={(id) => {
          // The row disappears at once, and the reload then brings the server's list.
          setDevices((all) => all?.filter(({ deviceId }) => deviceId !== id) ?? null)
          void loadDevices()
        }}
      />

      <PasswordSheet
        mode={password}
        onClose={() => setPassword(null)}
        onFailed={forgetIfOutdated}
        onDone={(next, message) => {
          // The state comes from the response, so it isn't fetched again. Only the devices are.
          setSecurity(next)
          setPassword(null)
          showNotice(message)
          void loadDevices()
        }}
      />
      <TotpSheet
        mode={totp}
        onClose={() => {
          setTotp(null)
          // `totp` still holds the mode from this render, although it has just been set to null.
          if (totp === 'new') markCodesSeen()
        }}
        onFailed={forgetIfOutdated}
        onDone={(next, message, fresh) => {
          setSecurity(next)
          setTotp(null)
          // The codes sheet takes over, without a notice. The codes aren't marked as seen until
          // the user closes it, so they don't count as kept if the app ends before that.
          if (fresh?.length) return setCodes(fresh)
          markCodesSeen()
          showNotice(message)
        }}
      />
      <RecoveryCodesSheet
        codes={codes}
        onClose={() => {
          // This drops the screen's only copy of the codes.
          setCodes(null)
          markCodesSeen()
        }}
      />
    </Screen>
  )
}

function Password({ state, onOpen }: { state: SecurityState | null; onOpen: (mode: PasswordMode) => void }) {
  const t = useT()
  const hasAddress = useSessionStore(({ identity }) => identity !== null)
  // Also false while the state is loading, so the rows below check `state` too before they offer
  // to add a password.
  const has = !!state?.password
  const label = has ? 'security.password.set' : 'security.password.none'
  // Without a password, the legacy text comes first, with or without an address. Otherwise an
  // account without an address gets the '.alone' variant: with a password, 'security.password.set'
  // becomes 'security.password.set.alone'.
  const hint = state && t(!has && state.legacy ? 'security.password.legacy' : hasAddress ? label : `${label}.alone`)
  return (
    <ListGroup
      id="password"
      title={t('security.password')}
      hint={t(hasAddress ? 'security.password.note' : 'security.password.note.alone')}
    >
      <ListRow icon={<KeyRound size={ICON_SIZE} />} tone={has ? 'success' : 'brand'} title={t('security.password')} hint={hint} wrap />
      {/* Until the state has loaded, the user may already have a password. */}
      {state && !has && <ListRow icon={<Plus size={ICON_SIZE} />} title={t('security.password.add')} onClick={() => onOpen('set')} />}
      {has && (
        <>
          <ListRow icon={<KeyRound size={ICON_SIZE} />} title={t('security.password.change')} onClick={() => onOpen('change')} />
          <ListRow icon={<Trash2 size={ICON_SIZE} />} danger title={t('security.password.remove')} onClick={() => onOpen('remove')} />
        </>
      )}
    </ListGroup>
  )
}

function Totp({ state, onOpen }: { state: SecurityState | null; onOpen: (mode: TotpMode) => void }) {
  const t = useT()
  // The fallback only provides values to read during loading. What mustn't be shown too early
  // checks `state` itself. A lock hides the rows for turning verification on and off, but not the
  // one for recovery codes.
  const { totp: on, totp_locked: locked, recovery_left } = state ?? SECURITY_NONE
  return (
    <ListGroup id="totp" title={t('security.totp')} hint={t(locked ? 'security.totp.locked' : 'security.totp.recoveryHint')}>
      <ListRow
        icon={on ? <ShieldCheck size={ICON_SIZE} /> : <ShieldOff size={ICON_SIZE} />}
        tone={on ? 'success' : 'brand'}
        title={t('security.totp')}
        wrap
        // Until the state has loaded, "off" might be wrong.
        hint={state && t(on ? 'security.totp.on' : 'security.totp.off')}
      />
      {on && <RecoveryRow left={recovery_left} onOpen={() => onOpen('new')} />}
      {state &&
        !locked &&
        (on ? (
          <ListRow icon={<ShieldOff size={ICON_SIZE} />} danger title={t('security.totp.disable')} onClick={() => onOpen('off')} />
        ) : (
          <ListRow icon={<ScanLine size={ICON_SIZE} />} title={t('security.totp.enable')} onClick={() => onOpen('on')} />
        ))}
    </ListGroup>
  )
}

function RecoveryRow({ left, onOpen }: { left: number; onOpen: () => void }) {
  const t = useT()
  const num = useNum()
  // With 3 codes left, the row turns red and shows the low text; with 4 it looks normal. With 0 it
  // is red too, but has its own text, because 0 is falsy below.
  const few = left < FEW_CODES
  const hint = left
    ? t(few ? 'security.recovery.low' : 'security.recovery.left', { n: num(left), total: num(RECOVERY_CODES) })
    : t('security.recovery.none')
  return (
    <ListRow
      icon={<Ticket size={ICON_SIZE} />}
      tone={few ? 'danger' : 'brand'}
      title={t('security.recovery')}
      hint={hint}
      onClick={onOpen}
    />
  )
}

interface DevicesProps {
  list: DeviceSession[] | null
  /** Set if the list couldn't be loaded. */
  onRetry?: () => unknown
  onRemoved: (id: string) => void
}

/**
 * A loaded list comes first, even if a later reload failed. Without a list, a failure shows the
 * retry button, and loading shows the skeleton.
 */
function Devices({ list, onRetry, onRemoved }: DevicesProps) {
  const t = useT()
  const locale = useLocale()
  const when = useWhen()
  const [busy, setBusy] = useState(false)
  // `question` must be in the output below, since `mayLeave` waits for the user's answer.
  const [mayLeave, question] = useAskToLeave()
  // True if there is neither an address or number to sign in with nor a guest date. The hint under
  // the button then becomes a warning about the password.
  const needsPassword = useSessionStore(({ identity, guestAt }) => identity === null && guestAt === null)

  async function removeOne(id: string): Promise<void> {
    haptic('medium')
    const removed = await removeDevice(id)
    // The parent hears of it only after the server has removed the device. After a failure, the
    // row stays.
    if (removed.ok) onRemoved(id)
    else showNotice(t(FAILURE_TEXTS[removed.why]), 'warning')
  }
  async function signOutEverywhere(): Promise<void> {
    haptic('warning')
    // Set before the question, so the button shows as loading while the user decides. Declining
    // resets it.
    setBusy(true)
    if (!(await mayLeave())) return setBusy(false)
    const left = await logoutAll()
    // This device signs out only after the server has accepted the request for all devices. If
    // that fails, the user stays signed in here and can try again. On success, the button stays
    // busy while the sign-out runs.
    if (left.ok) return signOut('signOut')
    setBusy(false)
    showNotice(t(FAILURE_TEXTS[left.why]), 'warning')
  }

  return (
    <div data-row="devices" className="kv-focusable flex flex-col gap-3 rounded-card">
      {list ? (
        <ListGroup title={t('security.devices')}>
          {!list.length && <ListRow title={t('security.devices.empty')} />}
          {list.map(({ deviceId, model, platform, current, lastSeenAt, appVersion }) => (
            <ListRow
              key={deviceId}
              icon={<Smartphone size={ICON_SIZE} />}
              tone={current ? 'success' : 'brand'}
              title={model || platform}
              hint={[
                current && t('security.devices.current'),
                lastSeenAt && when(lastSeenAt),
                appVersion && localizeDigits(appVersion, locale),
              ]
                .filter(Boolean)
                .join(' · ')}
              trailing={
                !current && (
                  <Button
                    size="sm"
                    variant="danger"
                    aria-label={`${t('security.devices.revoke')}: ${model || platform}`}
                    onClick={() => removeOne(deviceId)}
                  >
                    {t('security.devices.revoke')}
                  </Button>
                )
              }
            />
          ))}
        </ListGroup>
      ) : onRetry ? (
        <OfflineState onRetry={onRetry} className="py-6" />
      ) : (
        <ListSkeleton rows={2} />
      )}
      <Button block loading={busy} icon={<LogOut size={18} className="mirror" />} onClick={signOutEverywhere}>
        {t('security.devices.all')}
      </Button>
      <p className="tiny px-1 text-ink-muted">{t(needsPassword ? 'account.signOut.warn.password' : 'security.devices.hint')}</p>
      {question}
    </div>
  )
}
