/*
 * Shows the inspector controls that place an object: numeric fields, one-click actions such as
 * duplicating or reordering, and buttons that move it to a page edge. The fields display the
 * object with the changes of a running drag, but a button first ends the gesture and then reads
 * the stored state again, so that it works on the final result. Changes go through the helpers for
 * the current page or the last selected object, and the components keep no state of their own.
 */
import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignStartHorizontal,
  AlignStartVertical,
  BringToFront,
  Copy,
  SendToBack,
  Trash2,
} from 'lucide-react'
import type { ReactElement } from 'react'
import { HintText, IconButton, NumberField, Section } from '../../../kit/ui/index.ts'
import { RANGES } from '../../document/limits.ts'
import type { DesignElement, DesignPage } from '../../document/records.ts'
import { useOpenDesignState, useStudio, type Studio } from '../../panel/useStudio.ts'
import { hasRoomForObjects, insertObjectCopies } from '../canvas/actions.ts'
import { SelectionAndSnappingControls } from '../canvas/SelectionAndSnappingControls.tsx'
import {
  changeLastSelectedObject,
  changePage,
  getLastSelectedObject,
  getLastSelectedObjectWithDragChanges,
  getCurrentPage,
} from '../session/objects.ts'
import { roundToTwoDecimals } from './control.ts'
import { NoObjectSelectedHint } from './NoObjectSelectedHint.tsx'
import './inspector.css'

/** Controls for the position, size and alignment of the selected objects. */
export function ArrangePane() {
  // Only the position controls need a selection. The alignment section stays visible without one.
  const isSelected = useOpenDesignState((state) => getLastSelectedObject(state) !== null)
  return (
    <>
      {isSelected ? <PositionAndSizeControls /> : <NoObjectSelectedHint />}
      <Section title="Align & space objects" initiallyOpen>
        <SelectionAndSnappingControls />
        <MoveToPageEdgeControls />
      </Section>
    </>
  )
}

/**
 * Each name serves as the label, the suffix of the assistant field name, the undo step and the
 * property to change, so it must be a numeric property of the object.
 */
const FIELDS = [
  { name: 'x', range: RANGES.position },
  { name: 'y', range: RANGES.position },
  { name: 'width', range: RANGES.size },
  { name: 'height', range: RANGES.size },
] as const

function PositionAndSizeControls() {
  const studio = useStudio()
  const { design } = studio
  // Includes the changes of a running drag, so that the numbers update during it.
  const object = useOpenDesignState(getLastSelectedObjectWithDragChanges)
  const readOnly = useOpenDesignState((state) => state.readOnly)
  // Asks for room for one more object, as duplicating adds exactly one.
  const isFull = useOpenDesignState((state) => !hasRoomForObjects(state, 1))
  // Guards against an object that is gone, and narrows the type for the code below.
  if (!object) return null
  // A locked object still shows its numbers, but they can't be changed.
  const disabled = readOnly || object.locked === true
  return (
    <Section title="Position & size" initiallyOpen>
      <div className="qv-control-pair">
        {FIELDS.map(({ name, range: [min, max] }) => (
          <NumberField
            key={name}
            label={name}
            assistantFieldName={`object_${name}`}
            min={min}
            max={max}
            step="any"
            valueIfEmpty={object[name]}
            checksRangeOnBlur
            value={roundToTwoDecimals(object[name])}
            disabled={disabled}
            onChange={(value: number) =>
              changeLastSelectedObject(design, { [name]: value }, { undoStep: name })
            }
          />
        ))}
        <NumberField
          label="Rotation"
          min={RANGES.rotation[0]}
          max={RANGES.rotation[1]}
          step="any"
          valueIfEmpty={0}
          checksRangeOnBlur
          value={roundToTwoDecimals(object.rotation ?? 0)}
          disabled={disabled}
          onChange={(rotation) =>
            changeLastSelectedObject(design, { rotation }, { undoStep: 'rotation' })
          }
        />
      </div>
      <div className="qv-control-icons">
        {ACTIONS.map(({ label, icon, run, createsObjects }) => (
          <IconButton
            key={label}
            icon={icon}
            label={label}
            disabled={disabled || (createsObjects === true && isFull)}
            onClick={() => {
              // Apply a running drag first, so that the action uses its result.
              design.endGesture()
              // The object from the render may contain drag changes that weren't stored yet.
              // Reordering and deleting compare by identity, so they need the object that is in
              // the page now.
              const page = getCurrentPage(design.getState())
              const selectedObject = getLastSelectedObject(design.getState())
              // The button reflects the last render, so the lock is checked again on the fresh
              // object.
              if (page && selectedObject && !selectedObject.locked)
                run(studio, selectedObject, page)
            }}
          />
        ))}
      </div>
    </Section>
  )
}

/**
 * One button of the action row. The handler makes sure that run gets an unlocked object and its
 * page.
 */
interface ObjectAction {
  label: string
  icon: ReactElement
  run: (studio: Studio, object: DesignElement, page: DesignPage) => void
  /** Whether the action creates an object. If so, it is disabled when the page is full. */
  createsObjects?: boolean
}

