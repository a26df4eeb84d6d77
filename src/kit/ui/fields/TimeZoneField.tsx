import { getTimeZones, formatTimeZoneName } from '../../../lib/time.ts'
import type { FieldLabelProps } from './Field.tsx'
import type { SelectProps } from './Select.tsx'
import { SelectField } from './SelectField.tsx'

type TimeZoneFieldProps = Partial<FieldLabelProps> &
  Omit<SelectProps<string>, 'required' | 'options'> & {
    /** The time zones to offer, if the service has its own list. */
    zones?: readonly string[] | undefined
  }

/** A list of time zones. The current value is kept even if it isn't available. */
export const TimeZoneField = ({ zones = getTimeZones(), ...rest }: TimeZoneFieldProps) => (
  <SelectField
    label="Time zone"
    {...rest}
    options={[...new Set([rest.value, 'UTC', ...zones])]
      .filter(Boolean)
      .toSorted()
      .map((zone) => ({ value: zone, label: formatTimeZoneName(zone) }))}
  />
)
