// The kit's public surface: its own names, the animation pieces, and the icon set.
export * from 'lucide-react'
export {
  AnimatePresence,
  animate,
  motion,
  useMotionTemplate,
  useMotionValue,
  useMotionValueEvent,
  useReducedMotion,
  useSpring,
  useTransform,
} from 'motion/react'
export * from './names'
/** The whole kit as one object. */
export * as kit from './names'
// Icons have these names too. Told apart, the kit's own win.
export { Badge, Bone, QrCode, Sheet } from './names'
export * from './screenPieces'
