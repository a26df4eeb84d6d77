import { sameJsonContent } from '../../lib/sameJsonContent.ts'

/** The typed values that differ from the saved record. */
export const changedFields = <Values extends object>(
  typed: Partial<Values>,
  saved: Values,
): Partial<Values> =>
  Object.fromEntries(
    Object.entries(typed).filter(
      // An emptied field contains '' where the record has null.
      ([name, value]) => !sameJsonContent(value ?? '', saved[name as keyof Values] ?? ''),
    ),
  ) as Partial<Values>
