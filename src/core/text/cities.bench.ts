/*
 * Times the city search for short, long and two-word queries in both scripts.
 */
import { bench } from 'vitest'
import { searchCities } from './cities'

for (const query of ['ا', 'kerman', 'شهر فارس', 'گلپایگن']) bench(`search all cities for «${query}»`, () => void searchCities(query))
