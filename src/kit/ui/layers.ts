import { useEffect, useEffectEvent } from 'react'

/** What lies over the page: a panel, a menu, a dialog. */
export interface Layer {
  /** Escape was pressed while this layer was the top one. */
  onEscape: () => void
  /** A dialog opened modally: all else on the page is inert, so what opens next is drawn in here. */
  modal?: HTMLDialogElement
}

export interface LayerStack {
  /** Puts a layer on top; the result takes it away again. */
  add(layer: Layer): () => void
  isTop(layer: Layer): boolean
  /** Where something that opens now has to be drawn so that it can be used. */
  host(): HTMLElement
}

export function createLayerStack(view: Window): LayerStack {
  let layers: Layer[] = []
  const onKeyDown = (event: KeyboardEvent) => {
    const top = layers.at(-1)
    if (!top || event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return
    // Left to the browser, Escape would also close the dialog that lies below.
    event.preventDefault()
    top.onEscape()
  }
  return {
    add(layer) {
      if (layers.length === 0) view.addEventListener('keydown', onKeyDown)
      layers = [...layers, layer]
      return () => {
        layers = layers.filter((other) => other !== layer)
        if (layers.length === 0) view.removeEventListener('keydown', onKeyDown)
      }
    },
    isTop: (layer) => layers.at(-1) === layer,
    host: () => layers.findLast((layer) => layer.modal)?.modal ?? view.document.body,
  }
}

let shared: LayerStack | undefined
/** The page has one stack: whoever takes Escape by itself takes it from the layer on top. */
export const pageLayers = (): LayerStack => (shared ??= createLayerStack(window))

/** Holds a place in the stack while `open`. */
export function useLayer(open: boolean, onEscape: () => void): void {
  const escape = useEffectEvent(onEscape)
  useEffect(() => (open ? pageLayers().add({ onEscape: () => escape() }) : undefined), [open])
}
