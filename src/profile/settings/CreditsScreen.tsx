import { ChevronDown, ExternalLink } from 'lucide-react'
import { useEffect, useState } from 'react'
import { openExternally } from '#/core/device/openExternal'
import { useT } from '#/core/i18n/hooks'
import { builtKey } from '#/core/i18n/translate'
import { fieldsOf, listOf, textOf } from '#/lib/readFields'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Screen } from '#/ui/kit/screens/Screen'

interface Credit {
  name: string
  version: string | null
  by: string | null
  use: string | null
  licence: string
  /** The address of the licence. */
  url: string | null
  /** The text of the licence, or a reference to it. */
  text: string
}

/** Licences that don't require attribution. */
const FREE_OF_CREDIT = /^\(?(cc0|0bsd|unlicense|wtfpl|public domain)/i

async function loadCredits(): Promise<Credit[] | null> {
  try {
    const reply = await fetch('/licences.json')
    const list = reply.ok ? listOf<object>(await reply.json(), 'object') : null
    return (
      list?.map((entry) => {
        const { name, version, by, use, licence, url, text } = fieldsOf(entry)
        return {
          name: textOf(name) ?? '',
          version: textOf(version),
          by: textOf(by),
          use: textOf(use),
          licence: textOf(licence) ?? '',
          url: textOf(url),
          text: textOf(text) ?? '',
        }
      }) ?? null
    )
  } catch {
    return null
  }
}

/** The authors of everything that the app contains. Each build generates the list from its actual contents. */
export function CreditsScreen() {
  const t = useT()
  const [credits, setCredits] = useState<Credit[] | 'loading' | null>('loading')
  const showCredits = async () => setCredits(await loadCredits())
  useEffect(() => void loadCredits().then(setCredits), [])

  if (credits === 'loading' || !credits)
    return <Screen title={t('settings.row.credits')}>{credits ? <ListSkeleton /> : <OfflineState onRetry={showCredits} />}</Screen>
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

/** Names, licences and their texts aren't translated. */
function CreditRow({ name, version, by, use, licence, url, text }: Credit) {
  const t = useT()
  const purpose = use && t(builtKey(`credits.use.${use}`))
  return (
    <div className="relative">
      <details className="group">
        <summary className="flex min-h-13 cursor-pointer list-none items-center gap-3 px-4 py-2.5">
          <span className="min-w-0 flex-1">
            <span className="block pe-[34%]">
              <span dir="ltr" className="wrap-anywhere block rtl:text-right">
                <b>{name}</b> <span className="small text-ink-faint">{version}</span>
              </span>
            </span>
            <span className="small block text-ink-muted">{by && <bdi>{by}</bdi>}</span>
            <span className="small block text-ink-muted">{purpose}</span>
          </span>
          <ChevronDown
            aria-hidden="true"
            size={16}
            className="shrink-0 text-ink-faint transition-transform duration-200 group-open:rotate-180"
          />
        </summary>
        <p dir="ltr" className="tiny wrap-anywhere select-text whitespace-pre-wrap px-4 pb-4 text-start text-ink-muted">
          {text}
        </p>
      </details>
      <PlainButton
        aria-label={t('credits.licence', { name, licence })}
        disabled={!url}
        className="small absolute end-11 top-0.5 flex min-h-10 max-w-[34%] items-center gap-1 text-brand"
        feel="select"
        onClick={() => {
          if (url) void openExternally(url)
        }}
      >
        <bdi className="truncate">{licence}</bdi>
        <ExternalLink aria-hidden="true" size={13} className="mirror shrink-0" />
      </PlainButton>
    </div>
  )
}
