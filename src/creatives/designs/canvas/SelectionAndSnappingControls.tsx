/*
 * Shows the switches for multiple selection and snapping, and adds actions for arranging,
 * grouping, copying and deleting once several objects are selected. The switches write options to
 * the design session, whose state then feeds their values back. The actions are carried out by
 * functions from elsewhere; this code decides when they are enabled, using checks on the same
 * state.
 */
import { Button, CheckboxField, HintText, SelectField, Toolbar } from '../../../kit/ui/index.ts'
import type { Alignment, Distribution } from '../../geometry/arrangement.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { getSelectedObjects } from '../session/objects.ts'
import {
  alignOrDistributeSelectedObjects,
  canEditSelectedObjects,
  deleteSelectedObjects,
  duplicateSelectedObjects,
  groupSelectedObjects,
  hasRoomForObjects,
  ungroupSelectedObjects,
} from './actions.ts'
import { CanvasShortcutsHelp } from './CanvasShortcutsHelp.tsx'

/**
 * Options for selecting and snapping objects on the canvas, and actions for several selected
 * objects.
 */
export function SelectionAndSnappingControls() {
  const { design } = useStudio()
  // The additional actions need at least two selected objects; with one or none, just the switches
  // and the help remain.
  const { selectsMany, snaps, hasSeveral } = useOpenDesignState((state) => ({
    selectsMany: state.selectsMany,
    snaps: state.snapsToObjects,
    hasSeveral: state.selected.length > 1,
  }))
  return (
    <div role="group" aria-label="Selection and snapping" className="qv-selection-controls">
      {hasSeveral && <MultiSelectionControls />}
      <div className="qv-selection-help">
        <CheckboxField
          label="Select multiple"
          value={selectsMany}
          onChange={(isOn) => design.setOptions({ selectsMany: isOn })}
        />
        <CanvasShortcutsHelp />
      </div>
      <CheckboxField
        label="Snap to edges & centers"
        value={snaps}
        onChange={(isOn) => design.setOptions({ snapsToObjects: isOn })}
      />
      <HintText>
        Shift-click, or enable Select multiple and tap layers. Alt-drag bypasses snapping. Drag a
        selection corner to scale multiple objects together, including text and strokes.
        Multi-object scaling always keeps proportions. Shift-drag snaps rotation or keeps
        single-object proportions. With the canvas focused, Esc deletes your selection; Undo brings
        it back. During a drag, Esc cancels the move.
      </HintText>
    </div>
  )
}

/**
 * The names serve as values and as labels, so "left" is listed as "Align left". Their order is the
 * order in the menu.
 */
const ALIGNMENTS: readonly Alignment[] = ['left', 'center', 'right', 'top', 'middle', 'bottom']
const DISTRIBUTIONS: readonly Distribution[] = ['horizontal', 'vertical']

/**
 * The first entry has an empty value and acts as the caption of the menu, since the select below
 * always has the value "".
 */
const ARRANGE_OPTIONS = [
  { value: '', label: 'Align / distribute…' },
  ...ALIGNMENTS.map((value) => ({ value, label: `Align ${value}` })),
  ...DISTRIBUTIONS.map((value) => ({ value, label: `Distribute ${value}` })),
] as const

/**
 * Reads the selection from the state on its own, so the parent doesn't have to pass it down.
 */
function MultiSelectionControls() {
  const studio = useStudio()
  const { design } = studio
  // `isProtected` is true as soon as one selected object is locked and just adds a word to the
  // status. Whether the buttons work depends on `canChange`. Duplicating also needs room for as
  // many objects again: with 3 selected, 3 more must fit.
  const { count, isProtected, canChange, canCopy } = useOpenDesignState((state) => ({
    count: state.selected.length,
    isProtected: getSelectedObjects(state).some(({ locked }) => locked),
    canChange: canEditSelectedObjects(state),
    canCopy: hasRoomForObjects(state, state.selected.length),
  }))
  // The select's value stays empty after a choice, so it works like a menu of commands and the
  // same alignment can be picked twice in a row. Picking the caption does nothing, because its
  // empty value is falsy.
  return (
    <>
      <p role="status">
        {count} selected{isProtected && ' · protected'}
      </p>
      <SelectField
        label="Align selected objects"
        value=""
        disabled={!canChange}
        onChange={(mode) => mode && alignOrDistributeSelectedObjects(design, mode)}
        options={ARRANGE_OPTIONS}
      />
      <Toolbar>
        <Button size="small" disabled={!canChange} onClick={() => groupSelectedObjects(design)}>
          Group
        </Button>
        <Button size="small" disabled={!canChange} onClick={() => ungroupSelectedObjects(design)}>
          Ungroup
        </Button>
        <Button
          size="small"
          disabled={!canChange || !canCopy}
          onClick={() => duplicateSelectedObjects(studio)}
        >
          Duplicate selection
        </Button>
        <Button size="small" disabled={!canChange} onClick={() => deleteSelectedObjects(design)}>
          Delete selection
        </Button>
      </Toolbar>
    </>
  )
}
