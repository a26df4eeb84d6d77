import { sameJsonContent } from '../../lib/sameJsonContent.ts'

/** Returns the fields whose input differs from the saved record. */
export const getChangedFields = <Values extends object>(
  input: Partial<Values>,
  saved: Values,
): Partial<Values> =>
  Object.fromEntries(
    Object.entries(input).filter(
      // Treat null and '' as equal, because an emptied field contains '' where the record has null.
      ([name, value]) => !sameJsonContent(value ?? '', saved[name as keyof Values] ?? ''),
    ),
  ) as Partial<Values>

export const omitFields = <Part extends object>(fields: Part, names: readonly string[]) =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => !names.includes(name))) as Part

export const pickFields = <Part extends object>(fields: Part, names: readonly string[]) =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => names.includes(name))) as Part
