import type { StoreApi } from 'zustand/vanilla'
import type { DesignElement } from '../../document/records.ts'
import type { Gesture, OpenDesign } from './designState.ts'
import { NO_OBJECTS } from './initialState.ts'

/**
 * Actions for gestures on the canvas, such as dragging an object. The document only changes when a
 * gesture ends.
 */
export function createGestureActions(store: StoreApi<OpenDesign>) {
  const endGesture = () => endOrCancelGesture('end')

  function endOrCancelGesture(outcome: 'end' | 'cancel') {
    const { gesture } = store.getState()
    if (!gesture) return
    // Reset this first, because the gesture's handlers may call `endGesture` again.
    store.setState({ gesture: null })
    if (outcome === 'end') gesture.end()
    else gesture.cancel()
    store.setState({ liveObjects: NO_OBJECTS })
  }

  return {
    /**
     * Starts a gesture. An earlier one ends first. The gesture also ends if the user undoes a step
     * or switches to another page, section or tool, and it's canceled if a design is opened or
     * closed. Before any other change or a save, call `endGesture`.
     */
    beginGesture(gesture: Gesture) {
      endGesture()
      store.setState({ gesture })
    },
    /**
     * Until the gesture ends, displays these changed versions of objects instead of the versions in
     * the document.
     */
    showLiveObjects: (objects: readonly DesignElement[]) =>
      store.setState({ liveObjects: new Map(objects.map((object) => [object.id, object])) }),
    /** Ends the gesture and applies its result to the document. */
    endGesture,
    cancelGesture: () => endOrCancelGesture('cancel'),
  }
}
