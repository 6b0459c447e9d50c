import type { Route } from '../route'
import { account } from './account'
import { app } from './app'
import { auth } from './auth'
import { session } from './session'
import { style } from './style'

/** What the stand-in answers. A feature's routes are one file and one line here. */
export const routes: Route[] = [...app, ...auth, ...account, ...session, ...style]
