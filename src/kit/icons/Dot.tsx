import { createLucideIcon } from 'lucide-react'

/** The one filled drawing: it marks a state by its colour, where an outline would look empty. */
export const Dot = createLucideIcon('dot', [
  ['circle', { cx: 12, cy: 12, r: 5, fill: 'currentColor', key: 'dot' }],
])
