import { bringIntoView } from '../../../kit/ui/index.ts'

/** Lets the keys act on the canvas, once it is drawn. */
export const focusCanvas = () =>
  requestAnimationFrame(() =>
    document.querySelector<SVGElement>('[data-qv-canvas]')?.focus({ preventScroll: true }),
  )

/** Leads to the words of the selected text: what is typed next takes their place. */
export const focusWords = () =>
  requestAnimationFrame(() => {
    const words = document.querySelector<HTMLTextAreaElement>('[data-panel-field="object_text"]')
    bringIntoView(words)
    words?.select()
  })
