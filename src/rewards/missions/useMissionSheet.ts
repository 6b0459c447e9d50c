import { useRef, useState } from 'react'
import { distributionChannel, openStoreListing } from '#/core/device/distribution'
import { haptic } from '#/core/device/haptics'
import { openExternally } from '#/core/device/openExternal'
import { getPerfMode } from '#/core/device/perfMode'
import { useNum, useT } from '#/core/i18n/hooks'
import { getLocale } from '#/core/i18n/locale'
import type { TextKey } from '#/core/i18n/translate'
import { useLoad } from '#/core/net/reading/useLoad'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { useSessionStore } from '#/core/session/sessionStore'
import { onForeground } from '#/lib/foreground'
import { flyRewards } from '../walletFlight'
import { emailIdentityOf } from './localMissions'
import { fillMissionCode } from './missionLinks'
import { COOLDOWN_MISSIONS, type Mission, ONCE_MISSIONS, visibleMissions } from './missions'
import { mailMission, type SubmitOutcome, submitMemberMission, submitMission } from './missionsApi'
import { useMissionsStore } from './missionsStore'

/** Errors that the open sheet shows. For a finished mission it closes, and the missions show the current state. */
const FAULTS: Partial<Record<string, TextKey>> = {
  ...FAILURE_TEXTS,
  'not-member': 'missions.member.not',
  'telegram-taken': 'missions.member.taken',
  'needs-telegram': 'missions.member.cancelled',
  'check-failed': 'missions.member.busy',
  locked: 'missions.code.locked',
}

/** The built-in missions, used until the server has responded. */
export function useOwnMissions() {
  const hasEmail = useSessionStore(emailIdentityOf) !== null
  const channel = distributionChannel()
  return { once: visibleMissions(ONCE_MISSIONS, channel, hasEmail), cooldown: visibleMissions(COOLDOWN_MISSIONS, channel) }
}

/** The state and actions of a mission's sheet. */
export function useMissionSheet() {
  const t = useT()
  const num = useNum()
  /** Stays unchanged while the sheet closes. */
  const [mission, setMission] = useState<Mission | null>(null)
  const [open, setOpen] = useState(false)
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const [mailBusy, setMailBusy] = useState(false)
  const [mailError, setMailError] = useState<string | null>(null)
  const box = useRef<HTMLDivElement>(null)
  /** The open mission. A response may arrive when the sheet shows another one. */
  const shown = useRef<string | null>(null)
  const running = useRef<AbortController>(null)

  function showMission(next: Mission): void {
    shown.current = next.id
    setMission(next)
    setError(null)
    setMailError(null)
    setOpen(true)
  }
  function closeSheet(): void {
    shown.current = null
    running.current?.abort()
    running.current = null
    setBusy(false)
    setOpen(false)
  }
  const flyReward = ({ reward }: Mission) => flyRewards(box.current, reward, getPerfMode() === 'lite')

  const issued = open && mission?.verification === 'issued' ? mission.id : null
  async function askForCode(): Promise<boolean> {
    if (useMissionsStore.getState().sent[issued!]?.code) return true
    const outcome = await submitMission(issued!, '')
    const fault = !outcome.ok && FAULTS[outcome.why]
    if (shown.current === issued) setError(fault ? t(fault) : null)
    return outcome.ok
  }
  useLoad(issued && askForCode, [issued])

  async function runSubmission(submitted: Mission, ask: (signal: AbortSignal) => Promise<SubmitOutcome>): Promise<void> {
    running.current?.abort()
    const controller = new AbortController()
    running.current = controller
    setError(null)
    setBusy(true)
    const outcome = await ask(controller.signal)
    // The sheet has closed, or the user has tried again.
    if (running.current !== controller) return
    setBusy(false)
    if (outcome.ok) {
      if (outcome.status === 'done') flyReward(submitted)
      if (submitted.verification !== 'issued' || outcome.status === 'done') closeSheet()
      return
    }
    const fault = FAULTS[outcome.why]
    if (outcome.why !== 'wrong' && !fault) {
      closeSheet()
      return
    }
    haptic('warning')
    setError(outcome.why === 'wrong' ? t('missions.code.wrong', { n: num(outcome.left) }) : t(fault!))
  }

  const submitValue = (submitted: Mission, value: string) => runSubmission(submitted, () => submitMission(submitted.id, value))

  async function checkMembership(submitted: Mission): Promise<void> {
    // Somebody who returns from Telegram without an answer can try again at once.
    const stop = onForeground(() => setBusy(false))
    await runSubmission(submitted, (signal) => submitMemberMission(submitted.id, getLocale(), signal))
    stop()
  }

  async function sendMail({ id }: Mission): Promise<void> {
    setMailError(null)
    setMailBusy(true)
    const outcome = await mailMission(id)
    setMailBusy(false)
    if (outcome.ok) haptic('success')
    // After `wait`, the sheet shows a countdown instead.
    else if (outcome.why !== 'wait') setMailError(t(outcome.why === 'capped' ? 'missions.inbox.capped' : FAILURE_TEXTS[outcome.why]))
  }

  async function openMissionLink({ id, action, open: where }: Mission): Promise<void> {
    if (!action || (where === 'store' && (await openStoreListing()) === 'opened')) return
    await openExternally(fillMissionCode(action.url, useMissionsStore.getState().sent[id]?.code))
  }

  return {
    showMission,
    busy,
    props: {
      mission,
      open,
      box,
      busy,
      error,
      mailBusy,
      mailError,
      onClose: closeSheet,
      onOpenLink: openMissionLink,
      onSubmit: submitValue,
      onCheck: checkMembership,
      onMail: sendMail,
    },
  }
}
