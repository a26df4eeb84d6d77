/** A double click removes one thing, not also the next, which has taken its place. */
export const removeOnce =
  (remove: () => void) =>
  ({ detail }: { detail: number }): void => {
    if (detail < 2) remove()
  }
