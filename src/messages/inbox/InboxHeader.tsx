import { Search, SlidersHorizontal, X } from 'lucide-react'
import { useNum, useT } from '#/ui/i18n/hooks'
import { Count } from '#/ui/kit/Count'
import { HeaderButton } from '#/ui/kit/HeaderButton'
import { Input } from '#/ui/kit/Input'
import './InboxHeader.css'

interface InboxHeaderProps {
  /** How many people wait for an answer. */
  waiting: number
  query: string
  searching: boolean
  onQuery: (query: string) => void
  onSearching: (searching: boolean) => void
  onSettings: () => void
}

/** The tab's name and who waits, which becomes a small bar as the page goes under it; or the field to search with. */
export function InboxHeader({ waiting, query, searching, onQuery, onSearching, onSettings }: InboxHeaderProps) {
  const t = useT()
  const num = useNum()
  if (searching)
    return (
      <header className="inbox-head">
        <Input
          autoFocus
          role="searchbox"
          inputMode="search"
          enterKeyHint="search"
          className="flex-1"
          icon={<Search size={18} />}
          aria-label={t('msg.search.placeholder')}
          placeholder={t('msg.search.placeholder')}
          value={query}
          onChange={(event) => onQuery(event.target.value)}
        />
        <HeaderButton
          round
          label={t('common.close')}
          icon={<X size={19} />}
          onClick={() => {
            onQuery('')
            onSearching(false)
          }}
        />
      </header>
    )
  return (
    <header className="inbox-head">
      <div className="inbox-titles">
        <div className="is-large">
          <h1 className="h1">{t('tab.messages')}</h1>
          <p className="small truncate text-ink-muted">{waiting ? t('msg.head.waiting', { n: num(waiting) }) : t('msg.head.clear')}</p>
        </div>
        <p aria-hidden="true" className="is-small h2">
          {t('tab.messages')}
          <Count value={waiting} />
        </p>
      </div>
      <HeaderButton round label={t('msg.search.placeholder')} icon={<Search size={19} />} onClick={() => onSearching(true)} />
      <HeaderButton round label={t('msg.settings')} icon={<SlidersHorizontal size={19} />} onClick={onSettings} />
    </header>
  )
}
