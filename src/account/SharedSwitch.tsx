import type { ComponentProps } from 'react'
import { useT } from '#/core/i18n/hooks'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { useIsSettingPending } from './settingsSync'

interface SharedSwitchProps extends ComponentProps<typeof ListRow> {
  /** Such as `PRIVACY.showAge`. */
  setting: { server: string | null }
}

/** A switch for what others see. While they still see the old state, its hint says so. */
export function SharedSwitch({ setting, hint, ...row }: SharedSwitchProps) {
  const t = useT()
  const waits = useIsSettingPending(setting)
  return <ListRow {...row} wrap hint={waits ? t('privacy.waits') : hint} />
}
