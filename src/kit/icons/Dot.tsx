import { createLucideIcon } from 'lucide-react'

/** Filled circle that shows a state by its color. All other icons are outlines. */
export const Dot = createLucideIcon('dot', [
  ['circle', { cx: 12, cy: 12, r: 5, fill: 'currentColor', key: 'dot' }],
])
