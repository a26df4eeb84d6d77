import { sameJsonContent } from '../../lib/sameJsonContent.ts'

/** What of the typed fields differs from the saved record. */
export const changedFields = <Values extends object>(
  typed: Partial<Values>,
  saved: Values,
): Partial<Values> =>
  Object.fromEntries(
    Object.entries(typed).filter(
      // A field that was emptied again says '' where the record says null.
      ([name, value]) => !sameJsonContent(value ?? '', saved[name as keyof Values] ?? ''),
    ),
  ) as Partial<Values>
