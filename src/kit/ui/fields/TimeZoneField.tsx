import { timeZones, zoneLabel } from '../../../lib/time.ts'
import type { FieldWords } from './Field.tsx'
import type { SelectProps } from './Select.tsx'
import { SelectField } from './SelectField.tsx'

type TimeZoneFieldProps = Partial<FieldWords> &
  Omit<SelectProps<string>, 'required' | 'options'> & {
    /** The zones on offer, where the service names them. */
    zones?: readonly string[] | undefined
  }

/** Names of time zones; one that isn't on offer stays when it is the value. */
export const TimeZoneField = ({ zones = timeZones(), ...rest }: TimeZoneFieldProps) => (
  <SelectField
    label="Time zone"
    {...rest}
    options={[...new Set([rest.value, 'UTC', ...zones])]
      .filter(Boolean)
      .toSorted()
      .map((zone) => ({ value: zone, label: zoneLabel(zone) }))}
  />
)
