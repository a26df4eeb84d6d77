import { useState, type KeyboardEvent } from 'react'
import { useClock, useForm, type Form } from '../../../kit/data/index.ts'
import {
  Button,
  Chip,
  Chips,
  EditForm,
  FieldGrid,
  HelpPopover,
  HintText,
  List,
  ListStatusMessages,
  Row,
  Section,
  SelectField,
  TextAreaField,
  TextField,
  ToggleRow,
} from '../../../kit/ui/index.ts'
import {
  deviceTimeZone,
  formatDateTime,
  formatLocalIsoDateTime,
  parseTimeFromService,
  convertLocalTimeToUtc,
} from '../../../lib/time.ts'
import {
  countSenderRulesAndPriorityWatches,
  ListTools,
  usePreferenceEntryActions,
  type ListProps,
} from './lists.tsx'
import { PersonSearch } from './PersonSearch.tsx'
import { findIdentities, savePriorityWatch, type EmailPreferencesRecord } from './preferences.ts'
import {
  getPriorityWatchRequestBody,
  canSavePriorityWatch,
  toPriorityWatchDraft,
  getPriorityWatchExpiryLabel,
  NEW_WATCH,
  getPriorityWatchOptions,
  getWatchTargetsIncludingInput,
  WATCH_SWITCHES,
  getDraftChangesToWatchPerson,
  type PriorityWatch,
  type WatchDraft,
  type WatchTarget,
} from './watches.ts'

interface PriorityWatchesProps extends ListProps {
  /** Whether the panel was opened to show this section. The section is then expanded. */
  shouldOpen: boolean
  phone: EmailPreferencesRecord['phone_watch']
}

/** Lists the people and topics that the assistant watches for in emails and calls. */
export function PriorityEmailWatches(props: PriorityWatchesProps) {
  const { lists, status, search, onSearch, onEditing, shouldOpen, phone } = props
  const [draft, setDraft] = useState<WatchDraft | null>(null)
  const entryActions = usePreferenceEntryActions('priority-watches', 'Priority watch', props)
  const watches = lists.data?.priority_watches ?? []
  // Always pass the latest saved version of the edited entry to the form. The form combines it with
  // unsaved input.
  const current = watches.find(({ id }) => id === draft?.id)
  const setPriorityWatchDraft = (newDraft: WatchDraft | null) => {
    setDraft(newDraft)
    onEditing(newDraft && 'watch')
  }
  return (
    <Section
      family="pf"
      icon="view"
      title="Priority Watches"
      hint="Watch a topic across senders, or narrow it to a person, address, domain or phone number."
      count={watches.length}
      openRequest={shouldOpen ? 1 : undefined}
      mountOnOpen
    >
      <ListTools {...props}>
        <Button
          size="small"
          icon="add"
          disabled={draft !== null}
          onClick={() => setPriorityWatchDraft(NEW_WATCH)}
        >
          Add Priority Watch
        </Button>
        <HelpPopover title="Priority Watches" mobileOnly>
          {ABOUT}
        </HelpPopover>
      </ListTools>
      {draft && (
        <PriorityWatchForm
          key={draft.id ?? 'new'}
          draft={current ? toPriorityWatchDraft(current) : draft}
          phone={phone}
          onSave={entryActions.save}
          onClose={() => setPriorityWatchDraft(null)}
        />
      )}
      <ListStatusMessages
        load={lists}
        action={entryActions.action}
        count={watches.length}
        foundCount={countSenderRulesAndPriorityWatches(lists)}
        empty={{ title: `No ${status} priority watches.` }}
        onClear={search ? () => onSearch('') : null}
      >
        <List aria-busy={lists.outdated}>
          {watches.map((watch) => (
            <Row
              key={watch.id}
              title={watch.display_name}
              note={<PriorityWatchDetails watch={watch} />}
              actions={
                <>
                  {status === 'active' && (
                    <Button
                      tone="quiet"
                      size="small"
                      disabled={entryActions.action.busy || draft !== null}
                      onClick={() => setPriorityWatchDraft(toPriorityWatchDraft(watch))}
                    >
                      Edit
                    </Button>
                  )}
                  {entryActions.renderButton(watch, watch.display_name)}
                </>
              }
            />
          ))}
        </List>
      </ListStatusMessages>
      <HelpPopover desktopOnly>
        <HintText>{ABOUT}</HintText>
      </HelpPopover>
    </Section>
  )
}

