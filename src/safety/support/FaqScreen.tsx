import { Search } from 'lucide-react'
import { useState } from 'react'
import { useT } from '#/ui/i18n/hooks'
import { Input } from '#/ui/kit/Input'
import { ListGroup } from '#/ui/kit/ListGroup'
import { Screen } from '#/ui/kit/Screen'
import { FaqItem } from './FaqItem'
import { FAQ, FAQ_GROUPS, type FaqId } from './faqEntries'
import { filterFaq } from './filterFaq'

/** All questions with their answers. */
export function FaqScreen() {
  const t = useT()
  const [query, setQuery] = useState('')
  const [opened, setOpened] = useState<FaqId | null>(null)
  const found = filterFaq(FAQ, query, t)
  return (
    <Screen
      title={t('faq.title')}
      bar={
        <Input
          role="searchbox"
          inputMode="search"
          enterKeyHint="search"
          icon={<Search size={18} aria-hidden="true" />}
          aria-label={t('faq.search')}
          placeholder={t('faq.search')}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
          onClear={() => setQuery('')}
        />
      }
    >
      {FAQ_GROUPS.map(({ id, label }) => {
        const entries = found.filter(({ group }) => group === id)
        if (!entries.length) return null
        return (
          <ListGroup key={id} title={t(label)}>
            {entries.map((entry) => (
              <FaqItem
                key={entry.id}
                entry={entry}
                open={opened === entry.id}
                onToggle={() => setOpened(opened === entry.id ? null : entry.id)}
              />
            ))}
          </ListGroup>
        )
      })}
      <p role="status" className="text-balance text-center text-ink-muted empty:hidden">
        {!found.length && t('faq.none')}
      </p>
      <p className="small px-6 text-balance text-center text-ink-muted">{t('faq.foot')}</p>
    </Screen>
  )
}
