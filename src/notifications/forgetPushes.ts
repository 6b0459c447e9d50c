import { onSignOut } from '#/core/session/signOut'
import { hasSession, useTokenStore } from '#/core/session/tokens'
import { onUserLeft } from '#/core/storage/persistedStore'
import { settleAll } from '#/lib/settleAll'
import { clearAlert } from '#/ui/kit/notices/alertStore'
import { clearTray } from './ownership'
import { forgetToken } from './registerDevice'

/** Removes what the shell has of the user: the notifications in the phone's tray, and the push token. */
export const forgetPushes = (): Promise<void> => settleAll([clearTray, forgetToken])

/** Removes notifications when their user leaves. */
export function watchSignOut(): void {
  onUserLeft(clearTray)
  onSignOut(forgetPushes)
  // Another phone may have ended the session, perhaps while the app was closed.
  if (!hasSession()) void clearTray()
  useTokenStore.subscribe(({ has }, before) => {
    if (has || !before.has) return
    // A notice shows private messages and can send replies.
    clearAlert()
    void forgetPushes()
  })
}