const ABOUT =
  'Ask Quorvin to watch for a topic, optionally restricted to a sender and a time limit—for example, “Watch for Apple’s email about our app review today.” Email is checked periodically without turning on automatic replies. Calls must arrive through your Quorvin Phone Agent. Add their phone number or select their Contact, then enable “Watch calls & phone messages”. You can receive an arrival alert and a message summary after the call.'

function PriorityWatchDetails({ watch }: { watch: PriorityWatch }) {
  const { topic, inboxes, all_accounts, expires_at } = getPriorityWatchOptions(watch)
  const expiry = useClock(60_000, (now) => getPriorityWatchExpiryLabel(expires_at, now))
  const channels = [watch.email_enabled && 'Email', watch.phone_enabled && 'Phone']
  const last = formatDateTime(watch.last_matched_at)
  const lines = [
    `${channels.filter(Boolean).join(' + ')} · source: ${watch.source_type}`,
    watch.targets
      .filter(({ target_type }) => target_type !== 'topic' || !topic)
      .map(formatWatchTarget)
      .join(' · '),
    topic && `Topic: ${topic}`,
    all_accounts
      ? 'All my inboxes, including future connections'
      : inboxes.length > 0 && `Inbox: ${inboxes.join(', ')}`,
    expiry && `${expiry}: ${formatDateTime(expires_at)}`,
    `Matched ${watch.match_count} time(s)${last && ` · last ${last}`}`,
    SHORT_SWITCHES.map(([name, label]) => `${label}: ${watch[name] ? 'on' : 'off'}`).join(' · '),
  ]
  return lines.filter(Boolean).map((line) => (
    <span key={String(line)} className="qv-watch-line">
      {line}
    </span>
  ))
}

const SHORT_SWITCHES = [
  ['force_top_priority', 'Top priority'],
  ['bell_alert_enabled', 'Bell'],
  ['email_alert_enabled', 'Email alert'],
  ['assistant_bell_alert_enabled', 'Away bell'],
  ['assistant_email_alert_enabled', 'Away email'],
] as const

function formatWatchTarget({ target_type: type, target_value: value }: WatchTarget) {
  const targetType = TARGET_TYPES.find((target) => target.value === type)
  // If the watched person or topic is a linked record, the value is only an id. Don't show it,
  // because the entry already has the record's name.
  return !targetType && /^\d+$/.test(value)
    ? `Saved ${type}`
    : `${targetType?.label ?? type}: ${value}`
}

interface WatchFormProps extends Pick<PriorityWatchesProps, 'phone'> {
  onSave: (work: () => Promise<unknown>, message: string) => Promise<void>
  draft: WatchDraft
  onClose: () => void
}

