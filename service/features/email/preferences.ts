import { CUSTOMERS } from '../../company/company.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import contacts, { getContactName } from '../contacts/contacts.ts'
import integrations from '../integrations/integrations.ts'
import people from '../users/people.ts'
import { MAIL_FOLDERS, type Email } from './emails.ts'
import { categorizeEmailAndCountMatches } from './sorting.ts'

interface Archived {
  id: number
  version: number
  archived: boolean
}

export interface SenderRule extends Archived {
  sender_pattern: string
  match_type: 'exact' | 'domain'
  action: string
  label: string
  hit_count: number
}

export interface PriorityWatch extends Archived {
  display_name: string
  email_enabled: boolean
  phone_enabled: boolean
  source_type: string
  targets: { target_type: string; target_value: string; metadata?: object }[]
  watch_options: {
    topic: string
    expires_at: string | null
    account_reference?: string | null
    all_accounts?: boolean
  }
  inboxes: string[]
  all_accounts: boolean
  force_top_priority: boolean
  match_count: number
  last_matched_at: string | null
  [field: string]: unknown
}

interface Folders {
  mode: string
  folders: string[]
  version: number
  focused_only?: boolean
}

type Sender = Pick<Email, 'from_name' | 'from_email'>

const [whitfield, milton] = CUSTOMERS

/**
 * Endpoints for the settings of email reviews: which emails are reviewed, rules for senders, and
 * watches that notify the user about certain emails.
 */
