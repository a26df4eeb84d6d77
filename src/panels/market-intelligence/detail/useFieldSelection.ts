/*
 * Keeps the selected field names in React state, grouped by the lead or contact they belong to, so
 * that one group can be cleared without the others.
 */
import { useState } from 'react'
import type { SaveKey } from './businessActionStores.ts'

/** Holds which fields of existing contacts and of the lead the user wants to update. */
export function useFieldSelection() {
  const [selectedFields, setSelectedFields] = useState<
    Readonly<Partial<Record<SaveKey, readonly string[]>>>
  >({})
  return {
    selectedFields,
    toggleField: (saveKey: SaveKey, field: string) =>
      setSelectedFields((current) => {
        // A missing entry counts as empty: toggling `email` gives `['email']`, and toggling it
        // again gives `[]`.
        const fields = current[saveKey] ?? []
        const newFields = fields.includes(field)
          ? fields.filter((other) => other !== field)
          : [...fields, field]
        return { ...current, [saveKey]: newFields }
      }),
    clearFieldsOf: (saveKey: SaveKey) => setSelectedFields(({ [saveKey]: _, ...others }) => others),
    clearAllFields: () => setSelectedFields({}),
  }
}
