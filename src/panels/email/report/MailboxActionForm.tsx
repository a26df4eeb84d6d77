import { UnsavedInputContext } from '../../../kit/context/index.ts'
import { scrollRecordDetailsIntoView } from '../../../kit/motion/index.ts'
import {
  Button,
  HintText,
  Notice,
  ActionError,
  TextAreaField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import type { MailboxActionKey } from '../mailbox/actions.tsx'
import { MailFolderSelect } from '../mailbox/MailFolderSelect.tsx'
import { MailboxActionCard } from '../mailbox/MailboxActionCard.tsx'
import type { ActionOptions, MessageDetails } from './messageActions.ts'
import type { EmailReference } from './emailChanges.ts'
import { SaveAttachmentFields } from './SaveAttachmentFields.tsx'
import { useMailboxActionRequest } from './useMailboxActionRequest.ts'
import { useRequestedMailboxAction } from './useRequestedMailboxAction.ts'

export interface ActionFormProps {
  emailReference: EmailReference
  details: MessageDetails
  refreshing: boolean
  onRefresh: () => void
  actionKey: MailboxActionKey
}

/** Options of one action for an email, the button that requests it, and its result. */
export function MailboxActionForm({
  emailReference,
  details,
  refreshing,
  onRefresh,
  actionKey,
}: ActionFormProps) {
  const lastRequest = useRequestedMailboxAction(emailReference, actionKey)
  const { action: lastAction, reloadError } = lastRequest
  const newRequest = useMailboxActionRequest(emailReference, actionKey, lastRequest)
  const { options, isSending } = newRequest
  const isActionUnfinished = lastRequest.isRunning || lastAction?.status === 'pending'
  const permission = details.settings.permissions[actionKey] ?? 'off'
  const canRequest = hasRequiredOptions(actionKey, options) && !newRequest.isAlreadyRequested
  return (
    <>
      <ActionOptionFields
        actionKey={actionKey}
        details={details}
        options={options}
        readOnly={isSending}
        onChange={newRequest.changeOptions}
      />
      {permission === 'off' ? (
        <DisabledActionNotice refreshing={refreshing} onRefresh={onRefresh} />
      ) : (
        <>
          <HintText>
            {permission === 'automatic' && actionKey !== 'draft'
              ? 'Your Automatic permission allows this action when you click below.'
              : 'You will review this action before it changes your mailbox.'}
          </HintText>
          <Toolbar>
            <Button
              // Until the requested action has finished, the primary button is in its card.
              tone={isActionUnfinished ? 'secondary' : 'primary'}
              busy={isSending}
              disabled={!canRequest}
              onClick={newRequest.confirmAndSend}
            >
              {isSending ? 'Preparing…' : getActionButtonLabel(actionKey, permission)}
            </Button>
          </Toolbar>
        </>
      )}
      <ActionError>{newRequest.error}</ActionError>
      {lastAction && (
        <UnsavedInputContext value={lastRequest.unsavedCardInput}>
          <div key={lastAction.id} ref={scrollRecordDetailsIntoView}>
            <MailboxActionCard action={lastAction} onChange={lastRequest.setAction} />
          </div>
        </UnsavedInputContext>
      )}
      {reloadError && <Notice tone="error">{reloadError}</Notice>}
    </>
  )
}

interface OptionFieldsProps extends Pick<ActionFormProps, 'actionKey' | 'details'> {
  options: ActionOptions
  readOnly: boolean
  onChange: (changes: ActionOptions) => void
}

/** The fields for the options of an action. Most actions have none. */
function ActionOptionFields({
  actionKey,
  details,
  options,
  readOnly,
  onChange,
}: OptionFieldsProps) {
  if (actionKey === 'draft')
    return (
      <TextAreaField
        label="What should the reply say?"
        assistantFieldName="instructions"
        placeholder="For example: thank them and ask which time works. Leave blank to draft from the email."
        readOnly={readOnly}
        value={options.instructions ?? ''}
        onChange={(instructions) => onChange({ instructions })}
      />
    )
  if (actionKey === 'move')
    return (
      <MailFolderSelect
        label="Destination"
        assistantFieldName="folder"
        emptyLabel="Choose folder"
        folders={details.folders}
        readOnly={readOnly}
        value={options.folder}
        onChange={(folder) => onChange({ folder })}
      />
    )
  if (actionKey === 'save_attachment')
    return (
      <SaveAttachmentFields
        details={details}
        options={options}
        readOnly={readOnly}
        onChange={onChange}
      />
    )
  return null
}

function hasRequiredOptions(actionKey: MailboxActionKey, { folder, part }: ActionOptions): boolean {
  if (actionKey === 'move') return Boolean(folder)
  if (actionKey === 'save_attachment') return Boolean(part)
  return true
}

function getActionButtonLabel(actionKey: MailboxActionKey, permission: string): string {
  if (actionKey === 'draft') return 'Prepare reply draft'
  return permission === 'automatic' ? 'Run this action' : 'Review this action'
}

const DisabledActionNotice = ({
  refreshing,
  onRefresh,
}: Pick<ActionFormProps, 'refreshing' | 'onRefresh'>) => (
  <Notice>
    This action is off. Open{' '}
    <b>
      My Profile → Communications → Email & Calendar Accounts → this inbox → What Quorvin can do
    </b>
    , enable it for this inbox, then{' '}
    <button
      type="button"
      className="qv-mailbox-text-link"
      disabled={refreshing}
      onClick={onRefresh}
    >
      refresh these controls
    </button>
    .
  </Notice>
)
