import { useT } from '#/ui/i18n/hooks'
import { ListGroup } from '#/ui/kit/ListGroup'
import { ListRow } from '#/ui/kit/ListRow'
import type { SettingsEntry } from './settingsIndex'

/** What a search has found, each with the page that it is on. */
export function SettingsSearchResults({ results, onPick }: { results: SettingsEntry[]; onPick: (entry: SettingsEntry) => void }) {
  const t = useT()
  if (!results.length) return <p className="py-10 text-center text-balance text-ink-muted">{t('settings.search.none')}</p>
  return (
    <ListGroup>
      {results.map((entry) => (
        <ListRow key={entry.id} title={t(entry.title)} hint={t(entry.page)} onClick={() => onPick(entry)} />
      ))}
    </ListGroup>
  )
}
