/*
 * Shows the lobby of the game: the match length, the ways to find an opponent, and the levels of
 * the bot. The chosen length is held twice, in the component for display and in storage for the
 * calls in `SETUP`, which run outside of rendering. The object from `useLobby` connects the rest:
 * the buttons call its methods, while the dock in the footer and the sheets receive the whole
 * object. Practice needs none of this and just navigates to an address with the level and length.
 */
import { Globe, Hash, UserPlus } from 'lucide-react'
import { useState } from 'react'
import { useDigits, useT } from '#/core/i18n/hooks'
import { useLobbyDock } from '#/games/platform/lobby/LobbyDock'
import { LobbySheets } from '#/games/platform/lobby/LobbySheets'
import type { LobbySetup } from '#/games/platform/lobby/lobby'
import { useLobby } from '#/games/platform/lobby/useLobby'
import { MINUTE } from '#/lib/time'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { cn } from '#/ui/kit/cn'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { Screen } from '#/ui/kit/screens/Screen'
import { useCoverShell } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { NARD_LEVELS, nardPracticePath } from '../nardAddress'
import { joinNardQueue, saveNardLength } from '../online/nardCalls'
import { NARD_LENGTHS, type NardLength, readNardLength, writeNardLength } from './nardLength'
import './nardLobby.css'

const NARD_LOBBY_ART = '/game/next/backgammon.webp'

/**
 * Kept outside the component, so it is the same object on every render. Its callbacks therefore
 * can't see the component's state and read the length from storage.
 */
const SETUP: LobbySetup = {
  game: 'nard',
  // Read when the request is made, not when the lobby opens, so a changed length counts for the
  // next search. The queue takes the length as a number.
  requestMatch: () => joinNardQueue(Number(readNardLength())),
  // Unlike the queue, this call takes the length as text, '1', '3' or '5'.
  saveMatchKind: () => saveNardLength(readNardLength()),
  longestMs: 3 * MINUTE,
}

/** Where the user chooses a match's length and opponent. */
export function NardLobby() {
  const t = useT()
  const digits = useDigits()
  const navigate = useNavigate()
  // React calls the function itself on the first render, without an argument, so it returns the
  // stored length, or '3' if there is no valid one.
  const [length, setLength] = useState(readNardLength)
  const lobby = useLobby(SETUP)
  useCoverShell()

  // A length of '1' has a text of its own. The others share one, with the number in the digits of
  // the user's language.
  const nameOf = (to: NardLength) => (to === '1' ? t('nard.to.one') : t('nard.to', { n: digits(Number(to)) }))
  return (
    <Screen title={t('game.nard')} footer={useLobbyDock(lobby)}>
      <section className="nard-hero">
        <img src={NARD_LOBBY_ART} alt="" draggable={false} />
        <p className="small text-pretty">{t('game.nard.what')}</p>
      </section>

      <section>
        <SectionHeader title={t('nard.lobby.length')} />
        <Segmented
          label={t('nard.lobby.length')}
          value={length}
          options={NARD_LENGTHS.map((value) => ({ value, label: nameOf(value) }))}
          onChange={(value) => {
            // The length must be stored before `restartSearch`, because a new request reads it
            // from storage. In the opposite order, the search could go on with the old length.
            writeNardLength(value)
            setLength(value)
            lobby.restartSearch()
          }}
        />
        <Button variant="gold" size="lg" block className="mt-4 h-auto min-h-16" icon={<Globe size={24} />} onClick={lobby.search}>
          <span className="text-start">
            <span className="h2 block leading-6">{t('nard.lobby.online')}</span>
            <span className="small block font-normal leading-5">{t('nard.lobby.online.hint')}</span>
          </span>
        </Button>
        <div className="mt-2.5 flex gap-2.5">
          <Button className="min-w-0 flex-1 px-2" icon={<UserPlus size={18} />} onClick={() => void lobby.openTable()}>
            {t('nard.lobby.friend')}
          </Button>
          <Button className="min-w-0 flex-1 px-2" icon={<Hash size={18} />} onClick={lobby.enterCode}>
            {t('lobby.code.title')}
          </Button>
        </div>
      </section>

      <section>
        <SectionHeader title={t('nard.lobby.practice')} />
        <div className="grid grid-cols-3 gap-2.5">
          {NARD_LEVELS.map((level, k) => (
            <PlainButton key={level} className="nard-level" feel="select" onClick={() => navigate(nardPracticePath(level, length))}>
              <span aria-hidden="true" className="flex gap-1.5">
                {NARD_LEVELS.map((each, dot) => (
                  <i key={each} className={cn(dot <= k && 'is-lit')} />
                ))}
              </span>
              {t(`nard.bot.${level}`)}
            </PlainButton>
          ))}
        </div>
        <p className="small mt-3 text-pretty text-center text-ink-muted">{t('nard.lobby.practice.hint')}</p>
      </section>

      <LobbySheets lobby={lobby} hint={nameOf(length)} kindOf={(saved) => nameOf(readNardLength(saved))} />
    </Screen>
  )
}
