import { createLucideIcon } from 'lucide-react'

/** Icon of a target with an arrow. The two rings have a gap for the arrow. */
export const Goal = createLucideIcon('goal', [
  ['path', { d: 'M20.5 10a9 9 0 1 1-6.5-6.5', key: 'outer' }],
  ['path', { d: 'M16.8 11a5 5 0 1 1-3.8-3.8', key: 'inner' }],
  ['circle', { cx: 12, cy: 12, r: 1, key: 'centre' }],
  ['path', { d: 'm12 12 9-9m-4 0h4v4', key: 'arrow' }],
])
