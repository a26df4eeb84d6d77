/*
 * Renders the part of the routine editor where documents, review depth, instructions and reviewer
 * tools are set for a comparison. The values live in the form of `routineStore`: the components
 * read them with `useRoutineFormFields` and write them back with `changeForm`. Adding, removing or
 * re-labelling a document goes through `changeComparedDocuments`, which passes the next list to
 * `getChangesToDocumentsAndTools` and applies the outcome as one form change. The tool field below
 * the list reads its values from the same form.
 */
import { useHasEverBeenTrue } from '../../../../kit/data/index.ts'
import { UiIcon } from '../../../../kit/icons/index.ts'
import {
  Button,
  HelpPopover,
  HintText,
  List,
  Notice,
  Row,
  Section,
  SegmentedControlField,
  Select,
  TextAreaField,
} from '../../../../kit/ui/index.ts'
import { useRoutineEditorData, useRoutineFormFields } from '../routineStoreHooks.ts'
import { DOCUMENT_ROLE_OPTIONS, NO_DOCUMENT, type DocumentBinding } from '../documents/binding.ts'
import { DocumentBindingPicker } from '../documents/DocumentBindingPicker.tsx'
import { EditorSection, type SharedEditorProps } from '../EditorSection.tsx'
import type { ComparedDocument } from '../form.ts'
import { RoutineToolPicker } from '../tools/RoutineToolPicker.tsx'
import { MAX_REVIEWER_TOOLS } from '../tools/selection.ts'
import { getChangesToDocumentsAndTools } from './suggestCompareTools.ts'

/**
 * `as const` keeps the values as the literals 'quick' and 'full' instead of `string`. The chosen
 * one is stored in the form as it is, and `createConformanceRequest` sends it as `review_depth`.
 */
const DEPTHS = [
  { value: 'quick', label: 'Quick screen' },
  { value: 'full', label: 'Full review' },
] as const

/** Lets the user choose the documents to compare, and how they are reviewed. */
export function CompareDocumentsSection({ routineStore, personaName }: SharedEditorProps) {
  // Only the two fields edited directly here; the list and the tool field read their own. Blank
  // instructions are allowed: `createConformanceRequest` trims them and falls back to the
  // routine's description.
  const { compare_review_depth, compare_user_instructions } = useRoutineFormFields(
    routineStore,
    'compare_review_depth',
    'compare_user_instructions',
  )
  return (
    <EditorSection title="Documents to compare">
      <HintText>
        Pick the documents this routine should compare. Mark exactly one as the{' '}
        <strong>target</strong> (the submittal being checked); the others are{' '}
        <strong>references</strong>. Each document gets its own review step; a final step compares
        the target against the references.
      </HintText>
      <ComparedDocumentList routineStore={routineStore} />
      <SegmentedControlField
        label="Review depth"
        options={DEPTHS}
        help={
          <HelpPopover expandsInPlace className="qv-auto-help">
            <p>
              Both presets perform the same complete analysis. Quick screen produces a one-page
              decision summary and clouds only nonconforming items; Full review shows the entire
              matrix.
            </p>
          </HelpPopover>
        }
        value={compare_review_depth}
        onChange={(depth) => routineStore.changeForm({ compare_review_depth: depth })}
      />
      <TextAreaField
        label="Your instructions (optional)"
        assistantFieldName="form.compare_user_instructions"
        rows={4}
        maxLength={4000}
        placeholder="Describe what you want checked, in your own words"
        help={`${personaName} keeps these words with the routine and uses them again whenever you run it.`}
        value={compare_user_instructions}
        onChange={(text) => routineStore.changeForm({ compare_user_instructions: text })}
      />
      <ComparisonToolsField routineStore={routineStore} personaName={personaName} />
      <h4>Output</h4>
      <HintText>
        A PDF report is saved to My Files automatically after each run, named &quot;
        {'{routine name} - {date}'}&quot;. The email notification links to it directly.
      </HintText>
    </EditorSection>
  )
}

/**
 * Rows are identified by `file_id` for the React key, for role changes and for removal, so an ID
 * may occur only once in the list. `appendDocumentIfMissing` keeps it so when documents are added.
 */
