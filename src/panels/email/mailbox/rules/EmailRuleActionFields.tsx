import { IconButton, Select, TextAreaField } from '../../../../kit/ui/index.ts'
import { getMailboxActionDetails, getSupportedMailboxActions } from '../actions.tsx'
import type { MailFolder } from '../mailbox.ts'
import { MailFolderSelect } from '../MailFolderSelect.tsx'
import type { EmailRule, RuleAction } from './emailRules.ts'

interface EmailRuleActionFieldsProps {
  /** Position of the action in its rule, starting with 1. */
  number: number
  action: RuleAction
  scope: EmailRule['scope']
  /** Keys of the actions that the inbox supports. Null if it supports all of them. */
  allowedActions: readonly string[] | null
  folders: readonly MailFolder[]
  areFoldersLoading: boolean
  readOnly: boolean
  onChange: (action: RuleAction) => void
  onRemove: () => void
}

/** Fields for one of the actions that a rule runs for an email. */
export function EmailRuleActionFields(props: EmailRuleActionFieldsProps) {
  const {
    number,
    action,
    scope,
    allowedActions,
    folders,
    areFoldersLoading,
    readOnly,
    onChange,
    onRemove,
  } = props
  const { action: actionKey } = action
  const options = getRuleActionOptions(scope, allowedActions)
  const isAvailable = options.some(({ value }) => value === actionKey)
  return (
    <div className="qv-mailbox-step">
      <div>
        <Select
          aria-label={`Rule action ${number}`}
          assistantFieldName={`actions.${number}`}
          readOnly={readOnly}
          value={actionKey}
          onChange={(newKey) => onChange({ ...action, action: newKey })}
          // An action that isn't available anymore stays an option until the user selects another.
          options={
            isAvailable
              ? options
              : [...options, { value: actionKey, label: getActionLabel(actionKey) }]
          }
        />
        <IconButton icon="close" label={`Remove action ${number}`} onClick={onRemove} />
      </div>
      {actionKey === 'move' && (
        <MailFolderSelect
          label="Destination folder"
          emptyLabel="Choose folder"
          folders={folders}
          loading={areFoldersLoading}
          readOnly={readOnly}
          value={action.folder ?? ''}
          onChange={(newFolder) => onChange({ ...action, folder: newFolder })}
        />
      )}
      {actionKey === 'draft' && (
        <TextAreaField
          label="What should the draft address?"
          assistantFieldName={`actions.${number}.instructions`}
          readOnly={readOnly}
          placeholder="For example: acknowledge the request and ask for the deadline."
          value={action.instructions ?? ''}
          onChange={(newInstructions) => onChange({ ...action, instructions: newInstructions })}
        />
      )}
    </div>
  )
}

/** Actions on emails that every inbox supports. Rules for all inboxes can only use these. */
const COMMON_ACTIONS = ['archive', 'junk', 'trash']

const getRuleActionOptions = (
  scope: EmailRule['scope'],
  allowedActions: readonly string[] | null,
) => [
  { value: 'skip', label: 'Skip in Quorvin triage' },
  { value: 'alert', label: 'Show a bell alert' },
  ...getSupportedMailboxActions(allowedActions)
    .filter((actionKey) => actionKey !== 'save_attachment')
    .filter((actionKey) => scope !== 'all' || COMMON_ACTIONS.includes(actionKey))
    .map((actionKey) => ({ value: actionKey, label: getMailboxActionDetails(actionKey).label })),
]

/** Also finds actions that the rule's scope or the inbox doesn't allow. */
const getActionLabel = (actionKey: string) =>
  getRuleActionOptions('selected', null).find(({ value }) => value === actionKey)?.label ??
  actionKey
