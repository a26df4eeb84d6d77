import type { DatePartOrder } from './typedDate.ts'

/**
 * Formats a date in the order that native fields use, for example "2026-12-22T08:30" as
 * "12/22/2026".
 */
export function formatDateInFieldOrder(dateOrDateTime: string, partOrder: DatePartOrder): string {
  const [year, month, day] = dateOrDateTime.split(/\D/)
  const valuesByPart: Record<string, string | undefined> = { year, month, day }
  return partOrder.flatMap((part) => valuesByPart[part] ?? []).join('/')
}
