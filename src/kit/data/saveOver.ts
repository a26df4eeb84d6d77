/**
 * For a service that takes whole records: reads the record anew and lays only what was changed over
 * it, so that what others have saved meanwhile stays. Where a field holds a list that several people
 * change, `changed` is a function that gets the record as it is now.
 */
export async function saveOver<Whole extends object, Answer>(
  read: () => Promise<Whole>,
  changed: Partial<Whole> | ((now: Whole) => Partial<Whole>),
  write: (whole: Whole) => Promise<Answer>,
): Promise<Answer> {
  const now = await read()
  return write({ ...now, ...(typeof changed === 'function' ? changed(now) : changed) })
}
