import type { WatchTarget } from './watches.ts'

export const TARGET_TYPES = [
  { value: 'exact_email', label: 'Exact email' },
  { value: 'domain', label: 'Domain' },
  { value: 'signature_name', label: 'Signature first + last name' },
  { value: 'phone', label: 'Phone' },
]

/** Returns a target with its type, such as "Domain: company.example". */
export function formatWatchTarget({ target_type: type, target_value: value }: WatchTarget) {
  const targetType = TARGET_TYPES.find((target) => target.value === type)
  // If the watched person or topic is a linked record, the value is only an id. Don't show it,
  // because the entry already has the record's name.
  return !targetType && /^\d+$/.test(value)
    ? `Saved ${type}`
    : `${targetType?.label ?? type}: ${value}`
}
