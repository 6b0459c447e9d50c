import { useCount, useNum, useT } from '#/core/i18n/hooks'
import { useWhen } from '#/core/text/useWhen'
import { BlurredFace } from '#/discovery/BlurredFaces'
import type { Pass } from '#/people/passesStore'
import { CrownArt } from '#/rewards/CrownArt'
import { showGoldLimit } from '#/rewards/wallet/showGoldLimit'
import { useWalletStore } from '#/rewards/walletStore'
import { Photo } from '#/ui/identity/Photo'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { FirstHello } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { Screen } from '#/ui/kit/screens/Screen'
import { useScrollRestoration } from '#/ui/kit/scrolling/useScrollRestoration'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { usePassedPeople } from './usePassedPeople'

const KEPT = 200
/** Without gold, this many people are shown, without photo and name. */
const HIDDEN_ROWS = 6

/** The people whom the user has passed on. Gold members see who they are. */
export function PassedPeopleScreen() {
  const t = useT()
  const num = useNum()
  const count = useCount()
  const people = usePassedPeople()
  const gold = useWalletStore((wallet) => wallet.gold)
  return (
    <Screen ref={useScrollRestoration()} title={t('passed.title')}>
      {people.length ? (
        <>
          <p className="px-1 text-ink-muted">{t(gold ? 'passed.lead' : 'passed.lead.locked', { n: count(people.length) })}</p>
          <ListGroup>
            {gold
              ? people.map((pass) => <PassedRow key={pass.id} pass={pass} />)
              : people.slice(0, HIDDEN_ROWS).map((pass) => <HiddenRow key={pass.id} pass={pass} />)}
          </ListGroup>
          {!gold && <Locked />}
        </>
      ) : (
        <EmptyState drawing={<FirstHello />} title={t('passed.none')} text={t('passed.none.sub')} />
      )}
      <p className="tiny px-1 text-center text-ink-muted">{t('passed.foot', { n: num(KEPT) })}</p>
    </Screen>
  )
}

function PassedRow({ pass: { id, name, age, photo, fallback, at } }: { pass: Pass }) {
  const num = useNum()
  const when = useWhen()
  const navigate = useNavigate()
  return (
    <ListRow
      lead={
        <span className="size-11 shrink-0">
          <Photo src={photo || fallback} fallback={fallback} tiny eager className="rounded-[13px]" />
        </span>
      }
      title={
        <>
          {name}
          {age > 0 && <span className="font-normal text-ink-muted tabular-nums"> · {num(age)}</span>}
        </>
      }
      hint={when(at)}
      onClick={() => navigate(`/u/${id}`)}
    />
  )
}

const HiddenRow = ({ pass: { id, photo, fallback } }: { pass: Pass }) => (
  <div aria-hidden="true" className="flex min-h-15.5 items-center gap-3 px-3 py-2">
    <BlurredFace face={{ src: photo, avatar: fallback, name: '' }} blur={4.5} className="size-11 shrink-0 rounded-[13px]" />
    <span className="flex flex-1 flex-col gap-2">
      <span className="h-3 rounded-full bg-surface-3" style={{ width: `${38 + 11 * (id % 4)}%` }} />
      <span className="h-2.5 rounded-full bg-surface-3" style={{ width: `${24 + 9 * (id % 3)}%` }} />
    </span>
  </div>
)

function Locked() {
  const t = useT()
  return (
    <Card premium className="flex flex-col items-center gap-1 p-5 text-center">
      <CrownArt size={64} />
      <h2 className="h2">{t('passed.locked.title')}</h2>
      <p className="text-balance text-ink-muted">{t('passed.locked.body')}</p>
      <Button variant="gold" size="lg" block className="mt-3" onClick={() => showGoldLimit('passed')}>
        {t('passed.locked.cta')}
      </Button>
    </Card>
  )
}
