import { usePick, useT } from '#/core/i18n/hooks'
import { useBlocksStore } from '#/people/blocksStore'
import { NAMELESS } from '#/people/named'
import { useUser } from '#/people/useUser'
import { unmuteUser } from '#/safety/blocks/blockUser'
import { Avatar } from '#/ui/identity/Avatar'
import { Button } from '#/ui/kit/buttons/Button'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'

/** People whose cards and posts are hidden, which nothing else shows. */
export function MutedPeople() {
  const t = useT()
  const muted = useBlocksStore((blocks) => blocks.muted)
  if (!muted.length) return null
  return (
    <div data-fresh={muted.join()}>
      <ListGroup id="muted" title={t('privacy.muted')}>
        {muted.map((id) => (
          <MutedRow key={id} id={id} />
        ))}
      </ListGroup>
    </div>
  )
}

function MutedRow({ id }: { id: number }) {
  const t = useT()
  const pick = usePick()
  const { person } = useUser(id)
  return (
    <ListRow
      lead={<Avatar src={person?.photos[0]} fallback={person?.fallback} size={38} />}
      title={person?.name ?? pick(NAMELESS)}
      trailing={
        <Button size="sm" onClick={() => unmuteUser(id)}>
          {t('mute.undo')}
        </Button>
      }
    />
  )
}
