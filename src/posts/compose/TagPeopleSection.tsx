import { UserPlus } from 'lucide-react'
import { useState } from 'react'
import { useList, useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { PeoplePicker } from '#/people/PeoplePicker'
import { usePeopleListsStore } from '#/people/peopleListsStore'
import type { Person } from '#/people/person'
import { AvatarGroup } from '#/ui/identity/AvatarGroup'
import { Button } from '#/ui/kit/buttons/Button'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Sheet } from '#/ui/kit/sheets/Sheet'

const MAX_TAGS = 8

interface TagPeopleSectionProps {
  tags: readonly Person[]
  onTags: (tags: Person[]) => void
}

/** The people tagged in a post: a row, and a sheet in which they are chosen. */
export function TagPeopleSection({ tags, onTags }: TagPeopleSectionProps) {
  const t = useT()
  const list = useList()
  const [open, setOpen] = useState(false)
  return (
    <>
      <ListRow
        icon={<UserPlus size={19} />}
        tone="love"
        title={t('compose.tag')}
        hint={tags.length ? list(tags.map(({ name }) => name)) : t('compose.tag.sub')}
        value={tags.length > 0 && <AvatarGroup items={tags.map(({ photos, fallback }) => ({ src: photos[0], fallback }))} size={26} />}
        onClick={() => setOpen(true)}
      />
      <Sheet
        open={open}
        onClose={() => setOpen(false)}
        title={t('compose.tag')}
        size={0.72}
        footer={
          <Button variant="primary" size="lg" block onClick={() => setOpen(false)}>
            {t('editor.done')}
          </Button>
        }
      >
        <Candidates tags={tags} onTags={onTags} />
      </Sheet>
    </>
  )
}

function Candidates({ tags, onTags }: TagPeopleSectionProps) {
  const t = useT()
  const num = useNum()
  const [isFull, setFull] = useState(false)
  // They come first and keep their places, so that all of them can be removed.
  const [before] = useState(tags)
  const friends = usePeopleListsStore(({ lists }) => lists.friends.people)
  useLoad(() => usePeopleListsStore.getState().load('friends'), [])
  const chosen = tags.map(({ id }) => id)
  return (
    <>
      {isFull && (
        <p role="alert" className="small pb-2 text-center text-danger">
          {t('compose.tag.full', { n: num(MAX_TAGS) })}
        </p>
      )}
      <PeoplePicker
        rows
        people={[...before, ...friends]}
        others="anybody"
        nobody={t('compose.tag.none')}
        chosen={chosen}
        onPick={(person) => {
          const isChosen = chosen.includes(person.id)
          setFull(!isChosen && tags.length >= MAX_TAGS)
          if (isChosen) onTags(tags.filter(({ id }) => id !== person.id))
          else if (tags.length < MAX_TAGS) onTags([...tags, person])
        }}
      />
    </>
  )
}