export default function emailPreferences(world: World) {
  const { mailboxes, getMailbox } = world.use(integrations)
  const contactTable = world.use(contacts)
  const folders = new Map<string, Folders>()
  let preferences = {
    version: 1,
    triage_scope: 'primary',
    mark_read_on_triage: false,
    immediate_assistant_alerts: true,
    emergency_assistant_alerts: false,
    priority_bell_enabled: true,
    priority_email_alert_enabled: false,
    assistant_priority_bell_enabled: true,
    assistant_priority_email_enabled: false,
    assistant_phone_priority_bell_enabled: true,
    assistant_phone_priority_email_enabled: false,
  }
  const blank = { version: 0, archived: false }
  const incrementVersion = <Row extends Archived>(row: Row) => ({
    ...row,
    version: row.version + 1,
  })
  const rules = world.table<SenderRule>({
    item: 'rule',
    blank: { ...blank, hit_count: 0, label: '' },
    save: incrementVersion,
    check: {
      sender_pattern: (pattern, { match_type }) =>
        (match_type === 'exact') !== Boolean(pattern?.includes('@')) &&
        (match_type === 'exact' ? 'Enter a full email address.' : 'Enter a domain without “@”.'),
    },
    sample: [
      {
        sender_pattern: milton.email,
        match_type: 'exact',
        action: 'always_show',
        label: milton.name,
        hit_count: 12,
      },
      {
        sender_pattern: 'rankrocket.example',
        match_type: 'domain',
        action: 'always_skip',
        hit_count: 4,
      },
    ],
  })
  const watches = world.table<PriorityWatch>({
    item: 'watch',
    blank: {
      ...blank,
      ...DEFAULT_ALERTS,
      match_count: 0,
      last_matched_at: null,
      inboxes: [],
      all_accounts: false,
    },
    save(watch) {
      const { account_reference: inbox, all_accounts } = watch.watch_options
      return incrementVersion({
        ...watch,
        ...(all_accounts !== undefined && { all_accounts, inboxes: inbox ? [inbox] : [] }),
      })
    },
    sample: [
      {
        display_name: 'Harbor Street',
        email_enabled: true,
        phone_enabled: false,
        source_type: 'manual',
        targets: [{ target_type: 'exact_email', target_value: whitfield.email }],
        watch_options: {
          topic: 'Anything about the quote for Harbor Street',
          expires_at: dateTimeFromNow(3, '18:00'),
          all_accounts: true,
        },
        immediate_alert_enabled: true,
        match_count: 3,
        last_matched_at: dateTimeFromNow(0, '06:40'),
      },
    ],
  })
  const toPriorityWatchResponse = ({
    watch_options,
    inboxes,
    all_accounts,
    ...watch
  }: PriorityWatch) => {
    const { topic, expires_at } = watch_options
    const targets =
      watch.targets.length > 0 ? watch.targets : [{ target_type: 'topic', target_value: topic }]
    const options = { topic, expires_at, inboxes, all_accounts }
    return {
      ...watch,
      targets: targets.map((target) => ({ ...target, metadata: { watch_options: options } })),
    }
  }
  const getDefaultMailbox = () => mailboxes.all().find(({ is_default_email }) => is_default_email)
  const getMailboxCapabilities = () => {
    const provider = getDefaultMailbox()?.provider
    return {
      provider: provider ?? '',
      connected: Boolean(provider),
      can_change_read_state: provider === 'imap',
      read_state_reason: 'Quorvin can read mail from this provider but can’t change it.',
      triage_scope_options: provider === 'gmail' ? SCOPES : [],
    }
  }
  const refuseStalePreferences = (storedRecord: { version: number }, expectedVersion: unknown) => {
    if (storedRecord.version !== expectedVersion)
      throw refuse(409, 'This has changed since you opened it. Check it again.')
  }

  world.on('GET /api/email-preferences', ({ query }) => {
    const isArchived = query.get('status') === 'archived'
    return {
      preferences,
      capabilities: getMailboxCapabilities(),
      priority_watches: watches
        .all()
        .filter(({ archived }) => archived === isArchived)
        .filter((it) => matchesSearch(query, it.display_name, it.watch_options.topic))
        .map(toPriorityWatchResponse),
      sender_rules: rules
        .all()
        .filter(({ archived }) => archived === isArchived)
        .filter(({ label, sender_pattern }) => matchesSearch(query, label, sender_pattern)),
      phone_watch: { available: true, message: 'Calls that reach your Phone Agent.' },
    }
  })
  world.on('PATCH /api/email-preferences', ({ json }) => {
    const { version, ...changed } = json<typeof preferences>()
    refuseStalePreferences(preferences, version)
    preferences = { ...preferences, ...changed, version: preferences.version + 1 }
    return { preferences, capabilities: getMailboxCapabilities() }
  })

  const registerRoutes = <Row extends Archived>(
    name: 'sender-rules' | 'priority-watches',
    table: Table<Row>,
  ) => {
    world.on(`POST /api/email-preferences/${name}`, ({ json }) => {
      table.add({ ...json<Row>(), version: 0 })
    })
    world.on(`PATCH /api/email-preferences/${name}/:id`, ({ params, json }) => {
      const { version, ...input } = json<Row>()
      refuseStalePreferences(table.get(params.id), version)
      table.change(params.id, input as Partial<Row>)
    })
    for (const verb of ['archive', 'restore'] as const)
      world.on(`POST /api/email-preferences/${name}/:id/${verb}`, ({ params, json }) => {
        refuseStalePreferences(table.get(params.id), json()['version'])
        table.change(params.id, { archived: verb === 'archive' } as Partial<Row>)
      })
  }
  registerRoutes('sender-rules', rules)
  registerRoutes('priority-watches', watches)

  const findPeopleAndContacts = (searchText: string) =>
    [
      ...contactTable.all().map((contact) => ({
        display_name: getContactName(contact),
        email: contact.email,
        phone: contact.phone,
        company: contact.company,
        source_type: 'contact',
        source_reference_id: contact.id,
      })),
      ...world
        .use(people)
        .all()
        .map(({ id, name, email }) => ({
          display_name: name,
          email,
          source_type: 'user',
          source_reference_id: id,
        })),
    ].filter((it) =>
      `${it.display_name} ${it.email}`.toLowerCase().includes(searchText.toLowerCase()),
    )
  world.on('GET /api/email-preferences/identity-search', ({ query }) => ({
    results: findPeopleAndContacts(query.get('q') ?? ''),
  }))
  world.on('GET /api/email-preferences/identities', ({ query }) => ({
    identities: findPeopleAndContacts((query.get('q') ?? '').trim()),
  }))

  for (const kind of ['imap', 'outlook'] as const) {
    const getFolderSelection = (mailboxUuid: string): Folders =>
      folders.get(mailboxUuid) ?? {
        mode: 'inbox',
        folders: [],
        version: 0,
        ...(kind === 'outlook' && { focused_only: true }),
      }
    world.on(`GET /api/email-preferences/${kind}-folders/:uuid`, ({ params }) => ({
      folders: MAIL_FOLDERS,
      selection: getFolderSelection(getMailbox(params.uuid).uuid),
    }))
    world.on(`PUT /api/email-preferences/${kind}-folders/:uuid`, ({ params, json }) => {
      const { version, ...asked } = json<Folders>()
      const currentSelection = getFolderSelection(params.uuid)
      refuseStalePreferences(currentSelection, version)
      if (asked.mode === 'selected' && !asked.folders?.length)
        throw refuse(422, 'Choose at least one folder.')
      const selection = { ...currentSelection, ...asked, version: currentSelection.version + 1 }
      folders.set(params.uuid, selection)
      return { selection }
    })
  }

  /**
   * Saves what should happen with future emails from a sender. "priority_watch" adds the sender to
   * the watched ones, and all other actions are saved as a rule for the sender.
   */
  function applySenderRule(action: string, { from_name, from_email }: Sender) {
    const isSenderAddress = (address: string) => address.toLowerCase() === from_email.toLowerCase()
    if (action === 'priority_watch') {
      const isWatched = watches
        .all()
        .some(
          ({ archived, targets }) =>
            !archived && targets.some(({ target_value }) => isSenderAddress(target_value)),
        )
      if (!isWatched)
        watches.add({
          display_name: from_name || from_email,
          email_enabled: true,
          phone_enabled: false,
          source_type: 'email',
          targets: [{ target_type: 'exact_email', target_value: from_email }],
          watch_options: { topic: '', expires_at: null, all_accounts: true },
        })
      return
    }
    const existing = rules.all().find(({ sender_pattern }) => isSenderAddress(sender_pattern))
    if (existing) rules.change(existing.id, { action, archived: false })
    else rules.add({ sender_pattern: from_email, match_type: 'exact', action, label: from_name })
  }
  return {
    rules,
    watches,
    applySenderRule,
    /** Gives an email the category that it would have in a new review of this inbox. */
    categorizeEmail(letter: Email, inbox: string) {
      const isWatchForInbox = ({ inboxes: [only = inbox] }: PriorityWatch) =>
        only.toLowerCase() === inbox.toLowerCase()
      return categorizeEmailAndCountMatches(
        letter,
        rules.all(),
        watches.all().filter(isWatchForInbox),
      )
    },
  }
}

const DEFAULT_ALERTS = {
  immediate_alert_enabled: false,
  force_top_priority: true,
  bell_alert_enabled: true,
  email_alert_enabled: false,
  assistant_bell_alert_enabled: true,
  assistant_email_alert_enabled: false,
}

const SCOPES = [
  {
    value: 'primary',
    label: 'Primary',
    description: 'Only email that your provider sorts into Primary.',
  },
  {
    value: 'inbox',
    label: 'Whole inbox',
    description: 'Everything in your inbox, including promotions.',
  },
]
