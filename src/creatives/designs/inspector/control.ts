import type { DesignElement } from '../../document/records.ts'
import type { ChangeOptions } from '../session/designState.ts'

/** Props of all controls for the selected object. */
export interface ControlProps<Kind extends DesignElement = DesignElement> {
  object: Kind
  disabled: boolean
  /** Changes properties of the object. */
  onChange: (part: Partial<Kind>, options?: ChangeOptions) => void
}

/**
 * Rounds a size or position to two decimals, because dragging an object results in long fractions.
 */
export const roundToTwoDecimals = (value: number): number => Math.round(value * 100) / 100
