/** A double click removes one thing, not also the next, which has taken its place. */
export const removeOnce =
  <Click extends { detail: number }>(remove: ((click: Click) => void) | undefined) =>
  (click: Click): void => {
    if (click.detail < 2) remove?.(click)
  }
