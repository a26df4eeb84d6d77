/**
 * Returns whether a period, such as an appointment, can end at this time. If it starts at 10:00, it
 * can't end at 8:30 on the same day. But it can end at 9:30: an end up to an hour before the start is
 * possible, because the user may be about to change the start, too.
 */
export function canPeriodEndAt(
  endDate: string | null,
  endTime: string,
  periodStart: string,
): boolean {
  const [startDate, startTime] = periodStart.split('T')
  if (!startTime || startDate !== endDate) return true
  return parseInt(endTime) >= parseInt(startTime) - 1
}

/**
 * Returns whether a shop can close at this time in the morning. It's usually close to the previous
 * closing time.
 */
export function canCloseInMorningAt(
  closingTime: string,
  previousClosingTime: string,
  openingTime: string,
): boolean {
  if (!openingTime) return true
  // If a bar was open from 18:00 to 02:00, it can also close at 3:30 AM.
  if (previousClosingTime <= openingTime) return true
  // If an office was open from 09:00 to 12:00, it can also close at 11:30 AM, but not at 8:00 AM.
  if (previousClosingTime < '13:00') return closingTime > openingTime
  // If a shop was open from 09:00 to 17:00, it can't close in the morning.
  return false
}
