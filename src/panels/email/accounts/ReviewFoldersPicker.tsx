import { useForm, useLoad } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  Button,
  CheckboxField,
  HintText,
  Notice,
  RadioField,
  RecordOrStatus,
  ActionError,
  Toolbar,
  useToast,
  usePhoneStylingAttribute,
} from '../../../kit/ui/index.ts'
import '../email.css'
import { FolderChooser } from '../FolderChooser.tsx'
import {
  loadFoldersAndReviewSelection,
  saveEmailFoldersToReview,
  type FolderProvider,
  type FolderSelection,
  type ReviewFolders,
} from './reviewFolders.ts'

interface ReviewFoldersPickerProps {
  connectionUuid: string
  provider?: FolderProvider
}

const MODES = [
  { value: 'inbox', label: 'Inbox only' },
  { value: 'selected', label: 'Selected folders' },
  { value: 'all', label: 'All folders' },
] as const

const ALL_FOLDERS_HINTS: Record<FolderProvider, string> = {
  outlook:
    'Includes this account’s mail folders and subfolders, including Deleted Items, Junk Email and Sent Items, plus folders added later. Hidden system folders and virtual search folders are excluded.',
  imap: 'Includes all readable folders in this account, including Trash, Junk and Sent when available, plus folders added later. Messages shown under multiple Gmail labels are combined when their identity matches.',
}

/**
 * Lets the user choose the mail folders in which the assistant's reviews look for unread emails.
 */
export function ReviewFoldersPicker(props: ReviewFoldersPickerProps) {
  const { connectionUuid: uuid, provider = 'imap' } = props
  const load = useLoad(['review folders', provider, uuid], (signal) =>
    loadFoldersAndReviewSelection(provider, uuid, signal),
  )
  return (
    <div className="qv-mailbox-stack" {...usePhoneStylingAttribute('communications')}>
      <p>
        Choose which folders Quorvin checks for unread email in this account. Use selected folders
        for mail your filters move out of Inbox.
      </p>
      <RecordOrStatus loadState={load}>
        {(loadedFolders) => (
          <EmailReviewFoldersForm
            loadedFolders={loadedFolders}
            provider={provider}
            refreshing={load.refreshing}
            onRefresh={load.reload}
            onSave={async (selection) => {
              const saved = await saveEmailFoldersToReview(provider, uuid, selection)
              load.setData((current) => ({ ...current, selection: saved }))
              return saved
            }}
          />
        )}
      </RecordOrStatus>
    </div>
  )
}

interface FolderSelectionFormProps {
  loadedFolders: ReviewFolders
  provider: FolderProvider
  refreshing: boolean
  onRefresh: () => Promise<unknown>
  onSave: (selection: FolderSelection) => Promise<FolderSelection>
}

function EmailReviewFoldersForm({
  loadedFolders,
  provider,
  refreshing,
  onRefresh,
  onSave,
}: FolderSelectionFormProps) {
  const toast = useToast()
  const form = useForm(loadedFolders.selection, async (selection) => {
    const saved = await onSave(selection)
    toast('Saved. New reviews of this account will use these folders.')
    return saved
  })
  const { mode, folders: selectedFolders, focused_only, folder_labels: labels } = form.values
  const missingFolders = selectedFolders.filter(
    (value) => !loadedFolders.folders.some((folder) => folder.value === value),
  )
  const isSelectionValid =
    mode !== 'selected' || (selectedFolders.length > 0 && missingFolders.length === 0)
  // Users can also save during a save. For example, they save "All folders", and select "Inbox only"
  // again before the response arrives. This has to be saved, too.
  const canSave = (form.dirty || form.saving) && isSelectionValid
  const isOutlook = provider === 'outlook'
  const deselectFolder = (value: string) =>
    form.change({ folders: selectedFolders.filter((other) => other !== value) })

  return (
    <>
      <RadioField label="Folders to review" options={MODES} {...form.field('mode')} />
      <AnimatedCollapse open={isOutlook && mode === 'inbox'}>
        <CheckboxField
          label="Only Focused Inbox messages"
          help="Turn off to review both Focused and Other. Selected folders and All folders include all unread mail in those folders."
          assistantFieldName="focusedOnly"
          value={focused_only}
          onChange={(isOn) => form.change({ focused_only: isOn })}
        />
      </AnimatedCollapse>
      <AnimatedCollapse open={mode === 'selected'} keepMounted>
        <FolderChooser
          label={`Available ${isOutlook ? 'Outlook' : 'IMAP'} folders`}
          folders={loadedFolders.folders}
          selectedFolders={selectedFolders}
          caption="Choose each subfolder you want included."
          onChange={(folders) => form.change({ folders })}
          refreshing={refreshing}
          onRefresh={() => void onRefresh()}
        />
        {missingFolders.length > 0 && (
          <Notice tone="error">
            These saved folders are no longer listed. Remove them or refresh before saving.
            {missingFolders.map((value) => (
              <CheckboxField
                key={value}
                label={labels[value] ?? value}
                value
                onChange={() => deselectFolder(value)}
              />
            ))}
          </Notice>
        )}
      </AnimatedCollapse>
      <AnimatedCollapse open={mode === 'all'}>
        <HintText>
          {ALL_FOLDERS_HINTS[provider]} Large reviews use bounded batches; unchecked folders are
          reported.
        </HintText>
      </AnimatedCollapse>
      <HintText>
        Applies to inbox reviews and unread summaries
        {isOutlook && ', and briefings when this account is selected'}. Targeted searches can use
        other folders. Email Assistant, priority watches and receipt scanning keep their existing
        controls.
      </HintText>
      <ActionError>{form.error}</ActionError>
      <Toolbar>
        <Button
          type="submit"
          tone="primary"
          icon="save"
          busy={form.saving}
          disabled={!canSave}
          onClick={() => void form.submit()}
        >
          {form.saving ? 'Working…' : 'Save folder selection'}
        </Button>
        {form.dirty && (
          <Button
            icon="refresh"
            disabled={form.saving}
            onClick={() => {
              form.discard()
              void onRefresh()
            }}
          >
            Reload saved selection
          </Button>
        )}
      </Toolbar>
    </>
  )
}
