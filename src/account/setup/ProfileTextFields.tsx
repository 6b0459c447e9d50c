import { useState } from 'react'
import { useProfileSyncStatus } from '#/account/profileSync'
import { useProfileStore } from '#/people/profileStore'
import { useT } from '#/ui/i18n/hooks'
import { BlockedWordsNote } from '#/ui/kit/BlockedWordsNote'
import { Input } from '#/ui/kit/Input'
import { TextArea } from '#/ui/kit/TextArea'
import { isBlockedText } from '#/ui/rules/checkWords'
import { useWordsCheck } from '#/ui/rules/useWordsCheck'
import { FieldError } from './FieldError'

const NAME_MAX = 40
const BIO_MAX = 160

/** Text with blocked words stays in the field and isn't saved. Otherwise the field follows the profile, even when that loads later. */
function useCheckedText(field: 'name' | 'bio') {
  const kept = useProfileStore((profile) => profile[field])
  const [blocked, setBlocked] = useState<string | null>(null)
  const text = blocked ?? kept
  const refused = useProfileSyncStatus((sync) => sync.rejected[field] !== undefined)
  function write(next: string) {
    const isBlocked = isBlockedText(next, field)
    setBlocked(isBlocked ? next : null)
    const { setName, setBio } = useProfileStore.getState()
    if (!isBlocked) (field === 'name' ? setName : setBio)(next)
  }
  return { text, write, refused, check: useWordsCheck(text, field) }
}

export function NameEditField() {
  const t = useT()
  const { text, write, refused, check } = useCheckedText('name')
  return (
    <div className="flex flex-col gap-1.5">
      <Input
        label={t('setup.name.label')}
        value={text}
        maxLength={NAME_MAX}
        placeholder={t('setup.name.placeholder')}
        invalid={check.blocked || refused}
        onChange={(event) => write(event.target.value)}
      />
      <BlockedWordsNote check={check} message="words.blocked.name" />
      {refused && <FieldError>{t('profile.rejected.name')}</FieldError>}
    </div>
  )
}

export function BioEditField() {
  const t = useT()
  const { text, write, refused, check } = useCheckedText('bio')
  return (
    <div className="flex flex-col gap-1.5">
      <TextArea
        label={t('profile.bio')}
        value={text}
        rows={3}
        maxLength={BIO_MAX}
        placeholder={t('profile.bio.placeholder')}
        invalid={check.blocked || refused}
        onChange={(event) => write(event.target.value)}
      />
      <BlockedWordsNote check={check} />
      {refused && <FieldError>{t('profile.rejected.bio')}</FieldError>}
    </div>
  )
}
