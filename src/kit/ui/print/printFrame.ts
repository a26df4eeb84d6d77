/** Prints a page within the page alone. Throws where nothing can be printed. */
export function printFrame(frame: HTMLIFrameElement | null): void {
  const page = frame?.contentWindow
  if (!page) throw new Error('There is no page to print.')
  const { activeElement } = document
  try {
    page.focus()
    page.print()
  } finally {
    // Else Escape and all other keys went to what is printed.
    if (activeElement instanceof HTMLElement) activeElement.focus()
  }
}
