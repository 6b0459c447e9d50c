import { useRef, useState } from 'react'
import { isReservedName, isUnfit } from '#/account/blockedTexts'
import { profileValues } from '#/account/profileValues'
import { useNum, useT } from '#/core/i18n/hooks'
import { useWordsCheck } from '#/core/rules/useWordsCheck'
import { BlockedWordsNote } from '#/ui/kit/fields/BlockedWordsNote'
import { Input } from '#/ui/kit/fields/Input'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { isTooShort, MIN_NAME_LENGTH } from '../profileFields'
import { useProfileStore } from '../profileStore'
import { FieldError } from './FieldError'
import { useRestriction } from './useRestriction'

const NAME_MAX = 40
const BIO_MAX = 160

/**
 * A text that can't be sent stays in the field, and the profile gets back the one from before the change. Otherwise the field follows the
 * profile, even when that loads later.
 */
function useCheckedText(field: 'name' | 'bio') {
  const kept = useProfileStore((profile) => profile[field])
  const [unfit, setUnfit] = useState<string | null>(null)
  /** The text from before the first change since the field got the focus. The profile may load in between. */
  const before = useRef<string | null>(null)
  const text = unfit ?? kept
  const refused = profileValues.useRefused().includes(field)
  function changeText(next: string) {
    before.current ??= kept
    const isHeld = isUnfit(next, field)
    setUnfit(isHeld ? next : null)
    const { setName, setBio } = useProfileStore.getState()
    const save = field === 'name' ? setName : setBio
    save(isHeld ? before.current : next)
  }
  function startEditing() {
    before.current = null
  }
  return { text, changeText, startEditing, refused, check: useWordsCheck(text, field), restriction: useRestriction(field) }
}

export function NameEditField() {
  const t = useT()
  const num = useNum()
  const { text, changeText, startEditing, check, restriction, ...field } = useCheckedText('name')
  const refused = field.refused || isReservedName(text)
  return (
    <div className="flex flex-col gap-1.5">
      <Input
        label={t('setup.name.label')}
        value={text}
        maxLength={NAME_MAX}
        placeholder={t('setup.name.placeholder')}
        readOnly={!!restriction}
        hint={restriction ?? (isTooShort(text) ? t('common.atLeast', { n: num(MIN_NAME_LENGTH) }) : undefined)}
        invalid={check.blocked || refused}
        onFocus={startEditing}
        onChange={(event) => changeText(event.target.value)}
      />
      <BlockedWordsNote check={check} message="words.blocked.name" />
      {refused && <FieldError>{t('profile.rejected.name')}</FieldError>}
    </div>
  )
}

export function BioEditField() {
  const t = useT()
  const { text, changeText, startEditing, refused, check, restriction } = useCheckedText('bio')
  return (
    <div className="flex flex-col gap-1.5">
      <TextArea
        label={t('profile.bio')}
        value={text}
        rows={3}
        maxLength={BIO_MAX}
        placeholder={t('profile.bio.placeholder')}
        readOnly={!!restriction}
        hint={restriction}
        invalid={check.blocked || refused}
        onFocus={startEditing}
        onChange={(event) => changeText(event.target.value)}
      />
      <BlockedWordsNote check={check} />
      {refused && <FieldError>{t('profile.rejected.bio')}</FieldError>}
    </div>
  )
}
