import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { useSessionStore } from '#/core/session/sessionStore'
import { maskIdentity, type SignInIdentity } from '#/core/signIn/identity'
import { MINUTE } from '#/lib/time'
import { grantRewards } from '../grantRewards'
import { useInviteStore } from '../invites/inviteStore'
import type { Reward } from '../reward'
import { pulseWalletChip } from '../walletFlight'
import { useWalletStore } from '../walletStore'
import { dailyChestRewards, issuedMissionCode, missionById } from './missions'
import type { MailOutcome, MissionEvent, SubmitOutcome } from './missionsApi'
import { cooldownLeft, useMissionsStore } from './missionsStore'

// The missions without an account: this phone accepts answers and pays. `missionsApi.ts` chooses between these calls and the server's.

const missions = useMissionsStore.getState

/** The account's e-mail address, for signing in or recovery. */
export const emailIdentityOf = ({ identity, recovery }: Record<'identity' | 'recovery', SignInIdentity | null>) =>
  [identity, recovery].find((contact) => contact?.channel === 'email') ?? null

/** Only videos count here. */
export async function recordLocally(event: MissionEvent): Promise<string[]> {
  const { cooldownMs, reward = [] } = missionById(event) ?? {}
  if (!cooldownMs || cooldownLeft({ id: event }, missions()) > 0) return []
  missions().cool(event)
  grantRewards(reward)
  return [event]
}

/** Accepts an answer, or pretends to review it. An empty value requests a code. */
export async function answerLocally(id: string, value: string): Promise<SubmitOutcome> {
  if (value) missions().submit(id, value)
  else {
    const code = issuedMissionCode(id, useInviteStore.getState().code)
    useMissionsStore.setState(({ sent }) => ({ sent: { ...sent, [id]: { status: 'pending', at: serverNow(), code } } }))
  }
  const { status = null, code = null } = missions().sent[id] ?? {}
  if (status === 'done') grantRewards(missionById(id)?.reward ?? [])
  return { ok: true, status, code }
}

/** Nothing is sent. */
export async function mailLocally(id: string): Promise<MailOutcome> {
  const email = emailIdentityOf(useSessionStore.getState())
  const at = serverNow()
  missions().mail(id, { to: email ? maskIdentity(email) : '', at, resendAt: at + 2 * MINUTE })
  return { ok: true }
}

export async function openChestLocally(): Promise<{ ok: true; rewards: readonly Reward[] }> {
  const rewards = dailyChestRewards(useWalletStore.getState().gold)
  missions().openChest()
  grantRewards(rewards)
  return { ok: true, rewards }
}

/** Pays the missions whose review has ended. */
export function grantApproved(): void {
  const accepted = missions().settle()
  if (!accepted.length) return
  for (const id of accepted) grantRewards(missionById(id)?.reward ?? [])
  pulseWalletChip('coin')
  pulseWalletChip('gem')
  haptic('reward')
}
