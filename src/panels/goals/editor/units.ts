/**
 * Value of the unit field while the user has chosen to enter their own unit, but hasn't typed it
 * yet.
 */
export const CUSTOM_UNIT = 'custom'

const UNITS = [
  { value: '', label: 'Choose a unit' },
  { value: 'tasks', label: 'Tasks' },
  { value: 'deals', label: 'Deals' },
  { value: 'USD', label: 'Dollars (USD)' },
  { value: 'lbs', label: 'Pounds (lbs)' },
  { value: 'kg', label: 'Kilograms (kg)' },
  { value: 'mmHg', label: 'Pressure (mmHg)' },
  { value: 'hours', label: 'Hours' },
  { value: 'sessions', label: 'Sessions' },
  { value: 'percent', label: 'Percent' },
]

export const UNIT_OPTIONS = [...UNITS, { value: CUSTOM_UNIT, label: 'Custom unit' }]

export const isPredefinedUnit = (unit: string): boolean => UNITS.some(({ value }) => value === unit)
