import { chats } from './chats'
import { cups } from './cups'
import { games } from './games'
import { gifts } from './gifts'
import type { Habits } from './life'
import { medals } from './medals'
import { missions } from './missions'
import { news } from './news'
import { nextGames } from './nextGames'
import { people } from './people'
import { posts } from './posts'
import { prizes } from './prizes'
import { ranking } from './ranking'
import { reviews } from './reviews'
import { rewardCards } from './rewardCards'
import { stars } from './stars'
import { support } from './support'
import { unusual } from './unusual'

/**
 * The habits that make the town live. To add a feature's habits, add a file and a line here. Later ones can use the data of earlier ones.
 */
export const habits: Habits[] = [
  // In this order.
  people,
  posts,
  chats,
  games,
  nextGames,
  cups,
  gifts,
  prizes,
  rewardCards,
  ranking,
  missions,
  news,
  stars,
  support,
  reviews,
  medals,
  unusual,
]
