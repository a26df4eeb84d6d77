import type { ComponentProps } from 'react'
import { toHexRgb } from '../../../lib/colors.ts'
import { TextField } from './TextField.tsx'

type ColorFieldProps = Omit<ComponentProps<typeof TextField>, 'type'>

/**
 * Selects a color. `onChange` is called for every color that the pointer passes, with a value such
 * as "#rrggbb".
 */
export const ColorField = ({ value, ...field }: ColorFieldProps) => (
  <TextField {...field} type="color" value={toHexRgb(value, '#000000')} />
)
