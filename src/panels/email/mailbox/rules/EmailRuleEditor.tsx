import { bindFields, useForm, useLoad } from '../../../../kit/data/index.ts'
import {
  Badge,
  Button,
  CheckboxField,
  EditForm,
  FieldGrid,
  HintText,
  IconButton,
  Notice,
  Select,
  SelectField,
  TextAreaField,
  TextField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { createIdempotentClient } from '../../../../lib/retryIds.ts'
import { path } from '../../../../lib/urls.ts'
import { PersonSearch } from '../../preferences/PersonSearch.tsx'
import { findContacts } from '../../preferences/preferences.ts'
import { getSupportedMailboxActions, getMailboxActionDetails } from '../actions.tsx'
import { MailFolderSelect } from '../MailFolderSelect.tsx'
import {
  loadInboxFolders,
  requestMailbox,
  type EmailRule,
  type MailFolder,
  type RuleStep,
} from '../mailbox.ts'
import { MailboxSection } from '../MailboxSection.tsx'

const idempotentRequest = createIdempotentClient(requestMailbox)

interface RuleEditorProps {
  inboxUuid: string
  rule: EmailRule
  /** Keys of the actions that the inbox supports. Null if it supports all of them. */
  allowedActions: readonly string[] | null
  onSaved: () => Promise<unknown>
  onClose: () => void
}

const MAX_STEPS = 5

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
  const folders = useLoad(['inbox folders', inboxUuid], (signal) =>
    loadInboxFolders(inboxUuid, signal),
  )
  const isNew = !rule.id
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
  const { criteria, actions } = form.values
  const scope = form.values.scope ?? 'selected'
  const { readOnly } = form.field('criteria')
  const bindCriterion = bindFields(criteria, (part) =>
    form.change({ criteria: { ...criteria, ...part } }),
  )
  const getCriterionField = <Name extends keyof typeof criteria>(name: Name) => ({
    ...bindCriterion(name),
    readOnly,
  })
  const setRuleSteps = (steps: readonly RuleStep[]) => form.change({ actions: steps })
  const choices = getAvailableRuleActions(scope, allowedActions)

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
      <MailboxSection
        compact
        icon="mail"
        title="When an email arrives"
        hint="Choose at least one match. All filled conditions must match."
        help="The sender restrictions are optional. Uncertain content matches stay visible. Always Show preferences and Priority Watches protect mail from content-based skipping and filing. Skip changes Quorvin triage only; folder actions change the mailbox."
      >
        <TextAreaField
          label="Match this meaning (optional)"
          rows={4}
          maxLength={2000}
          placeholder="Skip unsolicited website design and SEO pitches, even when the sender and wording change."
          {...getCriterionField('meaning')}
          assistantFieldName="criteria.meaning"
        />
        <TextAreaField
          label="Example email (optional)"
          rows={4}
          maxLength={4000}
          placeholder="Paste an example to illustrate the pattern. The description above defines what to match."
          {...getCriterionField('example')}
          assistantFieldName="criteria.example"
        />
        <FieldGrid columns={2}>
          {SENDER_FIELDS.map(({ name, ...fieldProps }) => (
            <TextField
              key={name}
              {...fieldProps}
              maxLength={320}
              {...getCriterionField(name)}
              assistantFieldName={`criteria.${name}`}
            />
          ))}
        </FieldGrid>
        <ContactChoice
          contactId={criteria.contact_id}
          onChange={getCriterionField('contact_id').onChange}
        />
      </MailboxSection>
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
        {actions.map((step, index) => (
          <EmailRuleActionFields
            key={index}
            number={index + 1}
            step={step}
            choices={choices}
            folders={folders.data?.folders ?? []}
            loading={folders.loading}
            readOnly={readOnly}
            onChange={(next) => setRuleSteps(actions.with(index, next))}
            onRemove={() => setRuleSteps(actions.toSpliced(index, 1))}
          />
        ))}
        {actions.length < MAX_STEPS && (
          <Toolbar>
            <Button
              size="small"
              icon="add"
              onClick={() =>
                setRuleSteps([...actions, { action: scope === 'all' ? 'alert' : 'task' }])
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

function getRuleRequestBody({ scope, ...others }: EmailRule) {
  // If the user selects another action, the input for the previous one is kept. Only send what
  // belongs to the selected action.
  const steps = others.actions.map(({ folder, instructions, ...step }) => ({
    ...step,
    ...(folder && step.action === 'move' && { folder }),
    ...(instructions && step.action === 'draft' && { instructions }),
  }))
  return { ...others, ...(scope && { scope }), actions: steps }
}

const SENDER_FIELDS = [
  {
    name: 'sender',
    label: 'From this email address',
    placeholder: 'dana@whitfield.example',
    inputMode: 'email',
  },
  { name: 'domain', label: 'From this domain', placeholder: 'whitfield.example' },
  {
    name: 'company',
    label: 'From a saved contact’s company',
    placeholder: 'Company name in Contact Manager',
  },
  {
    name: 'topic',
    label: 'Contains this exact phrase',
    placeholder: 'For example: project update',
  },
] as const

/** Actions on emails that every inbox supports. Rules for all inboxes can only use these. */
const COMMON_ACTIONS = ['archive', 'junk', 'trash']

const getAvailableRuleActions = (scope: string, allowedActions: readonly string[] | null) => [
  { value: 'skip', label: 'Skip in Quorvin triage' },
  { value: 'alert', label: 'Show a bell alert' },
  ...getSupportedMailboxActions(allowedActions)
    .filter((action) => action !== 'save_attachment')
    .filter((action) => scope !== 'all' || COMMON_ACTIONS.includes(action))
    .map((action) => ({ value: action, label: getMailboxActionDetails(action).label })),
]

interface StepProps {
  number: number
  step: RuleStep
  choices: ReturnType<typeof getAvailableRuleActions>
  folders: readonly MailFolder[]
  loading: boolean
  readOnly: boolean | undefined
  onChange: (step: RuleStep) => void
  onRemove: () => void
}

function EmailRuleActionFields(props: StepProps) {
  const { number, step, choices, folders, loading, readOnly, onChange, onRemove } = props
  const isAvailable = choices.some(({ value }) => value === step.action)
  const stepLabel = getRuleStepLabel(step.action)
  return (
    <div className="qv-mailbox-step">
      <div>
        <Select
          aria-label={`Rule action ${number}`}
          assistantFieldName={`actions.${number}`}
          readOnly={readOnly}
          value={step.action}
          onChange={(action) => onChange({ ...step, action })}
          options={isAvailable ? choices : [...choices, { value: step.action, label: stepLabel }]}
        />
        <IconButton icon="close" label={`Remove action ${number}`} onClick={onRemove} />
      </div>
      {step.action === 'move' && (
        <MailFolderSelect
          label="Destination folder"
          emptyLabel="Choose folder"
          folders={folders}
          loading={loading}
          readOnly={readOnly}
          value={step.folder ?? ''}
          onChange={(folder) => onChange({ ...step, folder })}
        />
      )}
      {step.action === 'draft' && (
        <TextAreaField
          label="What should the draft address?"
          assistantFieldName={`actions.${number}.instructions`}
          readOnly={readOnly}
          placeholder="For example: acknowledge the request and ask for the deadline."
          value={step.instructions ?? ''}
          onChange={(instructions) => onChange({ ...step, instructions })}
        />
      )}
    </div>
  )
}

const getRuleStepLabel = (action: string) =>
  getAvailableRuleActions('selected', null).find(({ value }) => value === action)?.label ?? action

interface ContactChoiceProps {
  contactId: number
  onChange: (id: number) => void
}

const ContactChoice = ({ contactId, onChange }: ContactChoiceProps) => (
  <div className="qv-mailbox-stack">
    <span className="qv-mailbox-form-label">
      Choose a saved contact <small>(optional)</small>
    </span>
    <PersonSearch
      label="Find a saved contact"
      placeholder="Search by name or email"
      assistantFieldName="contactSearch"
      find={findContacts}
      onPick={({ source_reference_id: id }) => onChange(Number(id))}
    />
    {contactId > 0 && (
      <Toolbar>
        <Badge tone="accent" icon="check">
          Saved contact selected
        </Badge>
        <Button tone="quiet" size="small" onClick={() => onChange(0)}>
          Clear
        </Button>
      </Toolbar>
    )}
  </div>
)
