/**
 * During development, explains in the console why a click or key has no effect, or a different one.
 * `guard` is the function that ignores or replaces the event.
 */
export function logIgnoredEvent(
  event: Event,
  guard: (...args: never[]) => unknown,
  reason: string,
): void {
  if (import.meta.env.DEV) console.info(`${guard.name} ignored "${event.type}": ${reason}`, event)
}
