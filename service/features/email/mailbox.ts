/*
 * Decides what the assistant may do in each inbox and records what it has done. A request for an
 * email becomes an action, which is refused, left pending or run at once, depending on the inbox's
 * permission for it. Pending actions are edited, dismissed or approved with a token that contains
 * their revision, and running one also changes the other tools involved. Settings have a version
 * of their own and remember which combination of permission and folder the user has accepted.
 * Rules and follow-ups are kept beside them, and follow-ups also create a reminder. Other features
 * use the returned functions to read settings and to save drafts or a writing style.
 */
import { formatLocalIsoDateTime } from '../../../src/lib/time.ts'
import { dateTimeFromNow, getIsoTimeMinutesAgo } from '../../company/dates.ts'
import { makeFile } from '../../company/makeFile.ts'
import { POSTER } from '../../company/photo.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import companies from '../companies/companies.ts'
import dailyTasks from '../daily-tasks/tasks.ts'
import files from '../files/files.ts'
import integrations, { type Mailbox } from '../integrations/integrations.ts'
import projects from '../projects/projects.ts'
import projectResources from '../projects/resources.ts'
import reminders from '../reminders/reminders.ts'
import serviceRequests from '../service-requests/requests.ts'
import { SAMPLE_EMAILS, MAIL_FOLDERS } from './emails.ts'
import emailTriage, { type ReviewItem } from './reviews.ts'

/**
 * Off refuses a requested action, ask leaves it pending for the user, and automatic runs it
 * immediately. Reply drafts are an exception, because they're pending in both cases.
 */
type Mode = 'off' | 'ask' | 'automatic'

export interface InboxSettings {
  /**
   * By action name. A missing action counts as off.
   */
  permissions: Record<string, Mode>
  /**
   * Folder paths by action name, except for drafts, whose folder is stored as "drafts". The Sent
   * folder is stored as "sent" and is needed for follow-ups.
   */
  folders: Record<string, string>
  writing_style: string
  /**
   * Grows by one with each save. A save has to contain the version that it's based on.
   */
  version: number
  /**
   * For each action of the assistant in a mailbox, the permission and folder that the user has
   * agreed to. If one of them changes, the user has to agree again.
   */
  consents: Record<string, string>
}

interface MailboxAction {
  id: number
  inbox: string
  action: string
  /**
   * One of pending, queued_draft, completed, failed or dismissed. Only pending actions can be
   * edited, dismissed or approved.
   */
  status: string
  /**
   * Revision of the action, incremented with each change. When the user approves or rejects the
   * action, the request has to contain the revision that the user has seen.
   */
  revision: number
  subject: string
  summary: string
  sender: string
  /**
   * Decides the order of the list. Each change through the endpoints sets it to the current time.
   */
  updated_at: string
  content: string
  folder: string
  attachment_name: string
  project_name: string
  company_name: string
  company_id: number
  project_id: number
  /**
   * Name of the attachment to save. The list of a company's files later finds the saved file by
   * this name.
   */
  part: string
  error: string
  message: string
  /**
   * The reviewed email that the action is for. Null if it doesn't come from a review, such as a
   * draft written on request. Steps that need the email are then skipped.
   */
  item: ReviewItem | null
}

interface Rule {
  id: number
  inbox: string
  name: string
  active: boolean
  /**
   * A rule for all inboxes is listed in each of them, even though it belongs to the one where it
   * was added.
   */
  scope: 'selected' | 'all'
  criteria: Record<string, string | number>
  actions: { action: string; folder?: string; instructions?: string }[]
}

interface Followup {
  id: number
  inbox: string
  direction: string
  subject: string
  correspondent: string
  /**
   * Has to be a date that Date.parse understands. The reminder starts at this time.
   */
  due_at: string
  done: boolean
}

/**
 * Endpoints for what the assistant is allowed to do in the user's mailboxes, and for its past and
 * pending actions there.
 */
