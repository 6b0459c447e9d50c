import { X } from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { useMatch } from 'react-router'
import { startProfileSync } from '#/account/profileSync'
import { QUICK_START_STEPS, useQuickStartStore } from '#/account/quickStartStore'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { AnimatePresence, usePresenceContext } from '#/ui/kit/animation/AnimatePresence'
import { motion } from '#/ui/kit/animation/motion'
import { fade, T } from '#/ui/kit/animation/transitions'
import { Button } from '#/ui/kit/buttons/Button'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { cn } from '#/ui/kit/cn'
import { CoinArt } from '#/ui/kit/currency/CurrencyArt'
import { useFieldInView } from '#/ui/kit/fields/useFieldInView'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { useFocusTrap } from '#/ui/kit/sheets/trapFocus'
import { useBackClose } from '#/ui/navigation/backStack'
import { focusHeading } from '#/ui/navigation/focusHeading'
import { useCoverShell } from '#/ui/navigation/navigation'
import { useProfileStore } from '../profileStore'
import { useSignInPromptStore } from '../signInPromptStore'
import { useQuickStartOpen } from './quickStartGate'
import { QUICK_STEPS } from './quickSteps'
import { SetupStepBody } from './SetupStepBody'
import { useBirthRefused } from './useBirthRefused'
import './quickStart.css'

/** A new user's first minute: picture, name and place, with coins for each step. */
export function QuickStartOverlay() {
  // A guest may sign in with a link, which has its own screen.
  const followsLink = useMatch('/auth/link/:token') !== null
  const open = useQuickStartOpen() && !followsLink
  useCoverShell(open)
  return <AnimatePresence>{open && <QuickStart />}</AnimatePresence>
}

/** Going forward skips questions that the profile already answers; going back shows all. */
function useSteps() {
  const { step: stored, setStep, dismiss } = useQuickStartStore()
  const profile = useProfileStore()
  const index = Math.max(0, QUICK_START_STEPS.indexOf(stored))
  const step = QUICK_START_STEPS[index]!
  const isReady = QUICK_STEPS[step].isComplete(profile)
  const following = QUICK_START_STEPS.find((later, place) => place > index && !QUICK_STEPS[later].isComplete(profile))
  const skipFinishedStep = useEffectEvent(() => {
    if (index === 0 && isReady && following) setStep(following)
  })
  useLayoutEffect(() => skipFinishedStep(), [])
  return {
    step,
    index,
    isReady,
    isLast: !following,
    dismiss,
    next: () => following && setStep(following),
    back: () => (index ? setStep(QUICK_START_STEPS[index - 1]!) : dismiss()),
  }
}

