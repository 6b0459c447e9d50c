import { ChevronRight, Crown, UserRoundX } from 'lucide-react'
import { useCount, useT } from '#/core/i18n/hooks'
import { BlurredFaces } from '#/discovery/BlurredFaces'
import { useWalletStore } from '#/rewards/walletStore'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { usePassedPeople } from './usePassedPeople'

/** Opens the list of people whom the user has passed on. Hidden while that is empty. */
export function PassedPeopleRow() {
  const t = useT()
  const count = useCount()
  const navigate = useNavigate()
  const people = usePassedPeople()
  const gold = useWalletStore((wallet) => wallet.gold)
  if (!people.length) return null
  const faces = people.slice(0, 3).map(({ photo, fallback, name }) => ({ src: photo, avatar: fallback, name }))
  return (
    <ListGroup>
      <ListRow
        icon={gold ? <UserRoundX size={19} /> : <Crown size={19} />}
        tone={gold ? 'brand' : 'gold'}
        title={t('passed.title')}
        hint={t(gold ? 'passed.row.hint' : 'passed.row.hint.locked', { n: count(people.length) })}
        onClick={() => navigate('/settings/activity/passed')}
        trailing={
          <span className="flex items-center gap-2">
            <BlurredFaces faces={faces} size="xs" revealed={gold} celebrate={false} />
            <ChevronRight aria-hidden="true" size={18} className="mirror text-ink-faint" />
          </span>
        }
      />
    </ListGroup>
  )
}