export default function emailManagement(world: World) {
  const { getInboxes, getMailbox } = world.use(integrations)
  const triage = world.use(emailTriage)
  // Settings by mailbox uuid. An entry is created the first time an inbox is asked for.
  const settings = new Map<string, InboxSettings>()
  const actions = world.table<MailboxAction>({
    item: 'mailbox action',
    revision: true,
    blank: BLANK_ACTION,
    // Keeps a given time, which lets the sample actions lie in the past. Other new actions get the
    // current time.
    save: (action) => ({ ...action, updated_at: action.updated_at || new Date().toISOString() }),
    // Newest first. If two actions have the same time, the one that was added later comes first.
    sort: (a, b) => b.updated_at.localeCompare(a.updated_at) || b.id - a.id,
  })
  // Each check returns a message if the value is refused, and false if it's fine.
  const rules = world.table<Rule>({
    item: 'rule',
    blank: { scope: 'selected', active: true },
    check: {
      name: (name) => !name?.trim() && 'Give the rule a name.',
      // Empty texts and zeros don't count as a match, so a rule with only those is refused.
      criteria: (criteria) =>
        !Object.values(criteria ?? {}).some(Boolean) && 'Fill in at least one match.',
      actions(steps = []) {
        if (steps.length === 0) return 'Add at least one action.'
        return steps.some(({ action, folder }) => action === 'move' && !folder)
          ? 'Choose the folder to move to.'
          : false
      },
    },
  })
  const followups = world.table<Followup>({ item: 'follow-up', blank: { done: false } })

  const getInboxesExceptGmail = () => getInboxes().filter(({ provider }) => provider !== 'gmail')
  // The blank settings are cloned deeply. Otherwise, inboxes without their own settings would
  // share the same nested objects, and a change for one would appear in the others.
  const getOrCreateInboxSettings = (inboxUuid: string): InboxSettings => {
    const existing = settings.get(inboxUuid) ?? structuredClone(BLANK_SETTINGS)
    settings.set(inboxUuid, existing)
    return existing
  }
  const [estimates] = getInboxesExceptGmail()
  // Only the first inbox that isn't from Gmail gets sample actions. Without one, the lists start
  // empty.
  if (estimates) addSampleMailboxActions(estimates.uuid)

  function addSampleMailboxActions(inbox: string) {
    const [leak, , flashing, gutters] = SAMPLE_EMAILS
    if (!leak || !flashing || !gutters) return
    // The consents have to equal the keys that getPermissionAndFolderKey creates. For "move", no
    // folder is set, so its key ends with a space. Without that space, the consent would count as
    // missing.
    settings.set(inbox, {
      ...structuredClone(BLANK_SETTINGS),
      permissions: {
        draft: 'ask',
        archive: 'ask',
        move: 'ask',
        task: 'ask',
        save_attachment: 'ask',
      },
      folders: { archive: 'Archive', drafts: 'Drafts', sent: 'Sent' },
      version: 3,
      consents: { archive: 'ask Archive', move: 'ask ' },
    })
    const getSubjectAndSender = ({ subject, from_name }: typeof leak) => ({
      subject,
      sender: from_name,
    })
    // Uses the emails at indexes 24 down to 11, which are all newsletters. The oldest action is
    // added first, from 15 to 2 days ago, so that ids grow with time. Paging relies on this,
    // because it sorts by time but continues by id.
    for (let day = 14; day > 0; day--)
      actions.add({
        inbox,
        ...getSubjectAndSender(SAMPLE_EMAILS[10 + day]!),
        action: 'archive',
        status: 'completed',
        summary: `Moved to Archive: ${SAMPLE_EMAILS[10 + day]!.subject}`,
        folder: 'Archive',
        message: 'The email is in Archive.',
        updated_at: dateTimeFromNow(-day - 1, '06:00'),
      })
    actions.add({
      inbox,
      ...getSubjectAndSender(flashing),
      action: 'save_attachment',
      status: 'failed',
      summary: 'Save an attachment',
      attachment_name: 'label.zpl',
      error: 'This format can’t be read.',
      updated_at: dateTimeFromNow(-1, '17:00'),
    })
    actions.add({
      inbox,
      ...getSubjectAndSender(gutters),
      action: 'draft',
      status: 'pending',
      summary: 'Reply to the question about gutters',
      content: DRAFT,
      updated_at: getIsoTimeMinutesAgo(25),
    })
    followups.add({
      inbox,
      direction: 'waiting',
      subject: 'Gutters for the parish hall',
      correspondent: gutters.from_name,
      due_at: dateTimeFromNow(2),
    })
    rules.add({
      inbox,
      name: 'Leaks first',
      criteria: { meaning: 'Someone reports water coming in.' },
      actions: [{ action: 'alert' }, { action: 'draft', instructions: 'Say when Tom can come.' }],
    })
  }

  // The response doesn't contain the consent keys. It only says for each permission whether the
  // stored key still matches the current mode and folder.
  const getMailboxSettingsResponse = (box: Mailbox) => {
    const { consents, ...own } = getOrCreateInboxSettings(box.uuid)
    return {
      ...own,
      saved_permissions: own.permissions,
      connection_uuid: box.uuid,
      provider: box.provider,
      can_manage_mailbox: box.can_write,
      consent_valid: Object.fromEntries(
        Object.keys(own.permissions).map((action) => [
          action,
          consents[action] === getPermissionAndFolderKey(own, action),
        ]),
      ),
      consent_warnings: WARNINGS,
      last_error: '',
      last_checked_at: getIsoTimeMinutesAgo(4),
    }
  }
  // The revision, inbox and email are taken out of the response. The client gets the revision only
  // as part of a token, such as "12-3" for revision 3 of action 12.
  const toMailboxActionResponse = ({
    revision,
    item,
    message,
    inbox,
    ...action
  }: MailboxAction & { revision: number }) => ({
    ...action,
    approval_token: `${action.id}-${revision}`,
    result: { message },
  })
  const getMailboxAction = (id: string) => actions.get(id) as MailboxAction
  const getPendingMailboxAction = (id: string, token: unknown) => {
    const action = getMailboxAction(id)
    // The status and token are both checked. If the draft was edited in another window, its
    // revision is higher, so nobody approves a text that they haven't seen.
    if (action.status !== 'pending' || token !== `${action.id}-${action.revision}`)
      throw refuse(409, 'This action has changed since you opened it. Check it again.')
    return action
  }
  // The new time moves the action to the top of the list. The response contains the token for the
  // next request.
  const changeMailboxAction = (id: number, input: Partial<MailboxAction>) => ({
    action: toMailboxActionResponse(
      actions.change(id, { ...input, updated_at: new Date().toISOString() }),
    ),
  })

  world.on('GET /api/email-management', () => ({
    inboxes: getInboxesExceptGmail().map(({ uuid, label }) => ({ uuid, label })),
  }))
  world.on('GET /api/email-management/inbox/:uuid', ({ params, query }) => {
    const box = getMailbox(params.uuid)
    // A missing or zero value becomes Infinity, so that no action is filtered out and the first
    // page is returned.
    const before = Number(query.get('before')) || Infinity
    const all = actions.all().filter(({ inbox }) => inbox === box.uuid)
    const done = all.filter(({ status }) => status !== 'pending').filter(({ id }) => id < before)
    // With 15 finished actions with the ids 1 to 15, the first page has 15 to 8 and continues
    // before 8. The second page has 7 to 1 and an empty cursor, because nothing is left.
    const page = done.slice(0, 8)
    const activity = {
      actions: page.map(toMailboxActionResponse),
      next_before: done.length > page.length ? page.at(-1)?.id : '',
    }
    // Later pages only need more finished actions. Settings, rules and pending actions come with
    // the first page.
    if (query.has('before')) return activity
    return {
      ...activity,
      settings: getMailboxSettingsResponse(box),
      pending: all.filter(({ status }) => status === 'pending').map(toMailboxActionResponse),
      rules: rules.all().filter(({ inbox, scope }) => inbox === box.uuid || scope === 'all'),
      followups: followups.all().filter(({ inbox, done: isDone }) => inbox === box.uuid && !isDone),
    }
  })
  world.on('POST /api/email-management/inbox/:uuid/connect', ({ params, request }) => {
    const { label } = getMailbox(params.uuid)
    // The label is encoded because it can contain spaces or characters such as "&", which would
    // otherwise split the query.
    const page = `/settings/integrations/outlook-email/connect?add_account=1&label=${encodeURIComponent(label)}`
    return { url: new URL(page, request.url).href }
  })
  world.on('GET /api/email-management/inbox/:uuid/folders', ({ params }) => {
    getMailbox(params.uuid)
    // Only the first slash is replaced, which is enough for these paths: "Suppliers/Invoices"
    // becomes "Suppliers / Invoices".
    return {
      folders: MAIL_FOLDERS.map(({ value }) => ({ value, label: value.replace('/', ' / ') })),
      defaults: {
        archive: 'Archive',
        junk: 'Junk',
        trash: 'Trash',
        drafts: 'Drafts',
        sent: 'Sent',
      },
    }
  })
  world.on('PUT /api/email-management/inbox/:uuid/settings', ({ params, json }) => {
    const box = getMailbox(params.uuid)
    const currentSettings = getOrCreateInboxSettings(box.uuid)
    const asked = json<InboxSettings & { consent_acceptances: Record<string, boolean> }>()
    const { permissions = {}, folders = {}, writing_style = '', consent_acceptances = {} } = asked
    // A missing version counts as 0, which matches an inbox whose settings have never been saved.
    if ((asked.version ?? 0) !== currentSettings.version)
      throw refuse(409, 'These settings have changed since you opened them. Reload them first.')
    // Replaces the permissions, folders and writing style as a whole. Whatever the request leaves
    // out becomes empty, so the client has to send all of them.
    const next = { permissions, folders, writing_style, version: currentSettings.version + 1 }
    // Works on a copy, so that a refused request leaves the stored consents unchanged.
    const consents = { ...currentSettings.consents }
    // New consents are stored for the settings being saved, not for the current ones. This has to
    // happen before the check below, which compares with the same settings.
    for (const [action, isGiven] of Object.entries(consent_acceptances))
      if (isGiven) consents[action] = getPermissionAndFolderKey(next, action)
    // Example: Archiving was accepted as "ask Archive". If the folder changes to Old, the new key
    // is "ask Old", and saving is refused until the user accepts again.
    const missing = Object.keys(permissions).find(
      (action) =>
        needsMailboxActionConsent(action, permissions[action]) &&
        consents[action] !== getPermissionAndFolderKey(next, action),
    )
    if (missing) throw refuse(422, 'Accept the warning for each action first.')
    settings.set(box.uuid, { ...next, consents })
    return { settings: getMailboxSettingsResponse(box) }
  })

  world.on('GET /api/email-management/actions/:id', ({ params }) => ({
    action: toMailboxActionResponse(getMailboxAction(params.id)),
  }))
  world.on('PATCH /api/email-management/actions/:id/draft', ({ params, json }) => {
    const { content, approval_token } = json<{ content: string; approval_token: string }>()
    const { id } = getPendingMailboxAction(params.id, approval_token)
    if (!content?.trim()) throw refuse(422, 'Write something first.')
    // Editing creates a new revision, so the old token can't be used to approve the draft. The
    // response contains the new one.
    return changeMailboxAction(id, { content })
  })
  world.on('POST /api/email-management/actions/:id/dismiss', ({ params, json }) => {
    const { id } = getPendingMailboxAction(params.id, json()['approval_token'])
    // A dismissed action stays in the table and is listed with the finished ones.
    return changeMailboxAction(id, { status: 'dismissed' })
  })
  world.on('POST /api/email-management/actions/:id/approve', ({ params, json }) => {
    const { id } = getPendingMailboxAction(params.id, json()['approval_token'])
    return runMailboxAction(id)
  })

  /**
   * Runs one of the assistant's mailbox actions, including what it changes in other tools, such as
   * adding a task.
   */
  function runMailboxAction(actionId: number) {
    const { action, item, folder, part, project_id } = actions.get(actionId)
    if (action === 'task' && item)
      world.use(dailyTasks).add({ title: `Answer ${item.from_name}: ${item.subject}` })
    if (action === 'service_request' && item)
      world.use(serviceRequests).add({
        subject: item.subject,
        description: item.body,
        source: 'email',
        client_name: item.from_name,
        client_email: item.from_email,
        created_at: new Date().toISOString(),
      })
    if (action === 'save_attachment') {
      // The file is added first, because sharing it with a project needs its id. A project id of 0
      // means that no project was chosen.
      const { id: file } = world.use(files).add({ content: createSampleAttachment(part, item) })
      if (project_id) world.use(projectResources).shareItem(project_id, 'file', file)
    }
    if (item && (action === 'mark_read' || action === 'mark_unread'))
      item.is_unread = action === 'mark_unread'
    // Actions that move an email have no message of their own, so they name the folder, as in "The
    // email is in Archive."
    const message = DONE_MESSAGES[action] ?? `The email is in ${folder}.`
    return changeMailboxAction(actionId, { status: 'completed', message })
  }

  world.on('POST /api/email-management/inbox/:uuid/rules', ({ params, json }) => {
    const { id, ...rule } = json<Rule>()
    const { uuid: inbox } = getMailbox(params.uuid)
    // An id means that an existing rule is edited. For a new rule, the inbox from the path
    // replaces one in the request body.
    if (id) rules.change(id, rule)
    else rules.add({ ...rule, inbox })
  })
  world.on('PATCH /api/email-management/followups/:id', ({ params }) => {
    const { id } = followups.change(params.id, { done: true })
    // Uses the same key with which the reminder was saved, so that a completed follow-up no longer
    // reminds the user.
    world.use(reminders).deleteReminder(`follow-up ${id}`)
  })

  world.on('POST /api/email-management/message/details', ({ json }) => {
    const { run_uuid, item_id } = json<{ run_uuid: string; item_id: number }>()
    const box = getMailbox(triage.getReview(run_uuid).mailbox.uuid)
    const { attachments } = triage.getReviewItem(run_uuid, item_id)
    return {
      settings: getMailboxSettingsResponse(box),
      folders: MAIL_FOLDERS.map(({ value }) => ({ value, label: value.replace('/', ' / ') })),
      attachments: attachments.map(({ name, supported }) => ({ part: name, name, supported })),
    }
  })
  // Choices for where an attachment can go. Only active projects are offered, but all companies.
  world.on('GET /api/email-management/targets', () => ({
    projects: world
      .use(projects)
      .all()
      .filter(({ status }) => status === 'active')
      .map(({ id, project_name: name }) => ({ id, name })),
    companies: world
      .use(companies)
      .companies.all()
      .map(({ id, company_name: name }) => ({ id, name })),
  }))
  world.on('POST /api/email-management/message/action', ({ json }) => {
    const asked = json<{
      run_uuid: string
      item_id: number
      mailbox_action: string
      options: Partial<Record<'folder' | 'part' | 'instructions', string>> &
        Partial<Record<'project_id' | 'company_id', number>>
    }>()
    const { mailbox_action: action = '', options = {} } = asked
    // The inbox comes from the review, not from the request. This way, the permissions of the
    // mailbox that was reviewed are the ones that apply.
    const box = getMailbox(triage.getReview(asked.run_uuid).mailbox.uuid)
    const item = triage.getReviewItem(asked.run_uuid, asked.item_id)
    const { permissions, folders } = getOrCreateInboxSettings(box.uuid)
    const mode = permissions[action] ?? 'off'
    if (mode === 'off') throw refuse(422, 'This action is off for this inbox.')
    // A draft doesn't start as pending, because it has no text yet and can't be approved before
    // that. A folder chosen in the request takes precedence over the one in the settings.
    const { id } = actions.add({
      inbox: box.uuid,
      action,
      status: action === 'draft' ? 'queued_draft' : 'pending',
      subject: item.subject,
      summary: LABELS[action] ?? action,
      sender: item.from_name,
      folder: options.folder ?? folders[action] ?? '',
      part: options.part ?? '',
      attachment_name: options.part ?? '',
      company_id: options.company_id ?? 0,
      project_id: options.project_id ?? 0,
      project_name: world.use(projects).find(options.project_id)?.project_name ?? '',
      company_name: world.use(companies).companies.find(options.company_id)?.company_name ?? '',
      item,
    })
    // Returns before the mode is checked, so a draft waits for approval even if the permission is
    // automatic.
    if (action === 'draft') {
      const about = options.instructions?.trim()
      // Greets the sender by the first word of the name, or with "there" if the name is empty.
      // Instructions from the user replace the standard sentence.
      const content = `Hello ${item.from_name.split(' ')[0] || 'there'},\n\n${about ? `${about}\n\n` : 'Thank you for your message. We’ll look at it today and get back to you.\n\n'}Best regards,\n${world.use(session).user.preferred_name}`
      // The response below still shows the queued draft. After three seconds, the action gets its
      // text and becomes pending, with a new token.
      world.job(3000, () => void changeMailboxAction(id, { status: 'pending', content }))
      return { action: toMailboxActionResponse(actions.get(id)) }
    }
    return mode === 'automatic'
      ? runMailboxAction(id)
      : { action: toMailboxActionResponse(actions.get(id)) }
  })
  world.on('POST /api/email-management/message/followup', ({ json }) => {
    const { run_uuid, item_id, direction = '', due_at = '' } = json<Record<string, string>>()
    const { subject, from_name: correspondent } = triage.getReviewItem(run_uuid, item_id)
    const { uuid: inbox } = triage.getReview(run_uuid).mailbox
    if (!getOrCreateInboxSettings(inbox).folders['sent'])
      throw refuse(422, 'Choose your Sent folder for this inbox first.')
    // A missing date is an empty text, which can't be parsed either and is refused here. Nothing
    // has been saved at this point.
    if (Number.isNaN(Date.parse(due_at))) throw refuse(422, 'Choose a date and time.')
    const { id } = followups.add({ inbox, direction, subject, correspondent, due_at })
    // The follow-up has to be added first, because the reminder's key contains its id.
    world.use(reminders).saveReminder({
      recordKey: `follow-up ${id}`,
      message: `Follow up with ${correspondent || 'the sender'}: ${subject || 'an email without a subject'}`,
      start: formatLocalIsoDateTime(new Date(due_at)),
      frequency: 'once',
      interval: 1,
    })
    return { message: 'Follow-up saved. You’ll get a reminder unless a reply comes first.' }
  })
  world.on('GET /api/email-management/company/:id/files', ({ params }) => ({
    files: actions
      .all()
      .filter(
        ({ company_id, status }) => company_id === Number(params.id) && status === 'completed',
      )
      .flatMap(({ part }) => {
        // Files are matched by name only, so the last one with this name is used. If there's none,
        // the empty array drops the entry from the list.
        const file = world
          .use(files)
          .all()
          .findLast(({ content }) => content.name === part)
        return file ? { id: file.id, original_name: part, status: 'ready' } : []
      }),
  }))

  return {
    getSettings: getOrCreateInboxSettings,
    /** Saves an email as a draft in the inbox that the user has named, or else in the first one. */
    saveDraft(wish: string, letter: Pick<MailboxAction, 'subject' | 'sender' | 'content'>) {
      const [first, ...otherInboxes] = getInboxesExceptGmail()
      // The label has to appear in the wish with the same upper and lower case. The first inbox
      // isn't searched for, because it's used anyway if no other one matches.
      const inbox = otherInboxes.find(({ label }) => wish.includes(label)) ?? first
      if (!inbox) throw refuse(409, 'Connect a mailbox that Quorvin can make changes in first.')
      const summary = `Email to ${letter.sender}`
      const { id } = actions.add({
        ...letter,
        inbox: inbox.uuid,
        action: 'draft',
        status: 'pending',
        summary,
      })
      // Completes the action right away, without waiting for approval. The action has no reviewed
      // email, so only its status, message and time change.
      runMailboxAction(id)
      return inbox
    },
    /** Saves a suggested writing style that the user has accepted. */
    saveWritingStyle(uuid: string, writing_style: string, version: unknown) {
      const currentSettings = getOrCreateInboxSettings(uuid)
      if (version !== currentSettings.version)
        throw refuse(409, 'These settings have changed since you opened them. Reload them first.')
      // Permissions, folders and consents are kept. The new version makes settings forms that were
      // opened earlier reload before they can save.
      settings.set(uuid, {
        ...currentSettings,
        writing_style,
        version: currentSettings.version + 1,
      })
      return getMailboxSettingsResponse(getMailbox(uuid))
    },
  }
}

