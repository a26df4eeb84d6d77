import { extractEmailAddresses } from '../../../lib/text.ts'
import type { WatchDraft, WatchTarget } from './watches.ts'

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

/**
 * Returns all targets of a watch, including one that is still in the input fields and hasn't been
 * added to the list.
 */
export const getWatchTargetsIncludingInput = ({
  targets,
  next_type,
  next_value,
}: WatchDraft): readonly WatchTarget[] => [
  ...targets,
  ...extractWatchTargetValues(next_value.trim(), next_type).map((target_value) => ({
    target_type: next_type,
    target_value,
  })),
]

/**
 * Extracts the email addresses, domains or names from the input, depending on the type of the watch
 * target. Users often paste contacts from an email app, such as "Dana Whitfield
 * <dana@whitfield.example>".
 */
function extractWatchTargetValues(input: string, targetType: string): readonly string[] {
  const parts = TARGET_EXTRACTORS[targetType]?.(input) ?? []
  return parts.length > 0 || !input ? parts : [input]
}

const TARGET_EXTRACTORS: Partial<Record<string, (copied: string) => readonly string[]>> = {
  exact_email: extractEmailAddresses,
  domain: (copied) => [
    ...new Set(extractEmailAddresses(copied).map((address) => address.replace(/^.*@/, ''))),
  ],
  // "Dana Whitfield" <dana@whitfield.example> → Dana Whitfield
  signature_name: (copied) => copied.match(/[^\s<>,;"][^<>]*?(?="?\s*<[^\s<>]+@)/g) ?? [],
}
