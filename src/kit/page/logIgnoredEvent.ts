/**
 * During development, explains in the console why a click or key has no effect, or a different one.
 * `ignoringFunction` is the function that ignores or replaces the event.
 */
export function logIgnoredEvent(
  event: Event,
  ignoringFunction: (...args: never[]) => unknown,
  reason: string,
): void {
  if (import.meta.env.DEV)
    console.info(`${ignoringFunction.name} ignored "${event.type}": ${reason}`, event)
}
