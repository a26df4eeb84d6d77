import { logIgnoredEvent } from './logIgnoredEvent.ts'
import { isInCoveredOrClosingPanel } from './panelStack.ts'
import { isDoubleTap } from './ignoreDoubleClicksOnChangedControls.ts'
import { TEXT_FIELDS } from './focus.ts'

/** Something that covers the page: a panel, a menu or a dialog. */
export interface Layer {
  /** Called when Escape is pressed while this layer is on top. */
  onEscape: () => void
  /**
   * The element of the layer. A click in it doesn't count as outside of the layers below, so a
   * popup never closes its opener.
   */
  element?: HTMLElement | null
  /** The element that contains the layer, if a panel can cover it. Hidden layers aren't closed. */
  container?: Element | null
  /** The button that opens and closes the layer. */
  anchor?: HTMLElement | null
  onClickOutside?: () => void
  /**
   * Whether the layer dims the rest of the page. A click there only closes the layer, except in the
   * page's header and in text fields.
   */
  dimsPage?: boolean
  /** Whether the layer is a modal dialog. The rest of the page is then inert. */
  isModal?: boolean
}

export interface LayerStack {
  /** Adds a layer on top, and returns a function that removes it. */
  add(layer: Layer): () => void
  /** Returns all visible layers, with the top one last. */
  getVisibleLayers(): Layer[]
  /** Returns the top visible layer, which handles Escape. */
  getTopLayer(): Layer | undefined
  /**
   * Returns the element in which popups and toasts have to render: the top modal dialog, because
   * everything outside of it is inert, or else the page.
   */
  getHostElement(): HTMLElement
  /**
   * Calls `listener` when a layer is added or removed, for elements that stay on the page and have
   * to move to the new `getHostElement`.
   */
  subscribe(listener: () => void): () => void
}

function createLayerStack(view: Window): LayerStack {
  let layers: readonly Layer[] = []
  const listeners = new Set<() => void>()

  const handleKeyDown = (event: KeyboardEvent) => {
    const layer = event.key === 'Escape' && !event.defaultPrevented && getTopLayer()
    if (!layer) return
    // By default, Escape would also close the dialog below.
    event.preventDefault()
    layer.onEscape()
  }
  const handlePointerDown = (event: PointerEvent) => {
    for (const layer of layers.toReversed()) {
      if (!layer.element || isTargetInLayer(layer, event.target as Node)) return
      // After a touch, only ignore the click if the layer has the focus. Hints that have opened
      // automatically don't have it, and must not block other clicks.
      const isTouched =
        event.pointerType === 'touch' && layer.element.contains(document.activeElement)
      // The second click of a double click is meant for the dimmed area, too.
      if (layer.dimsPage)
        ignoreNextClick(view, CLICKABLE_WHILE_DIMMED, (next) => !isDoubleTap(event, next))
      else if (isTouched && layer.onClickOutside) ignoreNextClick(view, CLICKABLE_WHILE_MENU_OPEN)
      layer.onClickOutside?.()
    }
  }
  const getVisibleLayers = () =>
    layers.filter(({ container: ground }) => !ground || !isInCoveredOrClosingPanel(ground))
  const getTopLayer = () => getVisibleLayers().at(-1)

  const setLayersAndNotifyListeners = (newLayers: readonly Layer[]) => {
    layers = newLayers
    for (const listener of listeners) listener()
  }
  const addKeyAndPointerListeners = () => {
    view.addEventListener('keydown', handleKeyDown)
    view.addEventListener('pointerdown', handlePointerDown, true)
  }
  const removeListeners = () => {
    view.removeEventListener('keydown', handleKeyDown)
    view.removeEventListener('pointerdown', handlePointerDown, true)
  }

  return {
    add(layer) {
      if (layers.length === 0) addKeyAndPointerListeners()
      setLayersAndNotifyListeners(insertLayerBeforeNestedLayers(layers, layer))
      return () => {
        setLayersAndNotifyListeners(layers.filter((other) => other !== layer))
        if (layers.length === 0) removeListeners()
      }
    },
    getVisibleLayers,
    getTopLayer,
    getHostElement: () => layers.findLast((layer) => layer.isModal)?.element ?? view.document.body,
    subscribe(listener) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  }
}

/** The controls that still work while the page is dimmed. */
const CLICKABLE_WHILE_DIMMED = `#qv-app-header button, ${TEXT_FIELDS}`
/** The controls that a tap still clicks while a menu is open. */
const CLICKABLE_WHILE_MENU_OPEN = `${CLICKABLE_WHILE_DIMMED}, [aria-haspopup], [type="submit"]:not(.qv-composer-send), select`

/**
 * On phones, there is hardly any space next to a menu without a button or a row, so the tap that
 * closes the menu clicks nothing else. Clicks without `detail` come from the keyboard or a screen
 * reader.
 */
function ignoreNextClick(
  view: Window,
  allowedControls: string,
  shouldStopIgnoring: (event: PointerEvent) => boolean = () => true,
): void {
  const controller = new AbortController()
  const captureOptions = { capture: true, signal: controller.signal }
  const handleClick = (event: MouseEvent) => {
    if (event.detail === 0 || (event.target as Element).closest(allowedControls)) return
    event.preventDefault()
    event.stopImmediatePropagation()
    logIgnoredEvent(event, ignoreNextClick, 'it only closes the open menu, panel or dialog')
  }
  const handlePointerDown = (press: PointerEvent) => {
    if (shouldStopIgnoring(press)) controller.abort()
  }
  view.addEventListener('click', handleClick, captureOptions)
  view.addEventListener('pointerdown', handlePointerDown, captureOptions)
}

const isTargetInLayer = ({ element, anchor }: Layer, target: Node) =>
  Boolean(element?.contains(target) || anchor?.contains(target))

/** Adds a layer on top, but below the layers inside it, because React mounts those first. */
function insertLayerBeforeNestedLayers(layers: readonly Layer[], layer: Layer): readonly Layer[] {
  const inner = layers.findIndex((other) => other.element && layer.element?.contains(other.element))
  return inner < 0 ? [...layers, layer] : layers.toSpliced(inner, 0, layer)
}

let pageStack: LayerStack | undefined

/**
 * Returns the page's only stack of layers. Don't handle Escape elsewhere, because only the top
 * layer may react to it.
 */
export const getPageLayerStack = (): LayerStack => (pageStack ??= createLayerStack(window))
