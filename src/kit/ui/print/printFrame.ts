/** Prints only the page in an iframe. Throws an error if it can't be printed. */
export function printFrame(frame: HTMLIFrameElement | null): void {
  const page = frame?.contentWindow
  if (!page) throw new Error('There’s nothing to print.')
  const { activeElement } = document
  try {
    page.focus()
    page.print()
  } finally {
    // Restore the focus after printing. Otherwise, Escape and all other keys would go to the page
    // in the iframe.
    if (activeElement instanceof HTMLElement) activeElement.focus()
  }
}