function ComparedDocumentList({ routineStore }: Pick<SharedEditorProps, 'routineStore'>) {
  const { compare_docs: documents } = useRoutineFormFields(routineStore, 'compare_docs')
  // Counted rather than assumed to be one, because each row's role can be changed freely. Removing
  // the target leaves 0, and marking a second document as target gives 2. Both cases only lead to
  // a notice; no role is corrected.
  const targetCount = documents.filter(({ role }) => role === 'target_submittal').length
  // Takes a function instead of a finished list, so that the next list is built from the form that
  // `changeForm` passes in. Building it from `documents` would use the list of the last render,
  // and could undo a change made since then.
  const changeComparedDocuments = (
    getNextDocuments: (current: readonly ComparedDocument[]) => readonly ComparedDocument[],
  ) =>
    routineStore.changeForm((form) =>
      getChangesToDocumentsAndTools(form, getNextDocuments(form.compare_docs)),
    )
  // Turns what the picker returns into a compared document. An empty name is replaced too, so a
  // file with ID 12 is then listed as "File #12" and its row and buttons still have a usable
  // label.
  const addDocument = ({ document_file_id: id, document_name: name }: DocumentBinding) => {
    // A binding without a file leaves the list as it is.
    if (!id) return
    changeComparedDocuments((current) =>
      appendDocumentIfMissing(current, id, name || `File #${id}`),
    )
  }
  // The notice and the empty text exclude each other: with no documents the target count is 0 as
  // well, but only the text is shown. The picker at the end always gets `NO_DOCUMENT`, because a
  // picked document goes straight into the list and the picker has no choice of its own to keep.
  return (
    <>
      {documents.length > 0 && targetCount !== 1 && (
        <Notice tone="warning">
          {targetCount === 0
            ? 'Pick exactly one document as the target submittal.'
            : `Only one document can be the target — you have ${targetCount}.`}
        </Notice>
      )}
      {documents.length === 0 && (
        <p>
          No documents added yet. Use the picker below to add at least 2 (one target + one or more
          references).
        </p>
      )}
      <List aria-label="Documents to compare">
        {documents.map(({ file_id, name, role }) => (
          <Row
            key={file_id}
            startContent="file"
            title={name}
            note={`File #${file_id}`}
            selected={role === 'target_submittal'}
          >
            <Select
              aria-label={`Role of ${name}`}
              // Agreed with the service, although it looks like code.
              assistantFieldName="d.role"
              options={DOCUMENT_ROLE_OPTIONS}
              value={role}
              onChange={(next) =>
                changeComparedDocuments((current) =>
                  current.map((document) =>
                    document.file_id === file_id ? { ...document, role: next } : document,
                  ),
                )
              }
            />
            <Button
              tone="quiet"
              size="small"
              aria-label={`Remove ${name}`}
              title="Remove this document"
              onClick={() =>
                changeComparedDocuments((current) =>
                  current.filter((document) => document.file_id !== file_id),
                )
              }
            >
              Remove
            </Button>
          </Row>
        ))}
      </List>
      <DocumentBindingPicker
        routineStore={routineStore}
        label={documents.length === 0 ? 'Add the first document' : 'Add another document'}
        showRole={false}
        binding={NO_DOCUMENT}
        onChange={addDocument}
      />
    </>
  )
}

/**
 * Adds a document to a comparison. If no document is the target (the one that is checked) yet, the
 * new one becomes the target.
 */
function appendDocumentIfMissing(
  documents: readonly ComparedDocument[],
  file_id: number,
  name: string,
) {
  // Picking a file again returns the same array, so its present name and role are kept.
  if (documents.some((document) => document.file_id === file_id)) return documents
  // Looks at the whole list rather than at whether it is empty, since the target may have been
  // removed while references remain.
  const hasTarget = documents.some(({ role }) => role === 'target_submittal')
  // Starting empty, file 7 becomes the target and file 9 a reference. If 7 is then removed, 9
  // stays a reference, and the next file added becomes the target.
  return [...documents, { file_id, name, role: hasTarget ? 'reference_other' : 'target_submittal' }]
}

/**
 * Edits which tools the final reviewer step may use. The suggestions are only passed on to be
 * marked in the picker; what counts as chosen is `compare_allowed_tools` alone.
 */
function ComparisonToolsField({ routineStore, personaName }: SharedEditorProps) {
  const { compare_allowed_tools, compare_suggested_tools } = useRoutineFormFields(
    routineStore,
    'compare_allowed_tools',
    'compare_suggested_tools',
  )
  // Expand this section initially if too many tools are selected. Keep it expanded while the user
  // deselects some.
  const hadTooMany = useHasEverBeenTrue(compare_allowed_tools.length > MAX_REVIEWER_TOOLS)
  // The hint counts all chosen tools, so it can exceed the maximum until the user deselects some.
  // The "files" group is hidden because, as the text says, reading the documents is handled
  // automatically. The editor data may still be undefined, in which case the picker gets no
  // integrations.
  return (
    <Section
      title="Standards & research tools for the reviewer step"
      hint={`${compare_allowed_tools.length} of ${MAX_REVIEWER_TOOLS}`}
      initiallyOpen={hadTooMany}
      hidesTitleFromAssistant
      mountOnOpen
    >
      <HintText>
        <strong>How this works:</strong> Each document picked above gets its own review step (the
        file-reading is handled automatically). The tools below are what the final reviewer step
        uses to cross-check findings against standards and citations.{' '}
        <UiIcon name="sparkles" className="qv-text-icon" /> marks tools suggested based on your
        document names.{' '}
        <em>Reports and findings recall are always included; you don&apos;t need to pick them.</em>
      </HintText>
      <RoutineToolPicker
        value={compare_allowed_tools}
        onChange={(keys) => routineStore.changeForm({ compare_allowed_tools: keys })}
        suggested={compare_suggested_tools}
        maxTools={MAX_REVIEWER_TOOLS}
        userIntegrations={useRoutineEditorData(routineStore)?.integrations}
        personaName={personaName}
        hideGroups={['files']}
      />
    </Section>
  )
}
