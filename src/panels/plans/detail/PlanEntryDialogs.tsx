/*
 * Maps the `type` of the open dialog to the component that renders it. The props other than
 * `activeDialog` (the opened plan, the toast function and the close callback) go unchanged to
 * whichever dialog is chosen, so a new kind of dialog needs a member in the union, a case in the
 * switch and a component that accepts these props.
 */
import type { ShowToast } from '../../../kit/ui/index.ts'
import { AddExistingEntryDialog } from '../cards/AddExistingEntryDialog.tsx'
import { DeleteNodeDialog } from '../cards/DeleteNodeDialog.tsx'
import { MoveEntryDialog } from '../cards/MoveEntryDialog.tsx'
import { PlanSectionDialog } from '../cards/PlanSectionDialog.tsx'
import { ComponentAttachDialog } from '../editor/ComponentAttachDialog.tsx'
import type { PlanItem } from '../entryRecords.ts'
import type { PlanNode } from '../treeRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'

/** The dialog that is open, and what it changes. */
export type PlanEntryDialog =
  /** Adds a section if `node` is null. */
  | { type: 'section'; node: PlanNode | null }
  | { type: 'move' | 'delete'; node: PlanNode }
  | { type: 'component'; item: PlanItem }
  | { type: 'existing' }

interface PlanEntryDialogsProps {
  activeDialog: PlanEntryDialog
  openedPlan: OpenedPlan
  toast: ShowToast
  onClose: () => void
}

/** The dialogs for adding, moving and deleting entries of a plan. */
export function PlanEntryDialogs({ activeDialog, ...dialogProps }: PlanEntryDialogsProps) {
  // Each case narrows `activeDialog`, which is what makes `node` or `item` available. In the
  // section case, `node` may still be null.
  switch (activeDialog.type) {
    case 'section':
      return <PlanSectionDialog {...dialogProps} section={activeDialog.node} />
    case 'move':
      return <MoveEntryDialog {...dialogProps} node={activeDialog.node} />
    case 'delete':
      return <DeleteNodeDialog {...dialogProps} node={activeDialog.node} />
    case 'component':
      return <ComponentAttachDialog {...dialogProps} item={activeDialog.item} />
    case 'existing':
      return <AddExistingEntryDialog {...dialogProps} />
  }
}
