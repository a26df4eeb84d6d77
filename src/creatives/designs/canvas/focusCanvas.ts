/** Lets the keys act on the canvas, once it is drawn. */
export const focusCanvas = () =>
  requestAnimationFrame(() =>
    document.querySelector<SVGElement>('[data-qv-canvas]')?.focus({ preventScroll: true }),
  )
