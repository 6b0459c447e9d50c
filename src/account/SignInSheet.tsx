import { useEffect, useState } from 'react'
import { useMatch } from 'react-router'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { useSessionStore } from '#/core/session/sessionStore'
import { recognizeDevice } from '#/core/signIn/signInApi'
import { contentShown } from '#/lib/firstContent'
import { whenIdle } from '#/lib/whenIdle'
import { motion } from '#/ui/kit/animation/motion'
import { fade, T } from '#/ui/kit/animation/transitions'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useBackClose } from '#/ui/navigation/backStack'
import { useOverlayActivity } from '#/ui/navigation/interruptions/whenFree'
import { CodeStep, SecondStep } from './signIn/CodeStep'
import { IdentityStep } from './signIn/IdentityStep'
import { PasswordStep } from './signIn/PasswordStep'
import { clearFinishedFlow, stepBack, useSignInFlow } from './signIn/signInFlow'
import { useSheetHeight } from './signIn/useSheetHeight'
import './signIn/wayInTexts'
import { useSignInPromptStore } from './signInPromptStore'

const STEPS = { identity: IdentityStep, code: CodeStep, password: PasswordStep, second: SecondStep }

/** The sign-in sheet. It stays open until the user has signed in; later, screens can open it. */
export function SignInSheet() {
  const t = useT()
  const entered = useSessionStore(({ userId, guestAt }) => !!userId || !!guestAt)
  const { open: isRequested, hide } = useSignInPromptStore()
  // The sign-in link has its own screen.
  const followsLink = useMatch('/auth/link/:token') !== null
  const open = !followsLink && (!entered || isRequested)
  const [content, setContent] = useState<HTMLElement | null>(null)
  const height = useSheetHeight(content)
  useRecognizedDevice(open)
  useEffect(() => {
    // Loads the rest while the user reads, after the sheet's opening animation.
    const timer = open && setTimeout(() => whenIdle(contentShown), T.overlay.duration * 1000)
    return () => clearTimeout(timer || undefined)
  }, [open])
  useOverlayActivity(open ? 'hold' : null)

  return (
    <Sheet
      open={open}
      onClose={hide}
      locked={!entered}
      showGrabber
      title={t('auth.title')}
      header={null}
      size={height / 100}
      backdropClassName={entered ? undefined : 'bg-transparent'}
    >
      <Steps ref={setContent} />
    </Sheet>
  )
}

function Steps({ ref }: { ref: (element: HTMLElement | null) => void }) {
  const step = useSignInFlow((flow) => flow.step)
  const Step = STEPS[step]
  useEffect(() => {
    // The last sign-in may have finished after the sheet was closed.
    clearFinishedFlow()
    return clearFinishedFlow
  }, [])
  useBackClose(step !== 'identity', stepBack)

  return (
    <motion.div
      ref={ref}
      key={step}
      data-fresh={step}
      variants={fade}
      initial="hidden"
      animate="show"
      className="relative flex min-h-full flex-col"
    >
      <Step />
    </motion.div>
  )
}

/** Looks up the phone's known account each time the sheet opens. */
function useRecognizedDevice(open: boolean): void {
  const readKnownAccount = async () => {
    const { known: before } = useSessionStore.getState()
    const found = await recognizeDevice(before)
    const { known, remember } = useSessionStore.getState()
    // Not if the user has signed in or chosen "I have another account" meanwhile.
    if (found && known === before) remember(found)
    return found !== false
  }
  useLoad(open && readKnownAccount, [])
}
