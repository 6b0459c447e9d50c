/*
 * Shows the user's team on its pitch and, below it, a tile for each setting of the next match.
 * Kit, formation and match length come from the football store, while two flags from the page say
 * whether the length is fixed by a cup or a table. Nothing is changed here: the crest and the
 * tiles report which setting was tapped, and the parent opens the matching sheet. The choice then
 * returns through the store and redraws both the pitch and the tiles.
 */
import { Timer } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { builtKey } from '#/core/i18n/translate'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useFootballStore } from '../footballStore'
import { kitLabelKey } from '../kit'
import { KitArt } from '../stage/KitArt'
import { PitchPreview } from '../stall/PitchPreview'
import { FormationArt } from './FormationArt'
import { SETTING_KEYS } from './SettingSheet'
import { SETTINGS, type Setting } from './settings'
import './lobby.css'

interface LobbyStageProps {
  /** The next match counts for a cup, whose matches all have the same length. */
  forCup: boolean
  /** A friend's match has the length that the server knows when they join. */
  hasTable: boolean
  /**
   * Called with the setting to open, not with a new value. The crest calls it with the club, so it
   * leads to the same place as the club tile.
   */
  onOpen: (setting: Setting) => void
}

/** The user's team in its stadium. */
export function LobbyStage({ forCup, hasTable, onOpen }: LobbyStageProps) {
  const t = useT()
  // The pitch and the crest use the same kit as the tiles below, which read the store for
  // themselves.
  const { kit, formation } = useFootballStore()
  return (
    <section>
      <div data-theme="dark" className="fb-stage text-ink">
        <div aria-hidden="true" className="fb-stage-floor">
          <PitchPreview kit={kit} formation={formation} />
        </div>
        <div className="fb-stage-team">
          <PlainButton aria-label={t('football.kit.club')} className="fb-stage-crest" feel="select" onClick={() => onOpen('club')}>
            <KitArt kind="club" id={kit.club} size={104} round={false} />
          </PlainButton>
          <div className="min-w-0 flex-1">
            <h2 className="h1 text-balance leading-7">{t('football.lobby.hero.title')}</h2>
            <p className="small mt-1 text-pretty opacity-85">{t('football.lobby.hero.sub')}</p>
          </div>
        </div>
      </div>
      <SettingTiles forCup={forCup} hasTable={hasTable} onOpen={onOpen} />
    </section>
  )
}

/**
 * Shown in place of the user's own match length while a cup is chosen.
 */
const CUP_MINUTES = 2

/** The settings of the next match. A tap changes them. */
function SettingTiles({ forCup, hasTable, onOpen }: LobbyStageProps) {
  const t = useT()
  const num = useNum()
  // The stored length is left alone by a cup. With 5 stored, the tile reads 2 while a cup is
  // chosen and 5 again once the user leaves it.
  const { kit, formation, minutes } = useFootballStore()
  // The Record type demands an entry for each setting, so a new setting without artwork and a
  // value fails the type check. The order on screen comes from the settings list used below, not
  // from the order of these entries.
  const tiles: Record<Setting, { art: ReactNode; value: ReactNode }> = {
    stadium: { art: <KitArt kind="stadium" id={kit.stadium} size={36} />, value: t(builtKey(kitLabelKey('stadium', kit.stadium))) },
    club: { art: <KitArt kind="club" id={kit.club} size={40} round={false} />, value: t(builtKey(kitLabelKey('club', kit.club))) },
    formation: { art: <FormationArt formation={formation} className="h-9" />, value: t(`football.formation.${formation}`) },
    minutes: {
      art: <Timer size={30} className="text-brand" />,
      value: t('football.lobby.minutes', { n: num(forCup ? CUP_MINUTES : minutes) }),
    },
  }
  // The columns fit themselves to the width, with a minimum measured in line heights, so larger
  // text leads to fewer tiles per row. Only the length tile can be disabled, by a cup or by a
  // table; kit and formation stay open to change in both cases.
  return (
    <div className="relative z-1 mt-2.5 grid grid-cols-[repeat(auto-fit,minmax(2.6lh,1fr))] gap-2">
      {SETTINGS.map((setting) => (
        <PlainButton
          key={setting}
          className="fb-tile"
          disabled={(forCup || hasTable) && setting === 'minutes'}
          feel="select"
          onClick={() => onOpen(setting)}
        >
          <span aria-hidden="true" className="grid h-10 place-items-center">
            {tiles[setting].art}
          </span>
          <span className="tiny w-full truncate text-ink-muted">{t(SETTING_KEYS[setting])}</span>
          <b className="small line-clamp-2 w-full text-balance leading-4">{tiles[setting].value}</b>
        </PlainButton>
      ))}
    </div>
  )
}