/** Actions for the selected object, such as duplicating it. */
const ACTIONS: readonly ObjectAction[] = [
  {
    label: 'Duplicate object',
    icon: <Copy />,
    createsObjects: true,
    // Leaves out the group id, so that the copy doesn't join the group of the original.
    run(studio, { group_id: _group, ...object }) {
      insertObjectCopies(studio, [object as DesignElement])
    },
  },
  {
    label: 'Center horizontally',
    icon: <AlignCenterVertical />,
    // Equal space on both sides: an object 200 wide on a page 1000 wide gets x = 400.
    run: ({ design }, { width }, page) =>
      changeLastSelectedObject(design, { x: (page.width - width) / 2 }),
  },
  {
    label: 'Center vertically',
    icon: <AlignCenterHorizontal />,
    run: ({ design }, { height }, page) =>
      changeLastSelectedObject(design, { y: (page.height - height) / 2 }),
  },
  {
    label: 'Send to back',
    icon: <SendToBack />,
    // The order of the elements is the stacking order, with the first one at the back.
    run: (studio, object) => reorderObject(studio, object, (others) => [object, ...others]),
  },
  {
    label: 'Bring to front',
    icon: <BringToFront />,
    run: (studio, object) => reorderObject(studio, object, (others) => [...others, object]),
  },
  {
    label: 'Delete object',
    icon: <Trash2 />,
    // Removes exactly this object by identity, then clears the selection so that it doesn't refer
    // to a deleted object.
    run({ design }, object) {
      changePage(design, (page) => ({
        ...page,
        elements: page.elements.filter((each) => each !== object),
      }))
      design.select([])
    },
  },
]

/**
 * Takes the object out and lets the callback put it back among the others, whose relative order
 * stays the same. Bringing b to the front turns [a, b, c] into [a, c, b].
 */
const reorderObject = (
  { design }: Studio,
  object: DesignElement,
  arrange: (others: DesignElement[]) => DesignElement[],
) =>
  changePage(design, (page) => ({
    ...page,
    elements: arrange(page.elements.filter((each) => each !== object)),
  }))

interface Edge {
  label: string
  icon: ReactElement
  /**
   * Returns only the coordinate that changes, so the object keeps its place along the other axis.
   */
  getPosition: (object: DesignElement, page: DesignPage, gap: number) => Partial<DesignElement>
}

const EDGES: readonly Edge[] = [
  {
    label: 'Left edge',
    icon: <AlignStartVertical />,
    getPosition: (_object, _page, gap) => ({ x: gap }),
  },
  {
    label: 'Right edge',
    icon: <AlignEndVertical />,
    // Subtracts the object's width because x is its left side. With a page of 1000, a width of 200
    // and a gap of 24, x becomes 776.
    getPosition: ({ width }, page, gap) => ({ x: page.width - width - gap }),
  },
  {
    label: 'Top edge',
    icon: <AlignStartHorizontal />,
    getPosition: (_object, _page, gap) => ({ y: gap }),
  },
  {
    label: 'Bottom edge',
    icon: <AlignEndHorizontal />,
    // The same calculation with heights, since y is the top side.
    getPosition: ({ height }, page, gap) => ({ y: page.height - height - gap }),
  },
]

/** Buttons that move the selected object to an edge of the page. */
function MoveToPageEdgeControls() {
  const { design } = useStudio()
  const { gap, maxGap, canMove } = useOpenDesignState((state) => {
    const page = getCurrentPage(state)
    const object = getLastSelectedObject(state)
    // Half of the shorter page side, rounded down: a page of 801 by 600 allows 300. Without a page
    // it is 0.
    const maxGap = page ? Math.floor(Math.min(page.width, page.height) / 2) : 0
    // The gap is limited for this page only, and the stored value stays as it is. A stored 400
    // acts as 300 here, but applies in full on a page that is large enough.
    return {
      maxGap,
      gap: Math.min(state.edgeGap, maxGap),
      canMove: !state.readOnly && object !== null && !object.locked,
    }
  })
  return (
    <>
      <NumberField
        label="Page edge spacing (px)"
        min={0}
        max={maxGap}
        step="any"
        valueIfEmpty={0}
        checksRangeOnBlur
        value={gap}
        onChange={design.setEdgeGap}
      />
      <HintText>
        Position the selected object inside the page edge. Text line spacing and background padding
        are in Object.
      </HintText>
      <div className="qv-control-icons">
        {EDGES.map(({ label, icon, getPosition }) => (
          <IconButton
            key={label}
            icon={icon}
            label={label}
            disabled={!canMove}
            onClick={() => {
              // Ends a running drag before the state is read, so that the position is calculated
              // from the object's final size.
              design.endGesture()
              const state = design.getState()
              const [object, page] = [getLastSelectedObject(state), getCurrentPage(state)]
              // Does nothing if the selection or the page has disappeared since the last render.
              if (object && page) changeLastSelectedObject(design, getPosition(object, page, gap))
            }}
          />
        ))}
      </div>
    </>
  )
}
