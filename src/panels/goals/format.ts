/** Formats an hour from 0 to 23: "12:00 AM" for 0, "1:00 PM" for 13. */
export const hourLabel = (hour: number): string =>
  `${hour % 12 || 12}:00 ${hour < 12 ? 'AM' : 'PM'}`

/** Converts a key to words: "needs_attention" becomes "needs attention". */
export const formatKeyAsWords = (key: string): string => key.replaceAll('_', ' ')

export const formatWithUnit = (value: string, unit: string): string =>
  unit ? `${value} ${unit}` : value

/**
 * Formats the change of a value with its sign and at most three decimals, such as "+2.5", "-0.457"
 * or "0".
 */
export const formatSignedChange = (change: number): string =>
  `${change > 0 ? '+' : ''}${Number(change.toFixed(3)) || 0}`
