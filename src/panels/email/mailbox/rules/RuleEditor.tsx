/*
 * Lets the user edit one rule in a single form: its name, scope, conditions, up to five added
 * steps and whether it is active. The form holds every unsaved value, and the nested fields
 * replace whole parts of it, such as the criteria object or the list of steps. The scope and the
 * actions of the inbox determine which steps are offered. Saving strips input that doesn't belong
 * to a step's action, writes the rule, and waits for the parent to refresh before the form gets
 * its next values.
 */
import { bindFields, useForm, useLoad } from '../../../../kit/data/index.ts'
import {
  Badge,
  Button,
  CheckboxField,
  EditForm,
  FieldGrid,
  Hint,
  IconButton,
  Notice,
  Select,
  SelectField,
  TextAreaField,
  TextField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { createOnce } from '../../../../lib/retryIds.ts'
import { path } from '../../../../lib/urls.ts'
import { PersonSearch } from '../../preferences/PersonSearch.tsx'
import { findContacts } from '../../preferences/preferences.ts'
import { actionsIn, factsOf } from '../actions.tsx'
import { FolderSelect } from '../FolderSelect.tsx'
import {
  loadInboxFolders,
  manageEmail,
  type EmailRule,
  type MailFolder,
  type RuleStep,
} from '../mailbox.ts'
import { MailboxSection } from '../MailboxSection.tsx'

/**
 * Shared by all instances of the editor, because it is created when the module loads. Creating it
 * during rendering would produce a new one each time.
 */
const once = createOnce(manageEmail)

interface RuleEditorProps {
  uuid: string
  rule: EmailRule
  /** Actions that the inbox supports. Null stands for all of them. */
  allowed: readonly string[] | null
  onSaved: () => Promise<unknown>
  onClose: () => void
}

/**
 * Applies to the button for adding steps. A rule that arrives with more steps is still shown and
 * saved in full.
 */
const MAX_STEPS = 5

/**
 * The literal types from "as const" keep the values usable as scopes instead of plain strings.
 */
const SCOPES = [
  { value: 'selected', label: 'This inbox' },
  { value: 'all', label: 'All my inboxes, including future connections' },
] as const

/** Edits the conditions and actions of a rule. The service validates them. */
export function RuleEditor({ uuid, rule, allowed, onSaved, onClose }: RuleEditorProps) {
  // Loading is keyed by inbox, and the signal lets an outdated request be cancelled. Until the
  // folders arrive, or if they fail to load, the steps get an empty list, and the error appears
  // above them with a way to retry.
  const folders = useLoad(['inbox folders', uuid], (signal) => loadInboxFolders(uuid, signal))
  // Runs with the values typed by the user. An exception from the write ends it early, so the
  // parent isn't told about a rule that wasn't stored.
  const save = async (typed: EmailRule) => {
    // The scope is separated so that it can be left out when it is null. A new rule that shows
    // "This inbox" only by default is therefore sent without a scope.
    const { scope: chosen, ...others } = typed
    // Don't send input that belongs to a previously selected action.
    const steps = typed.actions.map(({ folder, instructions, ...step }) => ({
      ...step,
      ...(folder && step.action === 'move' && { folder }),
      ...(instructions && step.action === 'draft' && { instructions }),
    }))
    // The id selects the kind of write. The path is the same for both, so the service gets the id
    // of an existing rule from the body, where it is among the other values.
    const write = typed.id ? once.set : once.add
    // The cleaned steps have to follow the spread values, which still include the original
    // actions. In the reverse order, leftover folders and instructions would be sent.
    await write(path`/inbox/${uuid}/rules`, {
      json: { ...others, ...(chosen && { scope: chosen }), actions: steps },
    })
    // Waits for the parent, so that its rules can be up to date before the form settles on new
    // values.
    await onSaved()
    // A new rule returns to its blank starting values, while an existing one keeps what was just
    // saved.
    return rule.id ? typed : rule
  }
  const form = useForm<EmailRule>(rule, save, {
    adds: !rule.id,
    onSaved: onClose,
  })
  const { criteria, actions } = form.values
  // Null means that no scope was chosen. The fallback is used for display and for the offered
  // steps, and isn't written to the form.
  const scope = form.values.scope ?? 'selected'
  // The state of the criteria field stands in for the whole form here: it also locks the
  // individual conditions and the steps, which aren't bound through form.field.
  const { readOnly } = form.field('criteria')
  // The criteria are one value of the form, so each change has to carry the other conditions
  // along. Changing the domain, for example, keeps the sender.
  const bound = bindFields(criteria, (part) => form.change({ criteria: { ...criteria, ...part } }))
  const criterion = <Name extends keyof typeof criteria>(name: Name) => ({
    ...bound(name),
    readOnly,
  })
  // Expects the full list, not a single step. The handlers below pass copies, which leaves the
  // array in the form untouched.
  const setSteps = (steps: readonly RuleStep[]) => form.change({ actions: steps })
  // Recomputed on each render, so switching the scope changes what every step offers at once.
  // Steps that were already selected stay as they are.
  const choices = stepsFor(scope, allowed)

  // Steps have no id, so their position serves as the key and, counted from 1, as the number in
  // their labels. A step added for all inboxes starts as an alert, because "task" isn't offered in
  // that scope.
  return (
    <EditForm
      form={form}
      label={rule.id ? `Edit ${rule.name}` : 'Create a rule'}
      save={form.saving ? 'Saving…' : 'Save rule'}
      columns={1}
      noValidate
      onCancel={onClose}
    >
      <TextField
        label="Rule name"
        maxLength={100}
        autoFocus
        placeholder="For example: Client inquiries"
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
          {...criterion('meaning')}
          field="criteria.meaning"
        />
        <TextAreaField
          label="Example email (optional)"
          rows={4}
          maxLength={4000}
          placeholder="Paste an example to illustrate the pattern. The description above defines what to match."
          {...criterion('example')}
          field="criteria.example"
        />
        <FieldGrid columns={2}>
          {SENDERS.map(({ name, ...words }) => (
            <TextField
              key={name}
              {...words}
              maxLength={320}
              {...criterion(name)}
              field={`criteria.${name}`}
            />
          ))}
        </FieldGrid>
        <ContactChoice
          contactId={criteria.contact_id}
          onChange={criterion('contact_id').onChange}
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
          <Step
            key={index}
            number={index + 1}
            step={step}
            choices={choices}
            folders={folders.data?.folders ?? []}
            loading={folders.loading}
            readOnly={readOnly}
            onChange={(next) => setSteps(actions.with(index, next))}
            onRemove={() => setSteps(actions.toSpliced(index, 1))}
          />
        ))}
        {actions.length < MAX_STEPS && (
          <Toolbar>
            <Button
              size="small"
              icon="add"
              onClick={() => setSteps([...actions, { action: scope === 'all' ? 'alert' : 'task' }])}
            >
              Add an action
            </Button>
          </Toolbar>
        )}
      </MailboxSection>
      <CheckboxField label="Enable this rule" {...form.field('active')} />
      <Hint>
        Content Skip applies when Quorvin next reviews matching messages. Mailbox actions start with
        new incoming mail and require monitoring and permissions on each inbox. Use cleanup for
        older messages. Replies stay in Drafts until you send them.
      </Hint>
    </EditForm>
  )
}

