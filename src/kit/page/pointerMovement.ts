export type PointerPosition = Pick<MouseEvent, 'clientX' | 'clientY'>

/**
 * Maximum movement of the pointer during a click, in pixels. If it moves further, the user wants to
 * select text.
 */
export const MAX_CLICK_MOVEMENT = 8

/** Returns the distance in pixels. */
export const getPointerDistance = (one: PointerPosition, other: PointerPosition): number =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY)
