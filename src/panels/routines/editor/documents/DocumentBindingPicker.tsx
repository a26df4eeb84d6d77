/*
 * Shows the document bound to a routine or step and lets the user replace it, clear it or change
 * its role. The binding belongs to the parent: this component never stores it, but reports each
 * change as a complete new binding through onChange. A document from the library and a fresh
 * upload take different checks but end in the same function, which builds the binding. Only the
 * open state of the library, its error and the progress of the upload are kept here.
 */
import { useState } from 'react'
import {
  FileLibraryPicker,
  getUploadPolicy,
  uploadAcceptAttribute,
  uploadChatFiles,
  uploadPolicySummary,
  useUploadPolicy,
  validateUploadFiles,
} from '../../../../files/index.ts'
import { UiIcon } from '../../../../kit/icons/index.ts'
import { useActionRunner } from '../../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  FieldGroup,
  SelectFilesButton,
  Select,
} from '../../../../kit/ui/index.ts'
import type { RoutineStore } from '../createRoutineStore.ts'
import {
  DOCUMENT_BINDING_EXTENSIONS,
  DOCUMENT_ROLE_OPTIONS,
  NO_DOCUMENT,
  type DocumentBinding,
} from './binding.ts'

interface DocumentBindingPickerProps {
  routineStore: RoutineStore
  label?: string
  binding: DocumentBinding
  onChange: (binding: DocumentBinding) => void
  /** Whether to show a menu for the role that the document has in a comparison. */
  showRole?: boolean
}

/**
 * Used both for fetching the upload policy and for the upload itself, so that a file is checked
 * against the rules of the surface it is sent to.
 */
const SURFACE = 'document_comparison'

/**
 * Lets the user choose the document that a routine or step reviews: one of their files, or a new
 * upload.
 */
export function DocumentBindingPicker(props: DocumentBindingPickerProps) {
  const {
    routineStore,
    label = 'Document for this step',
    binding,
    onChange,
    showRole = true,
  } = props
  const [isChoosing, setChoosing] = useState(false)
  const [selectionError, setSelectionError] = useState<string | null>(null)
  const action = useActionRunner()
  const { policy } = useUploadPolicy(SURFACE)
  const { document_file_id: id, document_name: name, document_role } = binding
  // An unset or empty role falls back to this one. The role is carried over when the document is
  // replaced or cleared, so the user doesn't have to choose it again.
  const role = document_role || 'reference_other'

  // The name is never left empty: a file with ID 42 and no name is bound as "File #42".
  const selectStepDocument = (document_file_id: number, document_name: string | null | undefined) =>
    onChange({
      document_file_id,
      document_name: document_name || `File #${document_file_id}`,
      document_role: role,
    })
  // Errors thrown inside the action are left to the runner, which also provides the busy state of
  // the button and the notices below it.
  const uploadAndSelectStepDocument = (files: File[]) =>
    action.run('upload', async () => {
      // If the policy can't be fetched, validation continues with null rules and the list of
      // supported extensions, instead of ending the upload here. Only the first file is used,
      // since a binding holds one document.
      const rules = await getUploadPolicy(SURFACE).catch(() => null)
      const { accepted, errors } = validateUploadFiles(
        files.slice(0, 1),
        rules,
        [],
        DOCUMENT_BINDING_EXTENSIONS,
      )
      // Stops before anything is uploaded, with all validation messages joined into one.
      if (errors.length > 0) throw new Error(errors.join(' '))
      // The store supplies the signal, which is passed on so that the upload can be aborted from
      // outside this component.
      await routineStore.trackUpload(async (signal) => {
        const [stored] = await uploadChatFiles(accepted, { surface: SURFACE, signal })
        // Without an ID there is nothing to bind, even though the upload call itself succeeded.
        if (!stored?.id)
          throw new Error(
            'Your file was uploaded, but it couldn’t be selected. Choose it from your files.',
          )
        selectStepDocument(stored.id, stored.title || stored.original_name || stored.name)
      })
    })

  return (
    <FieldGroup label={label} className="qv-routine-document">
      {id && (
        <>
          <span className="qv-routine-document-name" title={name ?? undefined}>
            <UiIcon name="file" className="qv-text-icon" /> {name || `File #${id}`}
          </span>
          {showRole && (
            <Select
              aria-label="Document role"
              // Agreed with the service, although it looks like code.
              assistantFieldName="binding.role || 'reference_other'"
              options={DOCUMENT_ROLE_OPTIONS}
              value={role}
              onChange={(next) =>
                onChange({ document_file_id: id, document_name: name, document_role: next })
              }
            />
          )}
        </>
      )}
      <Button
        size="small"
        icon={id ? undefined : 'add'}
        onClick={() => {
          // Removes the message of an earlier rejected choice, so that the library doesn't reopen
          // with it.
          setSelectionError(null)
          setChoosing(true)
        }}
      >
        {id ? 'Change' : 'Choose document'}
      </Button>
      <SelectFilesButton
        size="small"
        busy={action.busy}
        title={uploadPolicySummary(policy)}
        accept={uploadAcceptAttribute(policy, DOCUMENT_BINDING_EXTENSIONS)}
        onFiles={(files) => void uploadAndSelectStepDocument(files)}
      >
        {action.busy ? 'Uploading...' : 'Upload'}
      </SelectFilesButton>
      {id && (
        <Button
          tone="quiet"
          size="small"
          onClick={() => onChange({ ...NO_DOCUMENT, document_role: role })}
        >
          Clear
        </Button>
      )}
      <ErrorNotices actionRunner={action} />
      <FileLibraryPicker
        isOpen={isChoosing}
        title={label}
        selectionError={selectionError}
        onClose={() => setChoosing(false)}
        onSelect={({ id: chosen, title, name: fileName }) => {
          // Checks the file name and not the title, which need not end in an extension. Returning
          // here skips the closing below, so the library stays open with the error and the user
          // can pick another file.
          if (!isSupportedDocumentName(fileName))
            return setSelectionError(`${title || fileName}: That file type is not supported here.`)
          selectStepDocument(chosen, title || fileName)
          setChoosing(false)
          return undefined
        }}
      />
    </FieldGroup>
  )
}

/**
 * The comparison ignores case and includes the dot. If "pdf" is in the list, "Quote.PDF" passes,
 * but "quotepdf" doesn't.
 */
const isSupportedDocumentName = (name: string) =>
  DOCUMENT_BINDING_EXTENSIONS.some((extension) => name.toLowerCase().endsWith(`.${extension}`))
