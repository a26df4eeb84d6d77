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
  /**
   * The element that contains the layer, if a panel can cover it. While this element is covered or
   * its panel is closing, Escape doesn't close the layer.
   */
  container?: Element | null
  /** The button that opens and closes the layer. */
  anchor?: HTMLElement | null
  onClickOutside?: () => void
  /**
   * Whether the layer dims the rest of the page. A click on the dimmed area closes the layer and
   * has no other effect, except on text fields and on the buttons in the page's header.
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
   * Calls `listener` when a layer is added or removed. Notices that stay on the page use this to
   * move into the element that `getHostElement` then returns.
   */
  subscribe(listener: () => void): () => void
}

function createLayerStack(view: Window): LayerStack {
  let layers: readonly Layer[] = []
  const listeners = new Set<() => void>()

  const passEscapeToTopLayer = (event: KeyboardEvent) => {
    const layer = event.key === 'Escape' && !event.defaultPrevented && getTopLayer()
    if (!layer) return
    // By default, Escape would also close the dialog below.
    event.preventDefault()
    layer.onEscape()
  }
  const closeLayersOnClickOutside = (event: PointerEvent) => {
    for (const layer of layers.toReversed()) {
      if (!layer.element || isTargetInLayer(layer, event.target as Node)) return
      // A touch outside closes the layer. Ignore the click that follows, but only if the layer had
      // the focus. Hints that have opened automatically don't have it, and must not block clicks.
      const isTouched =
        event.pointerType === 'touch' && layer.element.contains(document.activeElement)
      // A click on the dimmed page only closes the layer. Also ignore the second click of a double
      // click, which would otherwise hit the control below the pointer.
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
    view.addEventListener('keydown', passEscapeToTopLayer)
    view.addEventListener('pointerdown', closeLayersOnClickOutside, true)
  }
  const removeKeyAndPointerListeners = () => {
    view.removeEventListener('keydown', passEscapeToTopLayer)
    view.removeEventListener('pointerdown', closeLayersOnClickOutside, true)
  }

  return {
    add(layer) {
      if (layers.length === 0) addKeyAndPointerListeners()
      setLayersAndNotifyListeners(insertLayerBeforeNestedLayers(layers, layer))
      return () => {
        setLayersAndNotifyListeners(layers.filter((other) => other !== layer))
        if (layers.length === 0) removeKeyAndPointerListeners()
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
/**
 * Controls that react even to the tap that closes an open menu. All other controls ignore that tap.
 */
const CLICKABLE_WHILE_MENU_OPEN = `${CLICKABLE_WHILE_DIMMED}, [aria-haspopup], [type="submit"]:not(.qv-composer-send), select`

/**
 * Keeps the click that closes a menu, panel or dialog from also activating a control. On phones,
 * there is almost always a button or a row next to a menu, which the user doesn't want to click.
 * Clicks with a `detail` of 0 come from the keyboard or a screen reader, and aren't ignored.
 */
function ignoreNextClick(
  view: Window,
  allowedControlSelector: string,
  shouldStopIgnoring: (event: PointerEvent) => boolean = () => true,
): void {
  const controller = new AbortController()
  const captureOptions = { capture: true, signal: controller.signal }
  const handleClick = (event: MouseEvent) => {
    if (event.detail === 0 || (event.target as Element).closest(allowedControlSelector)) return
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

/**
 * Adds a layer above the existing ones, but below layers that are nested in it. Those are already
 * in the list, because React mounts children first.
 */
function insertLayerBeforeNestedLayers(layers: readonly Layer[], layer: Layer): readonly Layer[] {
  const inner = layers.findIndex((other) => other.element && layer.element?.contains(other.element))
  return inner < 0 ? [...layers, layer] : layers.toSpliced(inner, 0, layer)
}

let pageStack: LayerStack | undefined

/**
 * Returns the stack of all open panels, menus and dialogs on the page. Don't handle Escape
 * elsewhere, because only the top one may react to it.
 */
export const getPageLayerStack = (): LayerStack => (pageStack ??= createLayerStack(window))