function PriorityWatchForm({ draft, phone, onSave, onClose }: WatchFormProps) {
  const savePriorityWatchDraft = async (values: WatchDraft) => {
    await onSave(
      () => savePriorityWatch(getPriorityWatchRequestBody(values, draft)),
      draft.id ? 'Priority watch updated.' : 'Priority watch added.',
    )
    return draft.id ? values : draft
  }
  const form = useForm(draft, savePriorityWatchDraft, {
    createsRecord: !draft.id,
    onSaved: onClose,
  })
  const { values, change } = form
  const expiresAt = parseTimeFromService(values.expires_at)
  return (
    <EditForm
      form={form}
      label={draft.id ? 'Edit Priority Watch' : 'Add Priority Watch'}
      saveLabel={draft.id ? 'Save Changes' : 'Save Priority Watch'}
      canSave={canSavePriorityWatch(values)}
      columns={1}
      noValidate
      onCancel={onClose}
    >
      <strong>{draft.id ? `Editing: ${draft.display_name}` : 'Add Priority Watch'}</strong>
      <TextField
        label="Priority Watch name"
        placeholder="Display name, e.g. Orrin Delacotte"
        autoFocus
        {...form.field('display_name')}
        field="watchDraft.display_name"
      />
      <PersonSearch
        label="Search Contact or User Manager"
        placeholder="Search Contact or User Manager"
        field="identityQuery"
        find={findIdentities}
        minLength={2}
        onPick={(person) => change(getDraftChangesToWatchPerson(values, person))}
      />
      <PriorityWatchTargetFields form={form} />
      <TextAreaField
        label="What should Quorvin watch for? (optional)"
        rows={4}
        maxLength={1000}
        placeholder="For example: Apple’s decision or questions about our app submission. Leave sender targets empty to watch this topic across senders."
        {...form.field('topic')}
      />
      <TextField
        label="Stop watching (optional)"
        type="datetime-local"
        help={`Shown in ${deviceTimeZone()}. Or ask Quorvin to set “today”.`}
        {...form.field('expires_at')}
        field="watchDraft.expires_at"
        value={expiresAt ? formatLocalIsoDateTime(expiresAt) : ''}
        onChange={(text) => change({ expires_at: convertLocalTimeToUtc(text) ?? '' })}
      />
      {values.email_enabled && (
        <>
          <TextField
            label="Connected inbox"
            placeholder={
              draft.id
                ? 'Keep current inbox selection'
                : 'Email address (required if several are connected)'
            }
            inputMode="email"
            disabled={values.all_accounts}
            {...form.field('account_reference')}
          />
          <ToggleRow
            label="Use all my inboxes, including future connections"
            {...form.field('all_accounts')}
          />
        </>
      )}
      <FieldGrid columns={2} className="qv-mail-alerts">
        <ToggleRow label="Watch email" {...form.field('email_enabled')} />
        <ToggleRow
          label="Watch calls & phone messages"
          help={phone.message || 'Set up your Phone Agent in Service Requests → Settings first.'}
          disabled={!phone.available && !values.phone_enabled}
          {...form.field('phone_enabled')}
        />
        {WATCH_SWITCHES.map(({ name, label }) => (
          <ToggleRow
            key={name}
            label={label}
            help={name === 'immediate_alert_enabled' && IMMEDIATE}
            {...form.field(name)}
          />
        ))}
      </FieldGrid>
    </EditForm>
  )
}

const IMMEDIATE =
  'For confirmed watch matches: bell, push, email, and private chat. Requires the profile switch below; replaces this watch’s normal delivery choices.'

const TARGET_TYPES = [
  { value: 'exact_email', label: 'Exact email' },
  { value: 'domain', label: 'Domain' },
  { value: 'signature_name', label: 'Signature first + last name' },
  { value: 'phone', label: 'Phone' },
]
const KEYBOARDS: Partial<Record<string, 'email' | 'tel'>> = { exact_email: 'email', phone: 'tel' }

function PriorityWatchTargetFields({ form }: { form: Form<WatchDraft> }) {
  const { values: draft, change } = form
  const { targets } = draft
  const addTypedTarget = () =>
    change({ targets: getWatchTargetsIncludingInput(draft), next_value: '' })
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    // Enter adds what the user has typed to the list. By default, it would submit the form.
    event.preventDefault()
    addTypedTarget()
  }
  return (
    <>
      <div className="qv-watch-target">
        <SelectField
          label="Who or what"
          options={TARGET_TYPES}
          {...form.field('next_type')}
          field="targetType"
        />
        <TextField
          label="Target value"
          inputMode={KEYBOARDS[draft.next_type]}
          onKeyDown={handleKeyDown}
          {...form.field('next_value')}
          field="targetValue"
        />
        <Button icon="add" disabled={!draft.next_value.trim()} onClick={addTypedTarget}>
          Add target
        </Button>
      </div>
      {targets.length > 0 && (
        <Chips aria-label="Targets">
          {targets.map((target, index) => (
            <Chip
              key={index}
              label={formatWatchTarget(target)}
              onRemove={() => change({ targets: targets.toSpliced(index, 1) })}
            />
          ))}
        </Chips>
      )}
    </>
  )
}
