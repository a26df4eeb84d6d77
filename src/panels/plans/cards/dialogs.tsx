/*
 * Provides the dialogs that add or edit a section, move an entry, and delete an entry, along with
 * helpers that read the tree and the entry types from an opened plan. The section and move dialogs
 * look up their record in the current tree on each render, and fall back to the one they were
 * opened with. Writes go through openedPlan.send with a request builder, and the success message
 * follows only after that has resolved.
 */
import { useState } from 'react'
import { useActionRunner, useForm } from '../../../kit/data/index.ts'
import {
  Button,
  DialogFooter,
  EditFormDialog,
  ErrorNotices,
  HelpTrigger,
  HintText,
  ModalDialog,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { DEFAULT_PLAN_ENTRY_TYPES } from '../kinds.ts'
import { collectDescendantIds, countNodeContents, findPlanNode, flattenPlanTree } from '../nodes.ts'
import { DeleteConfirmationDialog } from './DeleteConfirmationDialog.tsx'
import type { PlanNode } from '../records.ts'
import type { OpenPlan } from '../useOpenedPlan.ts'
import { moveNode, getNodeRemovalRequestBuilder, saveSection } from '../writes/canonical.ts'

interface DialogProps {
  openedPlan: OpenPlan
  onClose: () => void
  toast: (text: string) => void
}

/**
 * Returns an empty tree while the entries aren't loaded or have no view, so callers needn't check
 * for that.
 */
export const getPlanTree = ({ entries }: OpenPlan) => entries.data?.view?.tree ?? []

/**
 * An empty list of types counts as missing, too, because a length of 0 also selects the defaults.
 */
export const getPlanEntryTypes = ({ entries }: OpenPlan) =>
  entries.data?.view?.entry_types.length ? entries.data.view.entry_types : DEFAULT_PLAN_ENTRY_TYPES

export const getEntryTypeOptions = (openedPlan: OpenPlan) =>
  getPlanEntryTypes(openedPlan).map(({ type: value, label }) => ({ value, label }))

/** Dialog for adding a section to a plan, or editing an existing one. */
export function PlanSectionDialog(props: DialogProps & { section: PlanNode | null }) {
  const { openedPlan, onClose, toast } = props
  const tree = getPlanTree(openedPlan)
  // Empty for a new section until its first save. It's state rather than a constant, because a
  // successful save turns the dialog from adding into editing.
  const [id, setId] = useState(props.section?.id ?? '')
  // Use the latest version of the section, so that saving doesn't undo changes that someone else
  // has made since the dialog was opened.
  const section = findPlanNode(tree, id) ?? props.section
  // An empty entry_type becomes “generic”, too. The top level is an empty string here, because the
  // options of the select field have string values; saving turns it back into null.
  const savedValues = {
    title: section?.title ?? '',
    entryType: section?.entry_type || 'generic',
    parentId: section?.parent_id ?? '',
    body: section?.body ?? '',
  }
  const form = useForm(
    savedValues,
    async (values) => {
      const name = values.title.trim()
      const input = {
        ...values,
        id,
        title: name,
        body: values.body.trim(),
        parentId: values.parentId || null,
      }
      const save = saveSection(input)
      // The id of a new section is only handed to buildRequest, so it's kept here until the
      // request has succeeded.
      let addedId = ''
      // An existing section is sent as a value that is set, and a new one as an addition.
      await openedPlan.send({
        ...(id ? { sets: ['section', input] } : { adds: ['section', input] }),
        buildRequest(latestEntries, newId) {
          addedId = newId
          return save(latestEntries, newId)
        },
        errorMessage: 'Failed to save the section.',
      })
      // Runs only after a successful save, so a failed one is still an addition when it's tried
      // again. Without this, another save from the same dialog would add a second section. The
      // variable id keeps its old value in this function, so the message below still says “Added”
      // the first time.
      if (!id) setId(addedId)
      toast(`${id ? 'Updated' : 'Added'} section “${name}”.`)
      return values
    },
    { checks: { title: 'Section name is required.' }, onSaved: onClose },
  )
  // A section can't be placed inside itself or its descendants, as that would make the tree
  // circular. Nothing is excluded for a new section.
  const excluded = new Set(section ? [section.id, ...collectDescendantIds(section)] : [])
  const parents = flattenPlanTree(tree)
    .filter(({ kind, id }) => kind === 'section' && !excluded.has(id))
    .map(({ id, title, parent_id }) => {
      const parent = parent_id ? findPlanNode(tree, parent_id) : null
      // The title of the direct parent tells apart sections with the same name: “Roof” inside
      // “House” is listed as “House / Roof”.
      return { value: id, label: parent ? `${parent.title} / ${title}` : title }
    })
  const getFieldProps = (name: keyof typeof savedValues) => ({
    ...form.field(name),
    field: `canonicalSectionEditor.${name}`,
  })
  return (
    <EditFormDialog
      form={form}
      title={section ? 'Edit Section' : 'Add Section'}
      saveLabel={form.saving ? 'Saving…' : section ? 'Save Section' : 'Add Section'}
      canSave={form.values.title.trim() !== ''}
      onClose={onClose}
    >
      <TextField label="Section name" data-qv-focus-first="" {...getFieldProps('title')} />
      <SelectField
        label="Default entry type"
        options={getEntryTypeOptions(openedPlan)}
        beside={
          <HelpTrigger title="Default entry type">
            New entries in this section start with this type.
          </HelpTrigger>
        }
        {...getFieldProps('entryType')}
      />
      <SelectField
        label="Parent section"
        options={[{ value: '', label: 'Top level' }, ...parents]}
        {...getFieldProps('parentId')}
      />
      <TextAreaField label="Description (optional)" {...getFieldProps('body')} />
    </EditFormDialog>
  )
}

/**
 * Dialog for moving an entry, with everything nested inside it, to another section or entry of the
 * plan.
 */
export function MoveEntryDialog(props: DialogProps & { node: PlanNode }) {
  const { openedPlan, onClose, toast } = props
  const tree = getPlanTree(openedPlan)
  // Use the latest version, because someone else may have moved the entry since the dialog was
  // opened.
  const node = findPlanNode(tree, props.node.id) ?? props.node
  // An empty string stands for the top level, and is turned into null for the request.
  const current = node.parent_id ?? ''
  const [destination, setDestination] = useState(current)
  const action = useActionRunner()
  const descendantIds = collectDescendantIds(node)
  // The parent is needed for the options below. A log entry isn't a valid destination, so if the
  // entry is inside one, the select field would have no option for its current value. A disabled
  // option is added for this case.
  const parent = findPlanNode(tree, current)
  const destinations = flattenPlanTree(tree)
    .filter(({ id, kind, entry_type }) => {
      // Notes and log entries can't be chosen as destinations, and neither can the entry itself or
      // its descendants, since it would then be nested inside itself.
      const canContainEntries = kind !== 'note' && entry_type !== 'log_entry'
      return canContainEntries && id !== node.id && !descendantIds.has(id)
    })
    .map(({ id, title }) => ({ value: id, label: title }))
  const moveEntry = () =>
    action.run('move', async () => {
      // If this rejects, the two calls after it are skipped, so the dialog stays open with the
      // error and the chosen destination.
      await openedPlan.send({
        sets: ['move', node.id, destination],
        buildRequest: moveNode(node.id, destination || null),
        errorMessage: 'This entry could not be moved.',
        conflictMessage: 'The plan changed. Review the destination and try Move again.',
        reloadErrorMessage: 'The plan could not be refreshed. Check your connection and try again.',
      })
      toast('Entry moved. Its saved content has been kept.')
      onClose()
    })
  return (
    <ModalDialog
      title={`Move “${node.title || node.body}”`}
      backdropCloses={false}
      busy={action.busy}
      onClose={onClose}
    >
      <SelectField
        label="Move to"
        value={destination}
        onChange={setDestination}
        disabled={action.busy}
        options={[
          { value: '', label: 'Top level of this plan' },
          ...(parent?.entry_type === 'log_entry'
            ? [
                {
                  value: parent.id,
                  label: 'Current location (inside another entry)',
                  disabled: true,
                },
              ]
            : []),
          ...destinations,
        ]}
      />
      <HintText>
        Moves this entry and any entries inside it. Your text and saved details stay with it.
      </HintText>
      <ErrorNotices action={action} />
      <DialogFooter>
        <Button disabled={action.busy} onClick={onClose}>
          Cancel
        </Button>
        <Button
          tone="primary"
          busy={action.busy}
          disabled={destination === current}
          onClick={() => void moveEntry()}
        >
          {action.busy ? 'Moving…' : 'Move'}
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}

/**
 * Asks for confirmation before deleting a section or an entry of a plan, and says how many nested
 * entries are deleted with it.
 */
export function DeleteNodeDialog({
  openedPlan,
  node,
  onClose,
  toast,
}: DialogProps & { node: PlanNode }) {
  const action = useActionRunner()
  const { title, id, kind } = node
  const isSection = kind === 'section'
  // An entry without a title, such as a note that is only text, is named by its body.
  const name = title || node.body
  const deleteNode = () =>
    action.run('delete', name, async () => {
      // Sends only the id of the entry. The message and the closing wait for the result, so the
      // user can confirm again after an error.
      await openedPlan.send({
        sets: ['delete', id],
        buildRequest: getNodeRemovalRequestBuilder(id),
        errorMessage: 'Failed to delete the plan entry.',
      })
      toast(`Deleted “${name}” from the plan.`)
      onClose()
    })
  return (
    <DeleteConfirmationDialog
      title={`Delete “${name}”?`}
      confirmLabel={isSection ? 'Delete Section' : 'Delete Entry'}
      action={action}
      onConfirm={() => void deleteNode()}
      onClose={onClose}
    >
      <p>
        This removes the {isSection ? 'section' : 'entry'} from your plan.{' '}
        {getNestedEntriesWarning(node)}
        Linked calendar events, reminders, and documents are kept.
      </p>
    </DeleteConfirmationDialog>
  )
}

/**
 * Returns a warning for the dialog that deletes an entry, such as "It also removes 5 nested
 * entries. ". Returns an empty string if there are none.
 */
export function getNestedEntriesWarning(node: PlanNode): string {
  const { children } = countNodeContents(node)
  // The trailing space is part of the text, because JSX drops the line break between this sentence
  // and the next one in the dialog.
  return children > 0
    ? `It also removes ${formatCountWithNoun(children, 'nested entry', 'nested entries')}. `
    : ''
}