/**
 * These actions take an email out of its folder, so they need consent even if the assistant asks
 * each time.
 */
const MOVES = ['move', 'archive', 'junk', 'trash']

/**
 * Drafting needs no consent with "ask", but does with "automatic". Archiving needs it with both.
 * An action that's off or has no permission never needs it.
 */
const needsMailboxActionConsent = (action: string, mode: Mode = 'off') =>
  mode !== 'off' && (mode === 'automatic' || MOVES.includes(action))

/**
 * Returns the permission and folder of a mailbox action as a key. The user's consent is only valid
 * for this combination.
 */
const getPermissionAndFolderKey = (
  { permissions, folders }: Pick<InboxSettings, 'permissions' | 'folders'>,
  action: string,
) => `${permissions[action]} ${folders[action === 'draft' ? 'drafts' : action] ?? ''}`

/**
 * Only a template. It has to be cloned before use, because its nested objects would otherwise be
 * shared.
 */
const BLANK_SETTINGS: InboxSettings = {
  permissions: {},
  folders: {},
  writing_style: '',
  version: 0,
  consents: {},
}

const BLANK_ACTION: Partial<MailboxAction> = {
  content: '',
  folder: '',
  attachment_name: '',
  project_name: '',
  company_name: '',
  company_id: 0,
  part: '',
  error: '',
  message: '',
  item: null,
}

