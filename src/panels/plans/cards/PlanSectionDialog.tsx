import { useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import {
  EditFormDialog,
  HelpTrigger,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { getSectionRequestBuilder, type SectionInput } from '../changes/nodeRequests.ts'
import { collectDescendantIds, findPlanNode, flattenPlanTree } from '../nodes.ts'
import type { PlanNode } from '../treeRecords.ts'
import { getEntryTypeOptions, getPlanTree, type OpenedPlan } from '../useOpenedPlan.ts'

interface SectionDialogProps {
  openedPlan: OpenedPlan
  /** The section to edit, or null to add one. */
  section: PlanNode | null
  onClose: () => void
  toast: (text: string) => void
}

/** Dialog for adding a section to a plan, or editing an existing one. */
export function PlanSectionDialog(props: SectionDialogProps) {
  const { openedPlan, section: openedSection, onClose, toast } = props
  const tree = getPlanTree(openedPlan)
  /** Id of the section. Empty until a new one has been saved. */
  const [sectionId, setSectionId] = useState(openedSection?.id ?? '')
  // Saving overwrites all fields, so start with the latest version of the section. Otherwise, saving
  // would undo changes that someone else has made since the dialog was opened.
  const section = findPlanNode(tree, sectionId) ?? openedSection
  const savedValues = {
    title: section?.title ?? '',
    entryType: section?.entry_type || 'generic',
    parentId: section?.parent_id ?? '',
    body: section?.body ?? '',
  }
  const form = useForm(
    savedValues,
    async (values) => {
      const title = values.title.trim()
      const savedId = await saveSection(openedPlan, {
        id: sectionId,
        title,
        entryType: values.entryType,
        body: values.body.trim(),
        parentId: values.parentId || null,
      })
      // The dialog stays open if the user has typed more during the save. The next save then has to
      // update the new section instead of adding another one.
      setSectionId(savedId)
      toast(`${sectionId ? 'Updated' : 'Added'} section “${title}”.`)
      return values
    },
    { checks: { title: 'Section name is required.' }, onSaved: onClose },
  )
  const saveLabel = section ? 'Save Section' : 'Add Section'
  /** The assistant knows the fields by names that start with "canonicalSectionEditor." */
  const getFieldProps = (name: keyof typeof savedValues) => ({
    ...form.field(name),
    assistantFieldName: `canonicalSectionEditor.${name}`,
  })
  return (
    <EditFormDialog
      form={form}
      title={section ? 'Edit Section' : 'Add Section'}
      saveLabel={form.saving ? 'Saving…' : saveLabel}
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
        options={getParentOptions(tree, section)}
        {...getFieldProps('parentId')}
      />
      <TextAreaField label="Description (optional)" {...getFieldProps('body')} />
    </EditFormDialog>
  )
}

/** Returns the places to which a section can be moved. It can't be moved into itself. */
function getParentOptions(tree: readonly PlanNode[], section: PlanNode | null) {
  const excludedIds = new Set(section ? [section.id, ...collectDescendantIds(section)] : [])
  const parentSections = flattenPlanTree(tree)
    .filter(({ kind, id }) => kind === 'section' && !excludedIds.has(id))
    .map(({ id, title, parent_id }) => {
      const parent = parent_id ? findPlanNode(tree, parent_id) : null
      return { value: id, label: parent ? `${parent.title} / ${title}` : title }
    })
  return [{ value: '', label: 'Top level' }, ...parentSections]
}

/** Adds or updates a section, and returns its id. */
async function saveSection({ sendChange }: OpenedPlan, section: SectionInput): Promise<string> {
  const { newId } = await sendChange({
    retryKey: ['save section', section],
    isAddition: !section.id,
    buildRequest: getSectionRequestBuilder(section),
    errorMessage: 'Failed to save the section.',
  })
  return section.id || newId
}
