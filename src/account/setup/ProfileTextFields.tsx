import { useState } from 'react'
import { useProfileStore } from '#/account/profileStore'
import { useProfileSyncStatus } from '#/account/profileSync'
import { useT } from '#/ui/i18n/hooks'
import { BlockedWordsNote } from '#/ui/kit/BlockedWordsNote'
import { Input } from '#/ui/kit/Input'
import { TextArea } from '#/ui/kit/TextArea'
import { isBlockedText } from '#/ui/rules/checkWords'
import { useWordsCheck } from '#/ui/rules/useWordsCheck'
import { FieldError } from './FieldError'

const NAME_MAX = 40
const BIO_MAX = 160

/** What is typed stays on the screen; what has no place on Kivora goes no further than that. */
function useCheckedText(field: 'name' | 'bio') {
  const store = useProfileStore.getState()
  const [text, setText] = useState(store[field])
  const refused = useProfileSyncStatus((sync) => sync.rejected[field] !== undefined)
  function write(next: string) {
    setText(next)
    if (!isBlockedText(next, field)) (field === 'name' ? store.setName : store.setBio)(next)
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
