import type { ComponentProps } from 'react'
import { toHexRgb } from '../../../lib/colours.ts'
import { TextField } from './TextField.tsx'

type ColourFieldProps = Omit<ComponentProps<typeof TextField>, 'type'>

/** Reports every color that the pointer passes, as "#rrggbb". */
export const ColourField = ({ value, ...field }: ColourFieldProps) => (
  <TextField {...field} type="color" value={toHexRgb(value, '#000000')} />
)
