import { useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { SearchInput } from '#/ui/kit/fields/SearchInput'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { NothingFound } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { Screen } from '#/ui/kit/screens/Screen'
import { FaqItem } from './FaqItem'
import { FAQ, FAQ_GROUPS, type FaqId } from './faqEntries'
import { filterFaq } from './filterFaq'

export function FaqScreen() {
  const t = useT()
  const [query, setQuery] = useState('')
  const [opened, setOpened] = useState<FaqId | null>(null)
  const found = filterFaq(FAQ, query, t)
  return (
    <Screen title={t('faq.title')} bar={<SearchInput label={t('faq.search')} value={query} onChange={setQuery} />}>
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
      <div role="status" className="empty:hidden">
        {!found.length && <EmptyState small drawing={<NothingFound />} title={t('faq.none')} text={t('common.otherWord')} />}
      </div>
      <p className="small px-6 text-balance text-center text-ink-muted">{t('faq.foot')}</p>
    </Screen>
  )
}
