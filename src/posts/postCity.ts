import { citySlug } from '#/people/citySlug'
import type { Post } from './post'

/** The gazetteer's id of the city that the post names: its own place, or else the author's city. */
export const postCity = ({ placeId, author }: Pick<Post, 'placeId' | 'author'>): string | undefined => citySlug(placeId) ?? author.cityId
