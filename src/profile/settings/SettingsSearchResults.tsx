/*
 * Lists the settings that match a search, or a drawing with advice to try another word if there
 * are none. It neither searches nor navigates: the parent passes the results and handles the
 * picked entry. Entry ids are the React keys, so they must be unique.
 */
import type { SettingsEntry } from '#/account/settingRow'
import { useT } from '#/core/i18n/hooks'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { NothingFound } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'

/** The settings found by a search, each with the name of its screen. */
export function SettingsSearchResults({ results, onPick }: { results: SettingsEntry[]; onPick: (entry: SettingsEntry) => void }) {
  const t = useT()
  if (!results.length) return <EmptyState small drawing={<NothingFound />} title={t('settings.search.none')} text={t('common.otherWord')} />
  return (
    <ListGroup>
      {results.map((entry) => (
        <ListRow key={entry.id} title={t(entry.title)} hint={t(entry.page)} onClick={() => onPick(entry)} />
      ))}
    </ListGroup>
  )
}
