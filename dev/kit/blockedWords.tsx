import { useState } from 'react'
import { usePick } from '#/core/i18n/hooks'
import { useWordsCheck } from '#/core/rules/useWordsCheck'
import { BlockedWordsNote } from '#/ui/kit/fields/BlockedWordsNote'
import { Input } from '#/ui/kit/fields/Input'
import { Example } from './Example'

export default function BlockedWords() {
  const pick = usePick()
  const [name, setName] = useState(pick({ fa: 'سارا ۰۹۱۲۳۴۵۶۷۸۹ تهران', en: 'Sara 09123456789 Tehran' }))
  const check = useWordsCheck(name, 'name')
  return (
    <Example title="BlockedWordsNote" note="a name with a phone number">
      <Input
        label={pick({ fa: 'نام', en: 'Name' })}
        value={name}
        aria-invalid={check.blocked}
        onChange={(event) => setName(event.target.value)}
      />
      <BlockedWordsNote check={check} message="words.blocked.name" />
      <BlockedWordsNote check={check} />
    </Example>
  )
}
