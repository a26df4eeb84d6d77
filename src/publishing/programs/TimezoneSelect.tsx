import { useState } from 'react'
import { SelectField, TextField } from '../../kit/ui/index.ts'
import { createSearchMatcher } from '../../lib/text.ts'
import { formatTimeZoneName } from '../../lib/time.ts'
import { findUsTimeZone, US_TIME_ZONES } from './usZones.ts'

interface TimezoneSelectProps {
  value: string
  /** Additional time zones for the search, for example those that the service supports. */
  zones?: readonly string[]
  onChange: (zone: string) => void
  disabled?: boolean
  /** The name by which the assistant refers to this field. */
  assistantFieldName?: string
  /** Class name for each of the component's fields. */
  className?: string
}

const OTHER = '__other'

/**
 * Field for the time zone of a schedule. Lists US time zones first, and has a search for all
 * others.
 */
export function TimezoneSelect(props: TimezoneSelectProps) {
  const { value, zones = [], onChange, disabled, assistantFieldName: field, className } = props
  /** Null while the search for other time zones is closed. */
  const [search, setSearch] = useState<string | null>(null)
  const selectTimezone = (zone: string) => {
    setSearch(null)
    onChange(zone)
  }
  const usTimeZone = findUsTimeZone(value)
  return (
    <>
      <SelectField
        label="Calendar timezone"
        required
        className={className}
        disabled={disabled}
        assistantFieldName={field}
        value={search === null ? value : OTHER}
        options={[
          ...US_TIME_ZONES.map((zone) => ({
            // A time zone can have several names. Keep the stored one, so that the value doesn't
            // change.
            value: zone === usTimeZone ? value : zone.id,
            label: zone.label,
          })),
          ...(value && !usTimeZone ? [{ value, label: formatTimeZoneName(value) }] : []),
          { value: OTHER, label: 'Other time zones…' },
        ]}
        onChange={(zone) => (zone === OTHER ? setSearch('') : selectTimezone(zone))}
        help="Daylight saving adjusts automatically where applicable."
      />
      {search !== null && (
        <>
          <TextField
            type="search"
            label="Find another time zone"
            placeholder="City or region"
            className={className}
            disabled={disabled}
            value={search}
            onChange={setSearch}
          />
          <SelectField
            label="Other time zones"
            className={className}
            disabled={disabled}
            value={value}
            options={searchTimeZones(search, value, zones).map((zone) => ({
              value: zone,
              label: formatTimeZoneName(zone),
            }))}
            onChange={selectTimezone}
          />
        </>
      )}
    </>
  )
}

/** Returns the time zones that match the search, and always the selected one. */
export function searchTimeZones(
  search: string,
  selectedZone: string,
  zones: readonly string[],
): string[] {
  const isFound = createSearchMatcher(search)
  return [...new Set([selectedZone, 'UTC', ...zones, ...US_TIME_ZONES.map(({ id }) => id)])]
    .filter((zone) => zone !== '' && (zone === selectedZone || isFound(zone.replaceAll('_', ' '))))
    .toSorted()
}
