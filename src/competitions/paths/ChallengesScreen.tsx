import { useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { getPerfMode } from '#/core/device/perfMode'
import { usePick, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { WalletBalances } from '#/rewards/WalletBalances'
import { flyRewards } from '#/rewards/walletFlight'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Screen } from '#/ui/kit/screens/Screen'
import { useCoverShell } from '#/ui/navigation/navigation'
import { loadChallenges } from '../competitionApi'
import { ChallengePathCard } from './ChallengePathCard'
import { ChallengeStepRow, ClaimedStepRow } from './ChallengeStepRow'
import { CHALLENGE_PATHS, type ChallengeStep, openSteps, pathById, pathProgress } from './challengePaths'
import { useChallengesStore } from './challengesStore'
import { claimStep } from './claimStep'

/** Ten goals for each game, with their rewards. */
export function ChallengesScreen({ path: initialPath }: { path?: string }) {
  const t = useT()
  const pick = usePick()
  const [path, setPath] = useState(() => pathById(initialPath) ?? CHALLENGE_PATHS[0]!)
  const [claiming, setClaiming] = useState<readonly string[]>([])
  const claimed = useChallengesStore((store) => store.claimed)
  const counts = useBadgeStore((store) => store.counts)
  const list = useRef<HTMLDivElement>(null)
  const { rows, nextNode, claimed: done, total } = pathProgress(path, claimed, counts)

  useCoverShell()
  useLoad(loadChallenges, [], { refreshes: true })

  async function claimReward(step: ChallengeStep): Promise<void> {
    if (claiming.includes(step.id)) return
    setClaiming((others) => [...others, step.id])
    const row = list.current?.querySelector(`[data-kv-row="${step.id}"]`) ?? null
    const given = await claimStep(path, step, () => flyRewards(row, step.reward, getPerfMode() === 'lite'))
    setClaiming((all) => all.filter((id) => id !== step.id))
    if (given) return
    haptic('error')
    pushAlert({ id: 'challenge', tone: 'warning', title: t(given === null ? 'challenges.unsure' : 'challenges.failed') })
  }
  return (
    <Screen
      title={t('challenges.title')}
      action={<WalletBalances />}
      bar={
        <Segmented
          value={path.id}
          onChange={(id) => setPath(pathById(id)!)}
          label={t('challenges.title')}
          options={CHALLENGE_PATHS.map(({ id, name }) => ({ value: id, label: pick(name) }))}
        />
      }
    >
      <ChallengePathCard done={done} total={total} next={nextNode} />
      <div ref={list} className="mt-2 grid grid-cols-2 gap-x-2.5 gap-y-6 empty:hidden">
        {openSteps(rows).map(({ step, state, at }) => (
          <ChallengeStepRow
            key={step.id}
            step={step}
            ready={state === 'ready'}
            at={at}
            busy={claiming.includes(step.id)}
            onClaim={claimReward}
          />
        ))}
      </div>
      {done > 0 && (
        <ListGroup title={t('challenges.done')}>
          {rows.map(({ step, state }) => state === 'claimed' && <ClaimedStepRow key={step.id} step={step} />)}
        </ListGroup>
      )}
      <AdSlot slot="challenges.footer" />
    </Screen>
  )
}
