import { ChevronDown } from 'lucide-react'
import { useEffect, useState } from 'react'
import { fieldsOf, listOf, textOf } from '#/lib/readFields'
import { useT } from '#/ui/i18n/hooks'
import { ListBones } from '#/ui/kit/ListBones'
import { ListGroup } from '#/ui/kit/ListGroup'
import { OfflineState } from '#/ui/kit/OfflineState'
import { Screen } from '#/ui/kit/Screen'

interface Credit {
  name: string
  version: string | null
  licence: string
  /** The licence as it was given, or where it stands. */
  text: string
}

/** Under these, nobody has to be named. */
const FREE_OF_CREDIT = /^\(?(cc0|0bsd|unlicense|wtfpl|public domain)/i

async function loadCredits(): Promise<Credit[] | null> {
  try {
    const reply = await fetch('/licences.json')
    const list = reply.ok ? listOf<object>(await reply.json(), 'object') : null
    return (
      list?.map((entry) => {
        const { name, version, licence, text } = fieldsOf(entry)
        return { name: textOf(name) ?? '', version: textOf(version), licence: textOf(licence) ?? '', text: textOf(text) ?? '' }
      }) ?? null
    )
  } catch {
    return null
  }
}

/** Whose work the app contains. The list is made with each build, from what is really in it. */
export function CreditsScreen() {
  const t = useT()
  const [credits, setCredits] = useState<Credit[] | 'loading' | null>('loading')
  const load = async () => setCredits(await loadCredits())
  useEffect(() => void loadCredits().then(setCredits), [])

  if (credits === 'loading' || !credits)
    return <Screen title={t('settings.row.credits')}>{credits ? <ListBones /> : <OfflineState onRetry={load} />}</Screen>
  const isFree = ({ licence }: Credit) => FREE_OF_CREDIT.test(licence)
  return (
    <Screen title={t('settings.row.credits')}>
      <p className="px-1 text-ink-muted">{t('credits.intro')}</p>
      <Credits title={t('credits.required')} credits={credits.filter((credit) => !isFree(credit))} />
      <Credits title={t('credits.optional')} credits={credits.filter(isFree)} />
      <p className="tiny px-1 text-center text-ink-muted">{t('credits.foot')}</p>
    </Screen>
  )
}

const Credits = ({ title, credits }: { title: string; credits: Credit[] }) =>
  credits.length > 0 && (
    <ListGroup title={title}>
      {credits.map((credit) => (
        <CreditRow key={`${credit.name} ${credit.version}`} {...credit} />
      ))}
    </ListGroup>
  )

/** Names, licences and their texts stand as their owners wrote them. */
const CreditRow = ({ name, version, licence, text }: Credit) => (
  <details dir="ltr" className="group text-start">
    <summary className="flex min-h-13 cursor-pointer list-none items-center gap-3 px-4 py-2">
      <span className="min-w-0 flex-1 truncate">
        <b>{name}</b> {version && <span className="small text-ink-faint">{version}</span>}
      </span>
      <span className="small max-w-[45%] shrink-0 truncate text-ink-muted">{licence}</span>
      <ChevronDown
        aria-hidden="true"
        size={16}
        className="shrink-0 text-ink-faint transition-transform duration-200 group-open:rotate-180"
      />
    </summary>
    <p className="tiny wrap-anywhere select-text whitespace-pre-wrap px-4 pb-4 text-ink-muted">{text}</p>
  </details>
)
