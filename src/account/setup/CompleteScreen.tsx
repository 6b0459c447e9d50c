import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { Screen } from '#/ui/kit/screens/Screen'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { ChecklistRow } from './ChecklistRow'
import { ProgressRing } from './ProgressRing'
import { useProfileChecklist } from './profileChecklist'
import { MIN_INTERESTS } from './setupSteps'

/** Shows how complete the profile is, with links to the missing parts. */
export function CompleteScreen() {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const items = useProfileChecklist()
  const done = items.filter((item) => item.done).length
  const current = items.find((item) => !item.done && !item.pending)
  const pending = items.some((item) => item.pending)
  const sub = current ? t('complete.sub', { n: num(items.length - done) }) : t(pending ? 'complete.sub.pending' : 'complete.sub.done')

  return (
    <Screen
      footer={
        current ? (
          <Button variant="primary" size="lg" block onClick={() => navigate(current.to)}>
            {t(current.cta)}
          </Button>
        ) : (
          <Button
            size="lg"
            block
            onClick={() => {
              haptic('light')
              leaveTo(navigate, '/me')
            }}
          >
            {t('complete.back')}
          </Button>
        )
      }
    >
      <header className="flex flex-col items-center text-center">
        <ProgressRing pct={(done / items.length) * 100} tint="var(--kv-love)" size={104} stroke={5}>
          <VerifiedBadge size={48} label={t('around.photoVerified')} />
        </ProgressRing>
        <h1 className="h1 mt-4">{t('complete.title')}</h1>
        <p className="body mt-1.5 max-w-80 text-balance text-ink-muted">{sub}</p>
      </header>
      <Card className="divide-y divide-line overflow-hidden">
        {items.map((item, k) => (
          <ChecklistRow
            key={item.id}
            index={k + 1}
            item={item}
            current={item === current}
            title={t(item.title)}
            sub={t(item.sub, { n: num(MIN_INTERESTS) })}
            onOpen={() => navigate(item.to)}
          />
        ))}
      </Card>
    </Screen>
  )
}
