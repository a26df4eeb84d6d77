/*
 * Edits a single rule, either a new one or an existing one, in a form that owns all unsaved
 * values. The fields for criteria and actions are controlled by that form and send back whole
 * replacement objects. On saving, the values are reduced to what the service needs, written, and
 * then the parent is told to refresh before the form gets its new baseline. The folders of the
 * inbox load separately, so that the rest of the form can be used in the meantime.
 */
import { useForm, useLoad } from '../../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  EditForm,
  HintText,
  Notice,
  SelectField,
  TextField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { createIdempotentClient } from '../../../../lib/retryIds.ts'
import { path } from '../../../../lib/urls.ts'
import { loadInboxFolders, requestMailbox } from '../mailbox.ts'
import { MailboxSection } from '../MailboxSection.tsx'
import { EmailRuleActionFields } from './EmailRuleActionFields.tsx'
import { EmailRuleCriteriaFields } from './EmailRuleCriteriaFields.tsx'
import type { EmailRule, RuleAction } from './emailRules.ts'

/**
 * Created once for the module, so that rendering or reopening the editor doesn't replace the
 * client and whatever it remembers between requests.
 */
const idempotentRequest = createIdempotentClient(requestMailbox)

interface RuleEditorProps {
  inboxUuid: string
  rule: EmailRule
  /** Keys of the actions that the inbox supports. Null if it supports all of them. */
  allowedActions: readonly string[] | null
  onSaved: () => Promise<unknown>
  onClose: () => void
}

/**
 * Limits adding only: the button disappears at five actions, but a rule that already has more
 * still shows all of them.
 */
const MAX_ACTIONS = 5

const SCOPES = [
  { value: 'selected', label: 'This inbox' },
  { value: 'all', label: 'All my inboxes, including future connections' },
] as const

/**
 * Form for the conditions and actions of a rule for incoming emails. The service checks whether
 * they are valid.
 */
export function EmailRuleEditor({
  inboxUuid,
  rule,
  allowedActions,
  onSaved,
  onClose,
}: RuleEditorProps) {
  // The inbox is part of the key, so that the folders of one inbox aren't shown for another.
  const folders = useLoad(['inbox folders', inboxUuid], (signal) =>
    loadInboxFolders(inboxUuid, signal),
  )
  // A rule has no id until the service has stored it. This decides the kind of request, the form's
  // title and what the form contains after saving.
  const isNew = !rule.id
  // The order matters: if the write fails, onSaved isn't called and the error reaches the form.
  // Both kinds of request use the same path, and an existing rule is identified by the id in the
  // body.
  const saveRule = async (values: EmailRule) => {
    const write = isNew ? idempotentRequest.create : idempotentRequest.update
    await write(path`/inbox/${inboxUuid}/rules`, { json: getRuleRequestBody(values) })
    await onSaved()
    // After a rule was created, reset the form.
    return isNew ? rule : values
  }
  const form = useForm<EmailRule>(rule, saveRule, {
    createsRecord: isNew,
    onSaved: onClose,
  })
  const { actions } = form.values
  // New rules apply to this inbox, unless the user chooses all inboxes.
  const scope = form.values.scope ?? 'selected'
  // Takes the complete new list. Callers build it with methods that copy the array, such as with
  // and toSpliced, so the form's current values are never modified in place.
  const changeActions = (newActions: readonly RuleAction[]) => form.change({ actions: newActions })

  return (
    <EditForm
      form={form}
      label={isNew ? 'Create a rule' : `Edit ${rule.name}`}
      saveLabel={form.saving ? 'Saving…' : 'Save rule'}
      columns={1}
      noValidate
      onCancel={onClose}
    >
      <TextField
        label="Rule name"
        maxLength={100}
        autoFocus
        placeholder="For example: Client enquiries"
        {...form.field('name')}
      />
      <SelectField label="Apply to" options={SCOPES} {...form.field('scope')} value={scope} />
      <EmailRuleCriteriaFields
        criteria={form.values.criteria}
        readOnly={form.readOnly}
        onChange={(criteria) => form.change({ criteria })}
      />
      <MailboxSection
        compact
        icon="bolt"
        title="Then ask Quorvin to…"
        hint="Add the actions you want. Your mailbox permissions still apply."
      >
        {folders.error && (
          <Notice tone="error" retrying={folders.refreshing} onRetry={() => void folders.reload()}>
            {folders.error}
          </Notice>
        )}
        {actions.map((action, index) => (
          <EmailRuleActionFields
            key={index}
            number={index + 1}
            action={action}
            scope={scope}
            allowedActions={allowedActions}
            folders={folders.data?.folders ?? []}
            areFoldersLoading={folders.loading}
            readOnly={form.readOnly}
            onChange={(changedAction) => changeActions(actions.with(index, changedAction))}
            onRemove={() => changeActions(actions.toSpliced(index, 1))}
          />
        ))}
        {actions.length < MAX_ACTIONS && (
          <Toolbar>
            <Button
              size="small"
              icon="add"
              onClick={() =>
                changeActions([...actions, { action: scope === 'all' ? 'alert' : 'task' }])
              }
            >
              Add an action
            </Button>
          </Toolbar>
        )}
      </MailboxSection>
      <CheckboxField label="Enable this rule" {...form.field('active')} />
      <HintText>
        Content Skip applies when Quorvin next reviews matching messages. Mailbox actions start with
        new incoming mail and require monitoring and permissions on each inbox. Use cleanup for
        older messages. Replies stay in Drafts until you send them.
      </HintText>
    </EditForm>
  )
}

/**
 * For example, an action switched from "move" to "alert" that still has the folder "Old" is sent
 * as just the alert. An empty folder or empty instructions are left out too, even if they belong
 * to the selected action. A scope of null is omitted, so the default shown in the form is not sent
 * as if the user had chosen it.
 */
function getRuleRequestBody({ scope, ...others }: EmailRule) {
  // If the user selects another action, the input for the previous one is kept. Only send what
  // belongs to the selected action.
  const actions = others.actions.map(({ folder, instructions, ...ruleAction }) => ({
    ...ruleAction,
    ...(folder && ruleAction.action === 'move' && { folder }),
    ...(instructions && ruleAction.action === 'draft' && { instructions }),
  }))
  // The filtered actions must come last, because "others" still contains the unfiltered list under
  // the same key.
  return { ...others, ...(scope && { scope }), actions }
}
