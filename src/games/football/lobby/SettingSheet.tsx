/*
 * Lets the user pick a value for one setting of the next match, in a sheet that is open while a
 * setting is given. The current values and the owned items come from the football store, but a
 * choice is only reported to the parent, which has to save it. Match length and formation offer
 * fixed lists, while stadium and club list what the user owns and add a way to the shop. One
 * shared row draws the choices in all of these lists.
 */
import { Check, ShoppingBag } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { builtKey } from '#/core/i18n/translate'
import { Button } from '#/ui/kit/buttons/Button'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useFootballStore } from '../footballStore'
import { kitLabelKey, ownsKitItem } from '../kit'
import { FOOTBALL_CATALOGUE, FOOTBALL_PRICES } from '../kitCatalogue'
import { FORMATIONS, type Formation } from '../rules/formations'
import { KitArt } from '../stage/KitArt'
import { FormationArt } from './FormationArt'
import type { Setting } from './settings'

/**
 * Also used by the stage's tiles, so a tile and the sheet it opens carry the same name. The const
 * assertion keeps the keys as literals instead of widening them to strings.
 */
export const SETTING_KEYS = {
  stadium: 'football.kit.stadium',
  club: 'football.kit.club',
  formation: 'football.lobby.set.formation',
  minutes: 'football.lobby.set.minutes',
} as const

interface SettingSheetProps {
  /** The sheet is open unless this is null. */
  setting: Setting | null
  onClose: () => void
  /**
   * The value is text for each kind of setting: an item's id, a formation's id, or the minutes
   * written as "2" or "5". The receiver has to turn the minutes back into a number.
   */
  onChoose: (setting: Setting, value: string) => void
  onShop: () => void
}

/** Lets the user change one setting of the next match. */
export function SettingSheet({ setting, onClose, onChoose, onShop }: SettingSheetProps) {
  // With null there is no title and the choices are not mounted. Otherwise the setting is added to
  // each chosen value here, so the rows below need to know only their value.
  const t = useT()
  return (
    <Sheet open={setting !== null} onClose={onClose} title={setting ? t(SETTING_KEYS[setting]) : undefined} tone="grouped">
      {setting && <Choices setting={setting} onChoose={(value) => onChoose(setting, value)} onShop={onShop} />}
    </Sheet>
  )
}

interface ChoicesProps {
  setting: Setting
  onChoose: (value: string) => void
  onShop: () => void
}

function Choices({ setting, onChoose, onShop }: ChoicesProps) {
  const t = useT()
  const num = useNum()
  // The check mark follows these stored values, so it moves when the parent has saved a choice and
  // not at the tap itself.
  const { kit, owned, minutes, formation } = useFootballStore()
  // The two lengths are numbers here so that they can be compared with the stored one; they become
  // text only when reported.
  if (setting === 'minutes')
    return (
      <ListGroup>
        {[2, 5].map((length) => (
          <Choice
            key={length}
            chosen={length === minutes}
            title={t('football.lobby.minutes', { n: num(length) })}
            onChoose={() => onChoose(String(length))}
          />
        ))}
      </ListGroup>
    )
  // Object.keys returns plain strings, hence the cast to the formation type. The rows appear in
  // the order in which the formations are declared.
  if (setting === 'formation')
    return (
      <ListGroup>
        {(Object.keys(FORMATIONS) as Formation[]).map((id) => (
          <Choice
            key={id}
            chosen={id === formation}
            art={<FormationArt formation={id} className="w-16" />}
            title={t(`football.formation.${id}`)}
            hint={t(`football.formation.${id}.sub`)}
            onChoose={() => onChoose(id)}
          />
        ))}
      </ListGroup>
    )
  // The two returns above leave only stadium and club, the settings that index the catalogue and
  // the prices. An item stays if the user owns it, with its free flag passed to that check. Each
  // id in the catalogue needs an entry in the prices: the exclamation mark only quiets the type
  // check, and a missing entry would throw here.
  const ownedIds = FOOTBALL_CATALOGUE[setting].filter((id) => ownsKitItem(owned, setting, id, FOOTBALL_PRICES[setting][id]!.free))
  // The artwork also gets the current club, whichever kind is being listed. The shop button stands
  // outside the list, so it is there even when the list is empty.
  return (
    <div className="grid gap-4">
      <ListGroup title={t('football.lobby.set.owned')}>
        {ownedIds.map((id) => (
          <Choice
            key={id}
            chosen={id === kit[setting]}
            art={<KitArt kind={setting} id={id} size={setting === 'stadium' ? 40 : 44} club={kit.club} />}
            title={t(builtKey(kitLabelKey(setting, id)))}
            onChoose={() => onChoose(id)}
          />
        ))}
      </ListGroup>
      <Button variant="tonal" size="lg" block icon={<ShoppingBag size={18} />} onClick={onShop}>
        {t('football.lobby.set.more')}
      </Button>
    </div>
  )
}

interface ChoiceProps {
  title: ReactNode
  hint?: string
  art?: ReactNode
  /**
   * Decided by the list and not by the row, so a list must compare with the right stored value.
   */
  chosen: boolean
  onChoose: () => void
}

/**
 * A row that is not chosen gets an empty span at its end, so the row is given a trailing element
 * either way.
 */
const Choice = ({ title, hint, art, chosen, onChoose }: ChoiceProps) => (
  <ListRow
    lead={art}
    title={title}
    hint={hint}
    trailing={chosen ? <Check aria-hidden="true" size={20} className="text-brand" /> : <span />}
    onClick={onChoose}
  />
)
