import type { ElementEffect } from './records.ts'

/** Returns an effect of this kind, such as a shadow, with its default values. */
export const defaultEffect = (kind: ElementEffect['kind']): ElementEffect => ({
  kind,
  color: '#243d39',
  strength: 0.65,
  blur: kind === 'glow' ? 10 : 4,
  thickness: 2,
  offset_x: 4,
  offset_y: 5,
  padding: 10,
})