/**
 * The keys are action names, except for "automatic", which is a mode and concerns any action.
 */
const WARNINGS = {
  automatic: 'It runs without asking whenever you request it or a rule matches.',
  move: 'Emails leave the folder where you’d expect them.',
  archive: 'Archived emails are no longer in your inbox.',
  junk: 'Your provider may automatically delete mail in Junk after a while.',
  trash: 'Your provider may automatically delete mail in Trash after a while.',
}

/**
 * The ending of the name decides the content, in upper or lower case: "roof.JPG" becomes a photo.
 * Other files contain the email's subject and summary, or just the file name if there's no email.
 */
const createSampleAttachment = (name: string, item: ReviewItem | null) =>
  /\.jpe?g$/i.test(name)
    ? new File([POSTER], name, { type: 'image/jpeg' })
    : makeFile(name, `# ${item?.subject ?? name}\n\n${item?.summary ?? ''}`)

/**
 * Describes an action in the list. An action that's missing here is shown with its internal name.
 */
const LABELS: Record<string, string> = {
  mark_read: 'Mark as read',
  mark_unread: 'Mark as unread',
  draft: 'Prepare a reply draft',
  move: 'Move to a folder',
  archive: 'Archive',
  junk: 'Move to Junk',
  trash: 'Move to Trash',
  save_attachment: 'Save an attachment',
  task: 'Create a Daily Task',
  service_request: 'Create a Service Request',
}

/**
 * Only for actions whose result isn't a folder that the user has chosen. An action without an
 * entry gets a sentence with its folder.
 */
const DONE_MESSAGES: Record<string, string> = {
  mark_read: 'The email is marked as read.',
  mark_unread: 'The email is marked as unread.',
  draft: 'The reply is in your Drafts folder. Nothing was sent.',
  save_attachment: 'The attachment is in My Files.',
  task: 'The task is on your list for today.',
  service_request: 'The request is in your list.',
}

/**
 * Text of the pending sample reply. It answers the fourth sample email, so the two have to be
 * changed together.
 */
const DRAFT = `Dear Paul,

Thank you for asking. Tom can measure the parish hall next week. Would Tuesday morning work for you? The chapel’s color is available for gutters, too.

Best regards,
Maya`
