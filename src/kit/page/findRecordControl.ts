export const CONTROLS = 'a[href], button, input, select, textarea, summary'

export const getControlsInside = (containerElement: Element | null | undefined): HTMLElement[] =>
  Array.from(containerElement?.querySelectorAll<HTMLElement>(CONTROLS) ?? [])

/**
 * Returns a function that finds a control of a record again, even if the record has moved to
 * another list. The record's element needs an attribute such as `data-qv-record="task 3"`.
 */
export function createRecordControlFinder(control: Element): () => HTMLElement | undefined {
  const row = control.closest('[data-qv-record]')
  const name = row?.getAttribute('data-qv-record')
  const index = getControlsInside(row).indexOf(control as HTMLElement)
  if (!name) return () => undefined
  return () =>
    getControlsInside(document.querySelector(`[data-qv-record="${CSS.escape(name)}"]`))[index]
}
