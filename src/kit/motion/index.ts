export { AnimatedCollapse } from './AnimatedCollapse.tsx'
export { AnimatedDetails } from './AnimatedDetails.tsx'
export { ControlledDetails } from './ControlledDetails.tsx'
export { installDetailsMotion } from './details.ts'
export { finishHeightAnimations } from './height.ts'
export {
  scrollRecordDetailsIntoView,
  scrollOpenedElementIntoView,
} from './scrollOpenedElementIntoView.ts'
export { MenuMotion } from './MenuMotion.tsx'
export { MenuPages } from './MenuPages.tsx'
export { canAnimate, MENU_MOTION, prefersReducedMotion, getScrollBehavior } from './timing.ts'
export type { MenuDirection } from './timing.ts'
