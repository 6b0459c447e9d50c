/*
 * Shows the translated welcome beside a check mark that grows from nothing. The easing's last
 * value, 1.76, is above 1, so the mark briefly exceeds its full size.
 */
import { useT } from '#/core/i18n/hooks'
import { motion } from '#/ui/kit/animation/motion'

/**
 * Setting pathLength to 1 lets dash styles measure the check in fractions of its length.
 */
export function WelcomeMark() {
  const t = useT()
  return (
    <span className="h3 flex items-center gap-2 text-success">
      <motion.svg
        aria-hidden="true"
        viewBox="0 0 24 24"
        className="size-7"
        initial={{ scale: 0 }}
        animate={{ scale: 1 }}
        transition={{ duration: 0.26, ease: [0.3, 0.21, 0.3, 1.76] }}
      >
        <circle cx="12" cy="12" r="12" className="fill-success-soft" />
        <path
          d="M7 12.5l3.5 3.5 6.5-7.5"
          pathLength="1"
          className="welcome-check"
          fill="none"
          stroke="currentColor"
          strokeWidth="2.4"
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      </motion.svg>
      {t('auth.code.welcome')}
    </span>
  )
}
