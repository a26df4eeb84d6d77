import { bringIntoView } from '../../../kit/ui/index.ts'

/** Lets the keys act on the canvas, once it is drawn. */
export const focusCanvas = () =>
  requestAnimationFrame(() =>
    document.querySelector<SVGElement>('[data-qv-canvas]')?.focus({ preventScroll: true }),
  )

/** Leads to the words of the selected text: what is typed next takes their place. */
export const focusWords = () => focusField('object_text')

/** Leads to the first field of the selected object. */
export const focusObjectFields = () => focusField('object_name')

const focusField = (name: string) =>
  requestAnimationFrame(() => {
    const field = document.querySelector<HTMLInputElement>(`[data-panel-field="${name}"]`)
    bringIntoView(field)
    field?.select()
  })
