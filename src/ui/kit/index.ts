// The kit's public interface: its own names, the animation components and the icon set.
export * from 'lucide-react'
export { usePrefersReducedMotion as useReducedMotion } from '#/core/device/mediaQueries'
export { AnimatePresence } from './moving/AnimatePresence'
export { animate } from './moving/animate'
export { motion } from './moving/motion'
export { useMotionValue, useMotionValueEvent, useSpring, useTransform } from './moving/useMotionValue'
export * from './names'
/** The whole kit as one object. */
export * as kit from './names'
// Some icons have these names too. Named exports take precedence, so these are the kit's own.
export { Badge, Bone, QrCode, Sheet } from './names'
export * from './screenPieces'
