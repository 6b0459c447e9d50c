// The kit's public surface: its own names, the animation pieces, and the icon set.
export * from 'lucide-react'
export { usePrefersReducedMotion as useReducedMotion } from '#/core/device/mediaQueries'
export { AnimatePresence } from './moving/AnimatePresence'
export { animate } from './moving/animate'
export { motion } from './moving/motion'
export { useMotionValue, useMotionValueEvent, useSpring, useTransform } from './moving/useMotionValue'
export * from './names'
/** The whole kit as one object. */
export * as kit from './names'
// Icons have these names too. Told apart, the kit's own win.
export { Badge, Bone, QrCode, Sheet } from './names'
export * from './screenPieces'