/**
 * The names double as keys of the criteria and must remain literal types for criterion to accept
 * them. The remaining properties are passed to the text field unchanged.
 */
const SENDERS = [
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

/** Rules for all inboxes can only use actions that every inbox supports. */
const EVERYWHERE = ['archive', 'junk', 'trash']

/**
 * Skipping and alerts are offered regardless of scope and inbox. For example, if the inbox
 * supports archive, move and save_attachment, the scope "selected" adds archive and move, but
 * "all" adds just archive. Saving attachments is never offered in a rule.
 */
const stepsFor = (scope: string, allowed: readonly string[] | null) => [
  { value: 'skip', label: 'Skip in Quorvin triage' },
  { value: 'alert', label: 'Show a bell alert' },
  ...actionsIn(allowed)
    .filter((action) => action !== 'save_attachment')
    .filter((action) => scope !== 'all' || EVERYWHERE.includes(action))
    .map((action) => ({ value: action, label: factsOf(action).label })),
]

/**
 * The parent owns the step. Each change is reported as a complete new step, and removal is left to
 * the parent, which knows the position.
 */
interface StepProps {
  number: number
  step: RuleStep
  choices: ReturnType<typeof stepsFor>
  folders: readonly MailFolder[]
  loading: boolean
  readOnly: boolean | undefined
  onChange: (step: RuleStep) => void
  onRemove: () => void
}

/**
 * Selecting another action keeps the folder and the instructions in the step, so switching back
 * brings them to light again. They are only removed from the request when the rule is saved.
 */
function Step(props: StepProps) {
  const { number, step, choices, folders, loading, readOnly, onChange, onRemove } = props
  // False if, for example, the rule was switched to all inboxes while this step was "move". The
  // current action is then appended as an extra option, so that the select can still display its
  // value.
  const isOffered = choices.some(({ value }) => value === step.action)
  const own = factsOfStep(step.action)
  return (
    <div className="qv-mailbox-step">
      <div>
        <Select
          aria-label={`Rule action ${number}`}
          field={`actions.${number}`}
          readOnly={readOnly}
          value={step.action}
          onChange={(action) => onChange({ ...step, action })}
          options={isOffered ? choices : [...choices, { value: step.action, label: own }]}
        />
        <IconButton icon="close" label={`Remove action ${number}`} onClick={onRemove} />
      </div>
      {step.action === 'move' && (
        <FolderSelect
          label="Destination folder"
          empty="Choose folder"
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
          field={`actions.${number}.instructions`}
          readOnly={readOnly}
          placeholder="For example: acknowledge the request and ask for the deadline."
          value={step.instructions ?? ''}
          onChange={(instructions) => onChange({ ...step, instructions })}
        />
      )}
    </div>
  )
}

/**
 * Looks the action up in the widest selection, so that a label is found even if the current scope
 * or inbox excludes the action. For keys that are missing there as well, such as save_attachment,
 * the key itself is shown.
 */
const factsOfStep = (action: string) =>
  stepsFor('selected', null).find(({ value }) => value === action)?.label ?? action

/**
 * A contactId of 0 means that no contact restricts the rule.
 */
interface ContactChoiceProps {
  contactId: number
  onChange: (id: number) => void
}

/**
 * Picking a search result replaces any previous contact, since the rule stores a single id.
 * Clearing sets it back to 0, which also hides the badge and the button.
 */
const ContactChoice = ({ contactId, onChange }: ContactChoiceProps) => (
  <div className="qv-mailbox-stack">
    <span className="qv-mailbox-form-label">
      Choose a saved contact <small>(optional)</small>
    </span>
    <PersonSearch
      label="Find a saved contact"
      placeholder="Search by name or email"
      field="contactSearch"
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
