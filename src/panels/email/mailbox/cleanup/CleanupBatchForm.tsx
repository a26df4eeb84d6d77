/*
 * Lets the user choose what happens to the selected emails by default and go on to the review. The
 * parent holds the choices, and each change sends it a complete new object. Where the emails go
 * depends on the action: for a move, the user picks a folder here, while the other actions use the
 * folder from the inbox's settings. Preparing the batch is left to the parent.
 */
import type { Action } from '../../../../kit/data/index.ts'
import { Button, HintText, Notice, SelectField, Toolbar } from '../../../../kit/ui/index.ts'
import { MailFolderSelect } from '../MailFolderSelect.tsx'
import { isCleanupActionPermitted, type BatchDefaults, type CleanupMailbox } from './batch.ts'
import { CLEANUP_ACTIONS, getCleanupActionLabel } from './cleanup.ts'

interface BatchFormProps {
  /** What happens to the emails, unless the user has chosen something else for their group. */
  batchDefaults: BatchDefaults
  /**
   * Receives the whole object, with the unchanged field copied over. A destination chosen for a
   * move is therefore still there after switching to another action and back.
   */
  onBatchDefaultsChange: (batchDefaults: BatchDefaults) => void
  mailbox: CleanupMailbox
  actionRunner: Action
  /** Number of selected emails, for example "12 emails". */
  selectedEmailsText: string
  /**
   * Decided by the parent. The permission notice in this form only informs the user and doesn't
   * disable the button itself.
   */
  canPrepare: boolean
  /**
   * The parent has to run this under the action name "prepare" for the button to show its
   * progress.
   */
  onPrepare: () => void
}

/** Below the groups: what happens to the selected emails, and the button for the next step. */
export function CleanupBatchForm({
  batchDefaults,
  onBatchDefaultsChange,
  mailbox,
  actionRunner,
  selectedEmailsText,
  canPrepare,
  onPrepare,
}: BatchFormProps) {
  const { folders, permissions, configuredFolders } = mailbox
  // The folders in the settings are stored under the names of the actions, so the chosen action is
  // the key. There may be no entry for it.
  const configuredFolder = configuredFolders[batchDefaults.action]
  // Turns the stored folder value into a readable name. If "archive" is set to "f7" and the list
  // has "f7" as "Old mail", the form shows "Old mail". If "f7" isn't in the list, it shows "f7".
  // If nothing is set, it asks the user to choose a destination in the permissions.
  const destinationLabel =
    folders.find(({ value }) => value === configuredFolder)?.label ?? configuredFolder
  return (
    <div className="qv-mailbox-step">
      <SelectField
        label="For the selected emails"
        assistantFieldName="batchAction"
        value={batchDefaults.action}
        disabled={actionRunner.busy}
        onChange={(newAction) => onBatchDefaultsChange({ ...batchDefaults, action: newAction })}
        options={CLEANUP_ACTIONS}
      />
      {batchDefaults.action === 'move' ? (
        <MailFolderSelect
          label="Destination folder"
          aria-label="Cleanup destination"
          assistantFieldName="batchDestination"
          emptyLabel="Choose where these emails should go"
          folders={folders}
          disabled={actionRunner.busy}
          value={batchDefaults.destination}
          onChange={(destination) => onBatchDefaultsChange({ ...batchDefaults, destination })}
        />
      ) : (
        <p>
          Destination:{' '}
          <b>{destinationLabel || 'Choose and save this destination under What Quorvin can do.'}</b>
        </p>
      )}
      {!isCleanupActionPermitted(permissions, batchDefaults.action) && (
        <Notice>
          First enable and acknowledge <b>{getCleanupActionLabel(batchDefaults.action)}</b> under{' '}
          <b>What Quorvin can do</b> for this inbox.
        </Notice>
      )}
      <HintText>
        This affects only your selected scanned emails. It does not create a rule for new mail. The
        confirmation shows the count for each destination.
      </HintText>
      <Toolbar>
        <Button
          tone="primary"
          busy={actionRunner.isBusy('prepare')}
          disabled={actionRunner.busy || !canPrepare}
          onClick={onPrepare}
        >
          {actionRunner.isBusy('prepare') ? 'Preparing…' : `Review ${selectedEmailsText}`}
        </Button>
      </Toolbar>
    </div>
  )
}
