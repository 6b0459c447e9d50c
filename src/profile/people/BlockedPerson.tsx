import { useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { unblockUser } from '#/safety/blocks/blockUser'
import { ReportPersonButton } from '#/safety/reports/ReportPersonButton'
import { SafeShield } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'

/** Replaces the profile of a person whom the user has blocked. */
export function BlockedPerson({ person }: { person: Person }) {
  const t = useT()
  return (
    <>
      <EmptyState
        drawing={<SafeShield />}
        title={t('report.blocked')}
        text={t('report.blocked.body', { name: person.name })}
        action={{ label: t('msg.menu.unblock'), onPress: () => unblockUser(person.id) }}
        className="pb-2"
      />
      <div className="flex justify-center">
        <ReportPersonButton person={person} size="lg" />
      </div>
    </>
  )
}