function QuickStart() {
  const t = useT()
  const { step, index, isReady, isLast, dismiss, next, back } = useSteps()
  const birthRefused = useBirthRefused()
  const layer = useRef<HTMLElement>(null)
  const scroller = useRef<HTMLDivElement>(null)
  // A link's question may open on the screen below while this fades out, and must not take it for something that the user has closed.
  useBackClose(usePresenceContext()?.present ?? true, back)
  // There may be a screen below, for example after a reload. Navigation doesn't close this overlay.
  useFocusTrap(layer, { before: null })
  useFieldInView(scroller)
  useEffect(startProfileSync, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: moves the focus to each question
  useEffect(() => void focusHeading(scroller.current!), [step])

  function goToNextStep() {
    haptic('light')
    if (!isLast) return next()
    useProfileStore.getState().accept()
    dismiss()
    haptic('reward')
  }

  return (
    <motion.section
      ref={layer}
      tabIndex={-1}
      variants={fade}
      initial="hidden"
      animate="show"
      exit="hidden"
      aria-label={t('quick.progress')}
      className="fixed inset-0 z-50 flex flex-col bg-bg pb-[var(--kv-kb)] outline-none"
    >
      <Sky />
      <header className="hide-when-low relative mx-auto flex w-full max-w-120 items-center gap-3 px-4 pt-[calc(10px+var(--kv-safe-top))] pb-2">
        <Coins />
        <Segments index={index} />
        <IconButton label={t('quick.close')} className="-me-2 size-11 rounded-full" onClick={dismiss}>
          <X size={21} />
        </IconButton>
      </header>

      <Scroller key={step} ref={scroller} axis="y" className="relative min-h-0 flex-1">
        <motion.div
          initial={{ opacity: 0, y: 14 }}
          animate={{ opacity: 1, y: 0 }}
          transition={T.swap}
          className="mx-auto w-full max-w-120 px-5 pt-4 pb-6"
        >
          <SetupStepBody step={step} />
        </motion.div>
      </Scroller>

      <footer data-fresh={step} className="hide-when-low relative mx-auto w-full max-w-120 px-5 pt-2 pb-[calc(6px+var(--kv-safe-bottom))]">
        <Button
          variant="primary"
          size="lg"
          block
          disabled={!isReady || (step === 'basics' && birthRefused)}
          trailing={<Reward />}
          onClick={goToNextStep}
        >
          {t(isLast ? 'quick.cta.done' : QUICK_STEPS[step].cta)}
        </Button>
        <div className="flex justify-between pt-1">
          {/* A user who signs in with another of their addresses gets a new account. */}
          <Button
            variant="ghost"
            size="sm"
            className="-ms-3"
            onClick={() => {
              haptic('light')
              if (index === 0) useSignInPromptStore.getState().show('other')
              else back()
            }}
          >
            {t(index === 0 ? 'auth.known.notme' : 'quick.back')}
          </Button>
          <Button variant="ghost" size="sm" className="-me-3" onClick={goToNextStep}>
            {t(isLast ? 'quick.skip.last' : 'quick.skip')}
          </Button>
        </div>
      </footer>
    </motion.section>
  )
}

/** The background. */
const Sky = () => <div aria-hidden="true" className="quick-sky" />

function Coins() {
  const t = useT()
  const num = useNum()
  const coins = useQuickStartStore(({ paid, reward }) => paid.length * reward)
  return (
    <span
      role="img"
      aria-label={t('quick.coins.earned', { n: num(coins) })}
      className="small flex min-h-8 items-center gap-1.5 rounded-full bg-gold-soft ps-1.5 pe-3 font-bold text-gold tabular-nums"
    >
      <CoinArt size={20} />
      <motion.span key={coins} initial={{ scale: 0.7 }} animate={{ scale: 1 }} transition={{ duration: 0.28, ease: [0.34, 1.56, 0.64, 1] }}>
        {num(coins)}
      </motion.span>
    </span>
  )
}

function Segments({ index }: { index: number }) {
  const t = useT()
  return (
    <div
      role="progressbar"
      aria-label={t('quick.progress')}
      aria-valuemin={1}
      aria-valuemax={QUICK_START_STEPS.length}
      aria-valuenow={index + 1}
      className="flex flex-1 gap-1.5"
    >
      {QUICK_START_STEPS.map((step, k) => (
        <span
          key={step}
          className={cn('h-1.5 flex-1 rounded-full transition-colors duration-300', k <= index ? 'bg-brand' : 'bg-line-strong')}
        />
      ))}
    </div>
  )
}

/** The reward of the current step, until the server has paid it. Hidden if the chosen option isn't paid. */
function Reward() {
  const t = useT()
  const num = useNum()
  const { step, paid, reward } = useQuickStartStore()
  const { isComplete, isRewarded = isComplete } = QUICK_STEPS[step]
  const isUnpaid = useProfileStore((profile) => isComplete(profile) && !isRewarded(profile))
  if (paid.includes(step) || isUnpaid) return null
  return (
    <span className="tiny rounded-full bg-gold-bright px-2 py-0.5 font-bold text-on-gold">{t('quick.reward', { n: num(reward) })}</span>
  )
}
