/** Returns "12:00 AM" for 0 and "1:00 PM" for 13. */
export const hourLabel = (hour: number): string =>
  `${hour % 12 || 12}:00 ${hour < 12 ? 'AM' : 'PM'}`

/** Returns "needs attention" for "needs_attention". */
export const formatKeyAsWords = (key: string): string => key.replaceAll('_', ' ')

export const formatWithUnit = (value: string, unit: string): string =>
  unit ? `${value} ${unit}` : value

/** Returns "+2.5", "-0.457" or "0", with at most three decimals. */
export const formatChange = (change: number): string =>
  `${change > 0 ? '+' : ''}${Number(change.toFixed(3)) || 0}`
