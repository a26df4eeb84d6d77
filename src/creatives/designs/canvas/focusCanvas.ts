import { expandAncestorsAndScroll } from '../../../kit/ui/index.ts'

/**
 * Focuses the canvas, so that its keyboard shortcuts work. Waits for the next frame, because the
 * canvas may not have rendered yet.
 */
export const focusCanvas = () =>
  requestAnimationFrame(() =>
    document.querySelector<SVGElement>('[data-qv-canvas]')?.focus({ preventScroll: true }),
  )

/**
 * Focuses the text field of the selected text and selects its content, so that typing replaces it.
 */
export const focusObjectTextField = () => focusField('object_text')

/**
 * Focuses the name field of the selected object and selects the name, so that typing replaces it.
 */
export const focusObjectNameField = () => focusField('object_name')

const focusField = (name: string) =>
  requestAnimationFrame(() => {
    const field = document.querySelector<HTMLInputElement>(`[data-panel-field="${name}"]`)
    expandAncestorsAndScroll(field)
    field?.select()
  })
