import type { ComponentProps } from 'react'
import { toHexRgb } from '../../../lib/colours.ts'
import { TextField } from './TextField.tsx'

type ColourFieldProps = Omit<ComponentProps<typeof TextField>, 'type'>

/** Tells each colour that the pointer passes on its way, as "#rrggbb". */
export const ColourField = ({ value, ...field }: ColourFieldProps) => (
  <TextField {...field} type="color" value={toHexRgb(value, '#000000')} />
)
