/** How far the service's clock is ahead of the device's, in milliseconds. */
let clockOffsetMs = 0

/**
 * Returns the service's time now, or at a `deviceTime` of the device's clock. Compare dates from the
 * service with it, because the device's clock may be wrong.
 */
export const getServiceTime = (deviceTime = Date.now()): number => deviceTime + clockOffsetMs

/**
 * Sets the service's clock by the `Date` header of a response, which was written between `sentAt`
 * and now. The known offset is kept if it agrees with that, so slow responses don't change it.
 * Responses with an `Age` are ignored, because they come from a cache.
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
