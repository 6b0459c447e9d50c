// The whole kit as one module: its own names, the animation components and the icon set.
export * from 'lucide-react'
export { usePrefersReducedMotion as useReducedMotion } from '#/core/device/mediaQueries'
export { AnimatePresence } from '#/ui/kit/moving/AnimatePresence'
export { animate } from '#/ui/kit/moving/animate'
export { motion } from '#/ui/kit/moving/motion'
export { useMotionValue, useMotionValueEvent, useSpring, useTransform } from '#/ui/kit/moving/useMotionValue'
export * from './names'
/** The whole kit as one object. */
export * as kit from './names'
// Some icons have these names too. Named exports take precedence, so these are the kit's own.
export { Badge, Bone, QrCode, Sheet } from './names'
