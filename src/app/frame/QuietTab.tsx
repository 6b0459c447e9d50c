/*
 * Fills the tab's page with its own icon and label above a translated notice, without loading any
 * data.
 */
import { useT } from '#/core/i18n/hooks'
import type { Tab } from '../tabs'
import { NightPanel } from './NightPanel'

/** Placeholder for a tab without a screen. */
export function QuietTab({ tab }: { tab: Tab }) {
  const t = useT()
  return (
    <NightPanel icon={tab.icon} title={t(tab.label)}>
      <p className="body -mt-5 text-ink-muted">{t('common.soon')}</p>
    </NightPanel>
  )
}
