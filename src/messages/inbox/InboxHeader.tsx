import { Search, SlidersHorizontal, X } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { useReachability } from '#/core/net/connection/reachability'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { Input } from '#/ui/kit/fields/Input'
import { Count } from '#/ui/kit/text/Count'
import './InboxHeader.css'

interface InboxHeaderProps {
  /** How many people are waiting for a reply. 0: the user has read everything; null: neither is true. */
  waiting: number | null
  /** Null while the search is closed. */
  query: string | null
  onQuery: (query: string | null) => void
  onSettings: () => void
}

/**
 * The tab's title with the number of people waiting, which shrinks to a small bar when the page scrolls. During a search, the search field.
 */
export function InboxHeader({ waiting, query, onQuery, onSettings }: InboxHeaderProps) {
  const t = useT()
  const num = useNum()
  const isCut = useReachability((line) => line.isUnreachable)
  if (query !== null)
    return (
      <header className="inbox-head">
        <div className="min-w-0 flex-1">
          <Input
            autoFocus
            role="searchbox"
            inputMode="search"
            enterKeyHint="search"
            icon={<Search size={18} />}
            aria-label={t('msg.search.placeholder')}
            placeholder={t('msg.search.placeholder')}
            value={query}
            onChange={(event) => onQuery(event.target.value)}
          />
        </div>
        <HeaderButton round label={t('common.close')} icon={<X size={19} />} onClick={() => onQuery(null)} />
      </header>
    )
  return (
    <header className="inbox-head">
      <div className="inbox-titles">
        <div className="is-large">
          <h1 className="h1">{t('tab.messages')}</h1>
          {(isCut || waiting !== null) && (
            <p role={isCut ? 'status' : undefined} className="small text-ink-muted">
              {isCut ? t('offline.waiting') : waiting ? t('msg.head.waiting', { n: num(waiting) }) : t('msg.head.clear')}
            </p>
          )}
        </div>
        <p aria-hidden="true" className="is-small h2">
          {t('tab.messages')}
          <Count value={waiting ?? 0} />
        </p>
      </div>
      <HeaderButton round label={t('msg.search.placeholder')} icon={<Search size={19} />} onClick={() => onQuery('')} />
      <HeaderButton round label={t('msg.settings')} icon={<SlidersHorizontal size={19} />} onClick={onSettings} />
    </header>
  )
}
