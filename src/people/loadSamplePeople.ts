import { create } from 'zustand'
import { useLocale } from '#/core/i18n/hooks'
import type { Locale } from '#/core/i18n/locale'
import { useLoad } from '#/core/net/reading/useLoad'
import { useHasSession } from '#/core/session/tokens'
import { useIsBlocked } from './blocked'
import type { Person } from './person'

const NOBODY: readonly Person[] = []
const useLoaded = create<{ people: (locale: Locale) => readonly Person[] }>(() => ({ people: () => NOBODY }))

/** The sample people and the functions that choose among them, in a chunk of their own. */
export async function loadSamplePeople() {
  const samples = await import('./samplePeople')
  useLoaded.setState({ people: samples.samplePeople })
  return samples
}

function useLoadedPeople(wanted: boolean): readonly Person[] {
  const people = useLoaded((loaded) => loaded.people)(useLocale())
  useLoad(wanted && loadSamplePeople, [])
  return wanted ? people : NOBODY
}

/**
 * Sample people who are the built-in opponents, or only appear in drawings, without those whom the user has blocked. Empty until they have
 * loaded, or if they aren't `wanted`.
 */
export function useBotPeople(wanted = true): readonly Person[] {
  const isBlocked = useIsBlocked()
  return useLoadedPeople(wanted).filter(({ id }) => !isBlocked(id))
}

/** The sample people who are shown while nobody is signed in. Empty with an account. */
export const useSamplePeople = (): readonly Person[] => useLoadedPeople(!useHasSession())
