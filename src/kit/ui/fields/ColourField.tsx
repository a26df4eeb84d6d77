import type { ComponentProps } from 'react'
import { toHexRgb } from '../../../lib/colours.ts'
import { TextField } from './TextField.tsx'

type ColourFieldProps = Omit<ComponentProps<typeof TextField>, 'type'>

/**
 * Selects a color. `onChange` is called for every color that the pointer passes, with a value such
 * as "#rrggbb".
 */
export const ColourField = ({ value, ...field }: ColourFieldProps) => (
  <TextField {...field} type="color" value={toHexRgb(value, '#000000')} />
)
