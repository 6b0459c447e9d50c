import { create } from 'zustand'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { onUserLeft, persisted } from '#/core/storage/persistedStore'
import { fieldsOf } from '#/lib/readFields'
import { array, fields, oneOf } from '#/lib/schema'
import { applyWalletDelta } from '#/rewards/walletStore'

export const QUICK_START_STEPS = ['name', 'basics', 'photo', 'interests', 'place'] as const
export type QuickStartStep = (typeof QUICK_START_STEPS)[number]

interface QuickStart {
  step: QuickStartStep
  /** Steps that the server has paid for. */
  paid: QuickStartStep[]
  /** Coins for each step. */
  reward: number
  /** Closed by the user, or completed. */
  dismissed: boolean
}

interface QuickStartState extends QuickStart {
  setStep: (step: QuickStartStep) => void
  dismiss: () => void
  reopen: () => void
}

/** Progress of the first steps. Only the server pays coins for them. */
export const useQuickStartStore = create<QuickStartState>()(
  persisted(
    (set): QuickStartState => ({
      step: 'name',
      paid: [],
      reward: 10,
      dismissed: false,
      setStep: (step) => set({ step }),
      dismiss: () => set({ dismissed: true }),
      reopen: () => set({ dismissed: false }),
    }),
    { name: 'kv.quickstart', scope: 'user', read: fields({ step: oneOf(QUICK_START_STEPS), paid: array(oneOf(QUICK_START_STEPS)) }) },
  ),
)

// A guest who closed it sees it once more in their new account, which pays for each step again.
onUserLeft(() => {
  useQuickStartStore.getState().reopen()
  useQuickStartStore.setState({ paid: [] })
})

/** The balances and first steps that any response about the user's own account contains. */
export interface ServerBalances {
  coins?: number | null
  diamonds?: number | null
  quick_start?: { paid?: string[]; reward?: number } | null
}

export function applyQuickStart(steps: ServerBalances['quick_start']): void {
  if (!steps) return
  const { reward, paid } = useQuickStartStore.getState()
  useQuickStartStore.setState({
    // A paid step stays paid, although an older response lacks it.
    paid: QUICK_START_STEPS.filter((step) => paid.includes(step) || steps.paid?.includes(step)),
    reward: Number.isFinite(steps.reward) ? steps.reward : reward,
  })
}

/** Takes over the balances and first steps of a response. */
export function applyUserBalances(response: unknown): void {
  const user: ServerBalances = fieldsOf(fieldsOf(response).user)
  applyWalletDelta(user, requestTimeOf(response))
  applyQuickStart(user.quick_start)
}
