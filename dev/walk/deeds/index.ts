import { choosing } from '../values'
import { inChats } from './chats'
import { withComments } from './comments'
import type { Deeds } from './deed'
import { inGames } from './games'
import { byOthers } from './others'
import { towardsPeople } from './people'
import { withPosts } from './posts'
import { withMoney } from './purchases'
import { aboutThemselves } from './settings'

/** Everything that people do in walks. Deeds of the same area coincide most often. */
export const AREAS: Deeds[] = [towardsPeople, inChats, withPosts, withComments, withMoney, inGames, aboutThemselves, choosing, byOthers]
export const DEEDS: Deeds = Object.assign({}, ...AREAS)
