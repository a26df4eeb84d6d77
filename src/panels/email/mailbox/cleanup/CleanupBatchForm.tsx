import type { Action } from '../../../../kit/data/index.ts'
import { Button, HintText, Notice, SelectField, Toolbar } from '../../../../kit/ui/index.ts'
import { MailFolderSelect } from '../MailFolderSelect.tsx'
import { isCleanupActionPermitted, type BatchDefaults, type CleanupMailbox } from './batch.ts'
import { CLEANUP_ACTIONS, getCleanupActionLabel } from './cleanup.ts'

interface BatchFormProps {
  defaults: BatchDefaults
  onDefaultsChange: (defaults: BatchDefaults) => void
  mailbox: CleanupMailbox
  action: Action
  /** Number of selected emails, for example "12 emails". */
  selectedEmailsText: string
  canPrepare: boolean
  onPrepare: () => void
}

/** Below the groups: what happens to the selected emails, and the button for the next step. */
export function CleanupBatchForm({
  defaults,
  onDefaultsChange,
  mailbox,
  action,
  selectedEmailsText,
  canPrepare,
  onPrepare,
}: BatchFormProps) {
  const { folders, permissions, configuredFolders } = mailbox
  const configuredFolder = configuredFolders[defaults.action]
  const destinationLabel =
    folders.find(({ value }) => value === configuredFolder)?.label ?? configuredFolder
  return (
    <div className="qv-mailbox-step">
      <SelectField
        label="For the selected emails"
        assistantFieldName="batchAction"
        value={defaults.action}
        disabled={action.busy}
        onChange={(newAction) => onDefaultsChange({ ...defaults, action: newAction })}
        options={CLEANUP_ACTIONS}
      />
      {defaults.action === 'move' ? (
        <MailFolderSelect
          label="Destination folder"
          aria-label="Cleanup destination"
          assistantFieldName="batchDestination"
          emptyLabel="Choose where these emails should go"
          folders={folders}
          disabled={action.busy}
          value={defaults.destination}
          onChange={(destination) => onDefaultsChange({ ...defaults, destination })}
        />
      ) : (
        <p>
          Destination:{' '}
          <b>{destinationLabel || 'Choose and save this destination under What Quorvin can do.'}</b>
        </p>
      )}
      {!isCleanupActionPermitted(permissions, defaults.action) && (
        <Notice>
          First enable and acknowledge <b>{getCleanupActionLabel(defaults.action)}</b> under{' '}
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
          busy={action.isBusy('prepare')}
          disabled={action.busy || !canPrepare}
          onClick={onPrepare}
        >
          {action.isBusy('prepare') ? 'Preparing…' : `Review ${selectedEmailsText}`}
        </Button>
      </Toolbar>
    </div>
  )
}
