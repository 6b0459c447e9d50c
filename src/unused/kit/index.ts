// The whole kit as one module: its own names, the animation components and the icon set.
export * from 'lucide-react'
export { usePrefersReducedMotion as useReducedMotion } from '#/core/device/mediaQueries'
export { AnimatePresence } from '#/ui/kit/animation/AnimatePresence'
export { animate } from '#/ui/kit/animation/animate'
export { motion } from '#/ui/kit/animation/motion'
export { useMotionValue, useMotionValueEvent, useSpring, useTransform } from '#/ui/kit/animation/useMotionValue'
export * from './names'
/** The whole kit as one object. */
export * as kit from './names'
// Some icons have these names too. Named exports take precedence, so these are the kit's own.
export { Badge, Bone, QrCode, Sheet } from './names'
