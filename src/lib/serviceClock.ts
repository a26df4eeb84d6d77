/** How far the service's clock is ahead of the device's, in milliseconds. */
let clockOffsetMs = 0

/**
 * Returns the current time of the service's clock, or converts `deviceTime` from the device's clock
 * to it. Use this when comparing dates from the service with the current time, because the device's
 * clock may be wrong.
 */
export const getServiceTime = (deviceTime = Date.now()): number => deviceTime + clockOffsetMs

/**
 * Updates `clockOffsetMs` from the `Date` header of a response. The service wrote the header
 * between `sentAt` and now, which limits the offset to a range. The known offset only changes if it
 * is outside this range, so slow responses don't make it less precise. Responses with an `Age` are
 * ignored, because they come from a cache.
 */
export function syncServiceClock({ headers }: Response, sentAt: number): void {
  const responseDate = Date.parse(headers.get('Date') ?? '')
  const isNew = !Number(headers.get('Age'))
  if (responseDate && isNew)
    clockOffsetMs = Math.min(
      Math.max(clockOffsetMs, responseDate - Date.now()),
      responseDate + 1000 - sentAt,
    )
}
