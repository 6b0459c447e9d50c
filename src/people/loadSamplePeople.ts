import { useEffect } from 'react'
import { create } from 'zustand'
import { useHasSession } from '#/core/net/tokens'
import type { Person } from './person'

const NOBODY: readonly Person[] = []
const useLoaded = create<{ people: readonly Person[] }>(() => ({ people: NOBODY }))

/** The sample people and what picks among them, in a chunk of their own. */
export async function loadSamplePeople() {
  const samples = await import('./samplePeople')
  useLoaded.setState({ people: samples.DEMO_PERSONAS })
  return samples
}

/** The sample people who play for the house, or are only drawn: nobody until they have come, or while they aren't wanted. */
export function useHousePeople(wanted = true): readonly Person[] {
  const people = useLoaded((loaded) => loaded.people)
  useEffect(() => {
    if (wanted) loadSamplePeople().catch(() => {})
  }, [wanted])
  return wanted ? people : NOBODY
}

/** Who stands in for everybody else while nobody is signed in; with an account nobody does. */
export const useSamplePeople = (): readonly Person[] => useHousePeople(!useHasSession())
