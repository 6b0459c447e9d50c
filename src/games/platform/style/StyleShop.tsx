import { useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import type { StyleSlot } from '#/core/rules/styleCatalogue'
import { useStyleStore } from '#/rewards/style/styleStore'
import { Screen } from '#/ui/kit/screens/Screen'
import { useCoverShell } from '#/ui/navigation/navigation'
import { ItemPicker } from '../market/picker/ItemPicker'
import { StylePreviewCard } from './StylePreviewCard'
import { useStyleStall } from './useStyleStall'
import type { StylePeek } from './useTriedStyle'
import { WornChips } from './WornChips'

/** Where the user changes their look: face, aura, name, and the effects when they sit down, win or write. */
export function StyleShop() {
  const t = useT()
  const stall = useStyleStall()
  const [peek, setPeek] = useState<StylePeek | null>(null)
  useCoverShell()
  // No event tells of changes on another phone.
  useLoad(() => useStyleStore.getState().sync(), [], { refreshes: true })
  return (
    <Screen flush title={t('style.title')} className="flex h-full flex-col">
      <StylePreviewCard peek={peek} />
      <div className="min-h-0 flex-1">
        <ItemPicker
          games={[stall]}
          head={<WornChips peek={peek} onTakeOff={(slot) => slot === peek?.slot && setPeek(null)} />}
          onPeek={({ id, owned }, shelf) => setPeek({ slot: shelf as StyleSlot, id, owned })}
        />
      </div>
    </Screen>
  )
}
