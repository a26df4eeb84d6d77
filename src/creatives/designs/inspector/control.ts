import type { DesignElement } from '../../document/records.ts'

/** Props of all controls for the selected object. */
export interface ControlProps<Kind extends DesignElement = DesignElement> {
  object: Kind
  disabled: boolean
  /**
   * Changes properties of the object. Consecutive changes with the same `undoStep`, such as "font
   * size", are undone together.
   */
  onChange: (part: Partial<Kind>, undoStep?: string) => void
}

/**
 * Rounds a size or position to two decimals, because dragging an object results in long fractions.
 */
export const roundToTwoDecimals = (value: number): number => Math.round(value * 100) / 100
