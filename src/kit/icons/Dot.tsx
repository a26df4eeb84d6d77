import { createLucideIcon } from 'lucide-react'

/** The only filled icon: it marks a state by its color, and an outline would look empty. */
export const Dot = createLucideIcon('dot', [
  ['circle', { cx: 12, cy: 12, r: 5, fill: 'currentColor', key: 'dot' }],
])
