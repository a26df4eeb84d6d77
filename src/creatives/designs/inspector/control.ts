import type { DesignElement } from '../../document/records.ts'

/** What each control gets: it shows values of the selected object and tells others. */
export interface ControlProps<Kind extends DesignElement = DesignElement> {
  object: Kind
  disabled: boolean
  /**
   * Gives the object other values. What is typed or pulled names its step: "font size" as long as that
   * goes on.
   */
  onChange: (part: Partial<Kind>, step?: string) => void
}

/** Gestures leave long fractions behind, which nobody wants to read. */
export const tidy = (value: number): number => Math.round(value * 100) / 100
