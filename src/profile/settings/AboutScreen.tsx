import { Copy, Globe, Info, Scale, ScrollText } from 'lucide-react'
import { useLegalSheet } from '#/account/legal/legalSheetStore'
import { WEBSITE } from '#/core/build/addresses'
import { isNative } from '#/core/device/nativeShell'
import { openExternally } from '#/core/device/openExternal'
import { localizeDigits } from '#/core/i18n/format'
import { useDigits, useLocale, useT } from '#/core/i18n/hooks'
import { useCopy } from '#/ui/kit/buttons/useCopy'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Screen } from '#/ui/kit/screens/Screen'
import { useScrollRestoration } from '#/ui/kit/scrolling/useScrollRestoration'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useAppVersion } from '#/updates/runningApp'

const ICON_SIZE = 19

/** The app's version, and links to its legal texts and its website. */
export function AboutScreen() {
  const t = useT()
  const digits = useDigits()
  const locale = useLocale()
  const navigate = useNavigate()
  const { version, build, bundle } = useAppVersion()
  return (
    <Screen ref={useScrollRestoration()} title={t('settings.about.title')}>
      <div className="flex flex-col items-center py-4 text-center">
        <img src="/icon.svg" alt="" width={88} height={88} className="rounded-[24px] shadow-glow-brand" />
        <h2 className="h1 mt-4">{t('about.name')}</h2>
        <p className="text-ink-muted tabular-nums">{t('settings.version', { v: localizeDigits(version, locale), b: digits(build) })}</p>
        <p dir="ltr" className="small text-ink-faint tabular-nums">
          {bundle}
        </p>
      </div>
      <ListGroup>
        <CopyRow line={`Kivora ${version} (${build}) · ${bundle} · ${isNative ? 'android' : 'web'}`} />
        <ListRow
          icon={<Scale size={ICON_SIZE} />}
          tone="warning"
          title={t('settings.row.legal')}
          wrap
          hint={t('settings.legal.hint')}
          onClick={() => useLegalSheet.getState().show('index')}
        />
        <ListRow
          icon={<ScrollText size={ICON_SIZE} />}
          title={t('settings.row.credits')}
          wrap
          hint={t('settings.credits.hint')}
          onClick={() => navigate('/settings/credits')}
        />
        <ListRow
          icon={<Globe size={ICON_SIZE} />}
          tone="diamond"
          title={t('about.site')}
          wrap
          hint={<bdi dir="ltr">{WEBSITE}</bdi>}
          onClick={() => void openExternally(`https://${WEBSITE}`)}
        />
      </ListGroup>
      <p className="small px-6 text-center text-balance text-ink-muted">
        <Info aria-hidden="true" size={15} className="me-1.5 inline-block align-[-3px]" />
        {t('about.foot')}
      </p>
    </Screen>
  )
}

/** Copies the version, which support asks for first. */
function CopyRow({ line }: { line: string }) {
  const t = useT()
  const [copied, copyText] = useCopy()
  async function copyLine(): Promise<void> {
    // If copying fails, the user can still read the text.
    if (!(await copyText(line))) pushAlert({ id: 'copy-fail', tone: 'warning', title: <bdi dir="ltr">{line}</bdi> })
  }
  return (
    <ListRow
      icon={<Copy size={ICON_SIZE} />}
      title={t('about.copy')}
      wrap
      hint={t('about.copy.hint')}
      value={copied !== null && t('about.copied')}
      chevron={false}
      onClick={copyLine}
    />
  )
}
