export { AnimatedCollapse } from './AnimatedCollapse.tsx'
export { AnimatedDetails } from './AnimatedDetails.tsx'
