import type { Action, Route } from '../route'
import { account } from './account'
import { ads } from './ads'
import { app, appActions } from './app'
import { around } from './around'
import { auth } from './auth'
import { badges } from './badges'
import { chats } from './chats'
import { chess } from './chess'
import { clips } from './clips'
import { competitions } from './competitions'
import { files } from './files'
import { football } from './football'
import { friends } from './friends'
import { funnel } from './funnel'
import { gameReviews } from './gameReviews'
import { gameActions, games } from './games'
import { gifs } from './gifs'
import { gifts } from './gifts'
import { invites } from './invites'
import { likes } from './likes'
import { market } from './market'
import { countingDeeds, missions } from './missions'
import { nard } from './nard'
import { nextGames } from './nextGames'
import { notifications } from './notifications'
import { ownPosts } from './ownPosts'
import { people } from './people'
import { posts } from './posts'
import { profile } from './profile'
import { promotion } from './promotion'
import { quiz } from './quiz'
import { ranking } from './ranking'
import { reports } from './reports'
import { refuseRestricted } from './restrictions'
import { rewardCards } from './rewardCards'
import { session } from './session'
import { staff } from './staff'
import { standing } from './standing'
import { style } from './style'
import { tickets } from './tickets'
import { tiles } from './tiles'
import { keepingBooks, wallet } from './wallet'
import { wheel } from './wheel'
import { yahtzee } from './yahtzee'

/** To add a feature's routes, add a file and a line here. */
const all = [
  ...app,
  ...auth,
  ...account,
  ...session,
  ...wallet,
  ...market,
  ...style,
  ...files,
  ...notifications,
  ...people,
  ...likes,
  ...around,
  ...friends,
  ...chats,
  ...posts,
  ...ownPosts,
  ...clips,
  ...promotion,
  ...gifs,
  ...profile,
  ...invites,
  ...gifts,
  ...badges,
  ...wheel,
  ...rewardCards,
  ...missions,
  ...nard,
  ...quiz,
  ...yahtzee,
  ...football,
  ...nextGames,
  ...games,
  ...gameReviews,
  ...chess,
  ...ranking,
  ...competitions,
  ...ads,
  ...funnel,
  ...reports,
  ...standing,
  ...staff,
  ...tickets,
  ...tiles,
]
/** All HTTP endpoints of the stand-in. */
export const routes: Route[] = refuseRestricted(keepingBooks(countingDeeds(all)))

/** All socket requests of the stand-in. */
export const actions: Action[] = [...appActions, ...gameActions]
