/*
 * Keeps the leads and sales targets of a world and serves them to the lead tracker's pages, the
 * dashboard and other features. Reads pass through a visibility filter based on the session's
 * role, and changes to a lead through a chain that checks visibility, then edit rights, then the
 * revision the client saw, before the change and its activity entry are written together.
 * Preferences are kept apart, by user, and saving them can import leads from a CRM. Sales figures
 * aren't stored but computed from the leads on each request.
 */
import { createResourceChangedEvent } from '../../assistant/events.ts'
import { OWNER } from '../../company/company.ts'
import { paginate } from '../../world/paging.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import contacts, { getContactName } from '../contacts/contacts.ts'
import dashboard from '../home/dashboard.ts'
import integrations from '../integrations/integrations.ts'
import people from '../users/people.ts'
import { LEADS, CRM_LEADS } from './sample.ts'

export interface Lead {
  id: number
  /**
   * Clients send this number back as expected_revision when they change the lead.
   */
  revision: number
  title: string
  company: string
  contact_name: string
  email: string
  phone: string
  requirement: string
  budget: number | null
  currency: string
  stage: 'new' | 'contacted' | 'qualified' | 'quoted' | 'won' | 'lost'
  deal_value: number | null
  expected_close: string | null
  /**
   * Required for won and lost leads. Its year and month decide in which period the sale is
   * counted.
   */
  closed_at: string | null
  lost_reason: string
  notes: string
  next_action: string
  follow_up_at: string | null
  assigned_user_id: number | null
  added_by: number
  /**
   * "manual" unless something else is given. Imported leads have "crm".
   */
  source: string
  contact_id: number | null
  archived_at: string | null
  /**
   * Marks a lead that is in the trash. The row stays in the table until it is purged.
   */
  deleted_at: string | null
  updated_at: string
  /** Records of external services that the lead came from or is saved in. */
  sources: LeadSource[]
  /** The market research lists that include the lead. */
  saved_lists: { id: number; title: string }[]
  /**
   * The newest entry comes first.
   */
  activity: { created_at: string; action: string; details: string }[]
}

export interface LeadSource {
  provider: string
  /**
   * The key of an entry in CRMS, such as "hubspot:main", when the lead was imported from or sent
   * to a CRM.
   */
  connection_key: string
  resource_type: string
  remote_id: string
  remote_status?: string
  label: string
  available: boolean
  verified_at: string | null
  crm_owner?: { state: string; name?: string; role?: string }
  source_site?: string
  fields: Record<string, unknown>
}

/** The sales target for one month, of a user or of the whole company. */
export interface SalesTarget {
  id: number
  revision: number
  /** The user whose sales target this is. Null for the target of the whole company. */
  user_id: number | null
  /** The month of the target, for example "2026-12". */
  month: string
  currency: string
  amount: number
}

interface Settings {
  pull_connections: string[]
  inactivity_days: number
  internal: boolean
  email: boolean
  morning: boolean
}

const PAGE_SIZE = 50
export const STAGES: readonly Lead['stage'][] = [
  'new',
  'contacted',
  'qualified',
  'quoted',
  'won',
  'lost',
]

/**
 * Endpoints for leads, which are potential customers, and for the company's sales and sales
 * targets.
 */
export default function leadTracker(world: World) {
  const currentSession = world.use(session)
  const users = world.use(people)
  const contactTable = world.use(contacts)
  const { isConnected } = world.use(integrations)
  // An empty email gives null straight away. Otherwise, a lead without an email would be linked to
  // the first contact that has none either.
  const findContactIdByEmail = (email: string) =>
    (email && contactTable.all().find((contact) => contact.email === email)?.id) || null
  const leads = world.table<Lead>({
    item: 'lead',
    revision: true,
    // This is a function because the defaults depend on who is signed in when it is called.
    blank: () => ({
      ...createDefaultLeadFields(),
      assigned_user_id: currentSession.user.id,
      added_by: currentSession.user.id,
    }),
    sample: LEADS.map((lead) => ({ ...lead, contact_id: findContactIdByEmail(lead.email ?? '') })),
    // The latest change comes first, and the higher id wins a tie. The "recent" lists rely on this
    // order, as they just take the first five leads.
    sort: (a, b) => b.updated_at.localeCompare(a.updated_at) || b.id - a.id,
    check: {
      // A check gives false for a valid value and the message to show for an invalid one.
      title: (title) => !title?.trim() && 'Give the lead a title.',
      stage: (stage) => !STAGES.includes(stage!) && 'Choose one of the stages.',
      email: (email) =>
        Boolean(email) && !/^\S+@\S+$/.test(email!) && 'This isn’t an email address.',
      // Number(null) is 0 and Number(undefined) is NaN. Neither is below 0, so a deal may have no
      // value yet.
      deal_value: (value) => Number(value) < 0 && 'A deal’s value can’t be less than 0.',
      // Moving a lead to won or lost needs a close date, since the sales figures are grouped by
      // it.
      closed_at: (date, { stage }) =>
        (stage === 'won' || stage === 'lost') && !date && 'Enter the actual close date.',
    },
  })
  // Each sample month gets two targets: 15,000 for the company, whose user_id stays null, and
  // 9,000 for the owner.
  const targets = world.table<SalesTarget>({
    item: 'target',
    revision: true,
    blank: { user_id: null, currency: 'USD' },
    sample: TARGET_MONTHS.flatMap((month) => [
      { month, amount: 15_000 },
      { month, amount: 9000, user_id: OWNER.id },
    ]),
  })
  // A user has no entry before the first save. Until then the defaults apply with revision 1, so a
  // first save must expect 1 and stores 2.
  const preferences = new Map<number, { revision: number; settings: Settings }>()
  const getTrackerPreferences = (userId: number) =>
    preferences.get(userId) ?? { revision: 1, settings: SETTINGS }

  const isCurrentUserTeamMember = () => currentSession.role !== 'client'
  // Assigned users can change their own leads, whatever their role. Leads of others can be changed
  // by roles other than client and staff.
  const canChangeLead = ({ assigned_user_id }: Lead) =>
    assigned_user_id === currentSession.user.id ||
    (isCurrentUserTeamMember() && currentSession.role !== 'staff')
  const getVisibleLeads = () =>
    leads
      .all()
      .filter(
        (lead) => isCurrentUserTeamMember() || lead.assigned_user_id === currentSession.user.id,
      )
  const getVisibleLeadOrThrow = (id: unknown) => {
    const lead = leads.get(id)
    // The lead is looked for by identity, so the table has to return the same object from get()
    // and all(). Clients get a 404 for someone else's lead, which doesn't reveal that it exists.
    if (!getVisibleLeads().includes(lead)) throw refuse(404, 'This lead no longer exists.')
    return lead
  }
  const toLeadResponse = (lead: Lead) => ({
    ...lead,
    can_edit: canChangeLead(lead),
    assigned_to_name: users.getName(lead.assigned_user_id),
    added_by_name: users.getName(lead.added_by),
  })
  /**
   * Returns the leads that match the filters of a list or an export. This can include leads that
   * were already won or lost.
   */
  const findLeads = (query: URLSearchParams) => {
    // A missing or unknown view falls back to the active leads.
    const isInView = VIEWS[query.get('view') ?? ''] ?? VIEWS['active']!
    // A client who asks for the company's leads isn't refused, but gets only their own.
    const ofAll = query.get('scope') === 'company' && isCurrentUserTeamMember()
    return getVisibleLeads().filter(
      (lead) =>
        isInView(lead) &&
        (ofAll || lead.assigned_user_id === currentSession.user.id) &&
        matchesSearch(query, lead.title, lead.company, lead.contact_name, lead.email, lead.phone),
    )
  }

  world.on('GET /api/lead-tracker', ({ query }) => {
    // The stage is left out of this search and applied afterwards. This way, stage_counts still
    // covers the other stages while one of them is selected.
    const found = findLeads(query)
    const stage = query.get('stage')
    const { rows, pagination } = paginate(
      found.filter((lead) => !stage || lead.stage === stage),
      query,
      PAGE_SIZE,
    )
    const ofAll = query.get('scope') === 'company' && isCurrentUserTeamMember()
    // The summary ignores the view and the search text, so its numbers stay the same while the
    // user filters the list.
    const openLeads = getVisibleLeads().filter(
      (lead) => isActiveLead(lead) && (ofAll || lead.assigned_user_id === currentSession.user.id),
    )
    return {
      leads: rows.map(toLeadResponse),
      total: pagination.total,
      has_more: pagination.has_more,
      has_records: getVisibleLeads().length > 0,
      team: isCurrentUserTeamMember(),
      summary: { open: openLeads.length, needs_attention: openLeads.filter(isFollowUpDue).length },
      stage_counts: Object.fromEntries(
        STAGES.map((name) => [name, found.filter((lead) => lead.stage === name).length]),
      ),
      preferences: getTrackerPreferences(currentSession.user.id),
      connections: getConnectedCrms(),
      salespeople: users.getTeam().map(({ id, name }) => ({ id, name })),
    }
  })
  world.on('GET /api/lead-tracker/:id', ({ params }) => {
    const lead = getVisibleLeadOrThrow(params.id)
    const person = contactTable.find(lead.contact_id)
    return { lead: toLeadResponse(lead), linked_people: person ? [person] : [] }
  })

  const changeLeadAndLogActivity = (
    lead: Lead,
    action: string,
    input: Partial<Lead>,
    details = '',
  ) => {
    // Turns "2026-12-05T09:07:03.123Z" into "2026-12-05 09:07:03", still in UTC.
    const created_at = new Date().toISOString().replace('T', ' ').slice(0, 19)
    const activity = [{ created_at, action, details }, ...lead.activity]
    // The activity and time come after the input, so a caller can't overwrite the log or the time
    // of the change.
    return leads.change(lead.id, { ...input, activity, updated_at: new Date().toISOString() })
  }
  const getChangeableLead = (id: unknown) => {
    const lead = getVisibleLeadOrThrow(id)
    if (!canChangeLead(lead))
      throw refuse(403, 'Only the assigned salesperson or an administrator can change a lead.')
    return lead
  }
  const getLeadAtExpectedRevision = ({ lead_id, expected_revision }: Partial<Mutation>) =>
    leads.getAtRevision(getChangeableLead(lead_id).id, expected_revision)
  const saveLead = (mutation: Partial<Mutation>) => {
    const { changes = {} } = mutation
    // Without a lead_id, a new lead is added and no revision is needed. The changes may name
    // another assigned user, but added_by comes last and is therefore always the current user.
    if (mutation.lead_id === undefined)
      return leads.add({
        assigned_user_id: currentSession.user.id,
        ...changes,
        added_by: currentSession.user.id,
      })
    const lead = getLeadAtExpectedRevision(mutation)
    // For changes to deal_value and next_action, this gives "deal value, next action".
    const details = Object.keys(changes).join(', ').replaceAll('_', ' ')
    // Sending the stage that the lead already has counts as an ordinary update.
    const isMoved = changes.stage && changes.stage !== lead.stage
    return changeLeadAndLogActivity(
      lead,
      isMoved ? 'stage_changed' : 'updated',
      changes,
      changes.stage ?? details,
    )
  }
  const saveSettingsAndImportNewLeads = ({ settings, expected_revision }: Partial<Mutation>) => {
    // Holds on to the old preferences, because the import below compares the new list of CRMs with
    // the old one after the new one is stored.
    const storedPreferences = getTrackerPreferences(currentSession.user.id)
    if (storedPreferences.revision !== expected_revision)
      throw refuse(409, 'These preferences were changed in another window.')
    const days = settings?.inactivity_days ?? 0
    // Written as a negated range so that a value that isn't a number is refused too. Missing
    // settings count as 0 days and also fail.
    if (!settings || !(days >= 1 && days <= 365))
      throw refuse(422, 'Choose between 1 and 365 days without activity.')
    const saved = { revision: storedPreferences.revision + 1, settings }
    preferences.set(currentSession.user.id, saved)
    // Only CRMs that weren't selected before are imported. Saving again with the same selection
    // brings in nothing.
    const brought = settings.pull_connections
      .filter((key) => !storedPreferences.settings.pull_connections.includes(key))
      .flatMap(importLeadsFromCrm)
    return {
      success: true,
      message: 'Preferences saved.',
      lead: saved,
      ...(brought.length > 0 && {
        ui_events: [createResourceChangedEvent('lead_tracker', brought[0]!.id)],
      }),
    }
  }
  /** Imports leads from a CRM, except for those that already exist here. */
  const importLeadsFromCrm = (crmKey: string) => {
    const crm = getConnectedCrms().find((it) => it.key === crmKey)
    // A CRM that isn't connected brings in nothing, although its key stays in the saved
    // preferences.
    if (!crm) return []
    // Emails are compared with all leads, not just visible ones. A lead in the trash still counts
    // as existing, so it comes back through an import only after it was purged.
    const isNew = ({ email }: Partial<Lead>) => !leads.all().some((lead) => lead.email === email)
    return (CRM_LEADS[crmKey] ?? [])
      .filter(isNew)
      .map((lead) => leads.add({ ...lead, source: 'crm', sources: [createLeadSource(lead, crm)] }))
  }
  const saveSalesTarget = ({ target, expected_revision }: Partial<Mutation>) => {
    const { scope, period_start = '', currency, amount } = target ?? {}
    if (scope === 'company' && currentSession.role === 'staff')
      throw refuse(403, 'Only an account administrator can set the company’s target.')
    // Null marks the target of the whole company. Any other scope sets the target of the current
    // user.
    const user_id = scope === 'company' ? null : currentSession.user.id
    // Cuts a date such as "2026-12-01" to "2026-12", the form in which targets are stored.
    const month = period_start.slice(0, 7)
    const existingTarget = findSalesTarget(month, currency, user_id)
    // To create a target, the client has to send null as the expected revision. If someone else
    // has created it in the meantime, its revision isn't null and the request is refused.
    if ((existingTarget?.revision ?? null) !== expected_revision)
      throw refuse(409, 'Someone else has changed this target since you opened it.')
    // The amount arrives as text, so it's converted before it is stored.
    if (existingTarget) targets.change(existingTarget.id, { amount: Number(amount) })
    else targets.add({ month, user_id, currency: currency ?? 'USD', amount: Number(amount) })
    return { success: true, message: 'Sales target saved.' }
  }
  // Month, currency and user together identify a target, so USD and EUR targets for the same month
  // exist side by side.
  const findSalesTarget = (month: string, currency: string | undefined, user_id: number | null) =>
    targets
      .all()
      .find((it) => it.month === month && it.currency === currency && it.user_id === user_id)

  const getCurrentTime = () => new Date().toISOString()
  // The actions that work on a single lead. Each checks rights and revision through
  // getLeadAtExpectedRevision before it changes anything, except when "save" adds a new lead. The
  // result is the lead, or null if it's gone.
  const actions: Record<string, (mutation: Partial<Mutation>) => Lead | null> = {
    save: saveLead,
    archive: (asked) =>
      changeLeadAndLogActivity(getLeadAtExpectedRevision(asked), 'archived', {
        archived_at: getCurrentTime(),
      }),
    trash: (asked) =>
      changeLeadAndLogActivity(getLeadAtExpectedRevision(asked), 'moved_to_trash', {
        deleted_at: getCurrentTime(),
      }),
    // Clears both marks, so a lead that was archived before it went to the trash doesn't return to
    // the archive.
    restore: (asked) =>
      changeLeadAndLogActivity(getLeadAtExpectedRevision(asked), 'restored', {
        archived_at: null,
        deleted_at: null,
      }),
    // Clearing the date means that the lead no longer counts as due until a new follow-up is
    // planned.
    touch: (asked) =>
      changeLeadAndLogActivity(getLeadAtExpectedRevision(asked), 'followed_up', {
        follow_up_at: null,
      }),
    purge(asked) {
      const lead = getLeadAtExpectedRevision(asked)
      // Deleting for good takes two steps: the lead must already be in the trash, and the request
      // must confirm it.
      if (!asked.confirm_permanent_delete || !lead.deleted_at)
        throw refuse(422, 'Only leads in the trash can be permanently deleted.')
      leads.remove(lead.id)
      return null
    },
  }
  const runLeadAction = (asked: Partial<Mutation>) => {
    const runAction = actions[asked.action ?? '']
    if (!runAction) throw refuse(422, 'Lead Tracker doesn’t support this action.')
    return runAction(asked)
  }
  world.on('POST /api/lead-tracker/mutate', ({ json }) => {
    const asked = json<Mutation>()
    // Preferences and targets aren't leads, so they are handled before the lead actions and build
    // their own responses.
    if (asked.action === 'settings') return saveSettingsAndImportNewLeads(asked)
    if (asked.action === 'target') return saveSalesTarget(asked)
    // After a purge there is no lead, so the event below takes its id from the request.
    const lead = runLeadAction(asked)
    return {
      success: true,
      message: 'Lead updated.',
      ui_events: [createResourceChangedEvent('lead_tracker', lead?.id ?? asked.lead_id ?? 0)],
    }
  })
  /** Returns the id of the lead's contact. Creates the contact if there is none. */
  const getOrCreateContactId = (lead: Lead) => {
    // Splits at spaces: "Ada van Dale" becomes the first name "Ada" and the last name "van Dale".
    // A lead without a contact name uses its company, or else its title.
    const [first_name = '', ...lastNameParts] = (
      lead.contact_name ||
      lead.company ||
      lead.title
    ).split(' ')
    // The linked contact is preferred, then one with the same email. If the linked contact can't
    // be found any more, the search by email still applies.
    const existingContactId =
      contactTable.find(lead.contact_id)?.id ?? findContactIdByEmail(lead.email)
    const { company, email, phone } = lead
    const fields = { company, email, phone, type: 'lead' as const, source: 'lead' }
    return (
      existingContactId ??
      contactTable.add({ ...fields, first_name, last_name: lastNameParts.join(' ') }).id
    )
  }
  world.on('POST /api/lead-tracker/handoff', ({ json }) => {
    // This check comes first so that a refused request doesn't leave a new contact behind.
    const lead = getLeadAtExpectedRevision(json<Mutation>())
    const contact_id = getOrCreateContactId(lead)
    // Saving the id with the lead makes a second handoff find the same contact.
    changeLeadAndLogActivity(lead, 'saved_to_contacts', { contact_id })
    return {
      success: true,
      message: `${getContactName(contactTable.get(contact_id))} is in your contacts.`,
      ui_events: [createResourceChangedEvent('lead_tracker', lead.id)],
    }
  })

  /** Creates a contact for the lead in a CRM, and saves a link to this contact with the lead. */
  const sendLeadToCrm = (id: unknown, crm: Crm) => {
    const lead = getChangeableLead(id)
    // Removes an earlier link to the same CRM, so sending a lead again replaces the link and
    // doesn't add a second one. Links to other CRMs stay.
    const otherSources = lead.sources.filter((it) => it.connection_key !== crm.key)
    const sources = [...otherSources, createLeadSource(lead, crm)]
    return changeLeadAndLogActivity(lead, 'sent_to_crm', { sources }, crm.provider)
  }
  // Builds the link record without contacting the CRM. The remote id joins the first two letters
  // of the provider and the world's next id, for example "jo-17" for JobNimbus. The fields are a
  // copy of the lead's details at this moment and don't follow later changes.
  const createLeadSource = (
    { contact_name, company, email, phone }: Partial<Lead>,
    { key, provider }: Crm,
  ): LeadSource => ({
    provider: provider.toLowerCase(),
    connection_key: key,
    resource_type: 'contact',
    remote_id: `${provider.slice(0, 2).toLowerCase()}-${world.nextId()}`,
    label: provider,
    available: true,
    verified_at: getCurrentTime(),
    fields: { name: contact_name, company, email, phone },
  })
  // The provider's name in lower case has to equal the key of its integration, as "JobNimbus" does
  // with "jobnimbus".
  const getConnectedCrms = () => CRMS.filter(({ provider }) => isConnected(provider.toLowerCase()))

  world.on('GET /api/lead-tracker/summary', ({ query }) => {
    const currentUserId = currentSession.user.id
    const team = isCurrentUserTeamMember()
    const ofCompany = team && query.get('scope') === 'company'
    const currency = query.get('currency') || 'USD'
    // Without a year, the summary covers the current one.
    const year = query.get('year') || getMonthFromNow(0).slice(0, 4)

    // Leads in the trash count nowhere, but archived ones stay in, so that archiving a won lead
    // doesn't lower the sales.
    const counted = leads
      .all()
      .filter((lead) => !lead.deleted_at && (ofCompany || lead.assigned_user_id === currentUserId))
    const sales = counted.filter((lead) => lead.currency === currency)
    // Archived leads are left out here, since nobody is working on them. This list includes all
    // currencies.
    const openLeads = counted.filter((lead) => isOpen(lead) && !lead.archived_at)
    // Compares the start of the date, so "2026" selects a whole year and "2026-12" one month. A
    // closed lead without a date belongs to no period.
    const getClosedLeads = (stage: Lead['stage'], period: string) =>
      sales.filter((lead) => lead.stage === stage && lead.closed_at?.startsWith(period))
    const won = getClosedLeads('won', year)
    const lost = getClosedLeads('lost', year)
    // The average deal divides by these only. Wins of 300 and 100 and one without a value average
    // 200.
    const valued = won.filter(hasDealValue)

    return {
      months: Array.from({ length: 12 }, (_, index) => {
        const month = `${year}-${String(index + 1).padStart(2, '0')}`
        // The company's summary shows the company's own target. It isn't the sum of the users'
        // targets.
        const target = findSalesTarget(month, currency, ofCompany ? null : currentUserId)
        const wins = getClosedLeads('won', month)
        return {
          month,
          actual: sumDealValues(wins),
          target: target?.amount ?? null,
          target_revision: target?.revision ?? null,
          won: wins.length,
          lost: getClosedLeads('lost', month).length,
          missing_value: wins.length - wins.filter(hasDealValue).length,
        }
      }),
      currencies: [...new Set(['USD', currency, ...counted.map((lead) => lead.currency)])],
      can_set_target: !ofCompany || currentSession.role !== 'staff',
      won_value: sumDealValues(won),
      pipeline_value: sumDealValues(openLeads.filter((lead) => lead.currency === currency)),
      win_rate: won.length ? Math.round((100 * won.length) / (won.length + lost.length)) : null,
      average_deal: valued.length ? sumDealValues(won) / valued.length : null,
      open_missing_value: openLeads.filter((lead) => !hasDealValue(lead)).length,
      won_missing_value: won.length - valued.length,
      closed_missing_date: sales.filter((lead) => !isOpen(lead) && !lead.closed_at).length,
      other_currency_count: counted.length - sales.length,
      team,
      open: openLeads.length,
      needs_attention: openLeads.filter(isFollowUpDue).length,
      recent: openLeads.slice(0, 5).map(toLeadResponse),
    }
  })

  const { registerSection } = world.use(dashboard)
  registerSection('lead_tracker', () => {
    // The dashboard shows only the user's own leads, even to those who may see the whole
    // company's.
    const ownLeads = leads
      .all()
      .filter((lead) => isActiveLead(lead) && lead.assigned_user_id === currentSession.user.id)
    return {
      team: isCurrentUserTeamMember(),
      open: ownLeads.length,
      needs_attention: ownLeads.filter(isFollowUpDue).length,
      recent: ownLeads.slice(0, 5).map(toLeadResponse),
    }
  })
  // Taken once, when the feature is set up, so later reads of the section repeat the same time.
  const observed_at = getCurrentTime()
  registerSection('sales_performance', () => ({
    eligible: isCurrentUserTeamMember(),
    current_month: getMonthFromNow(0),
    observed_at,
  }))
  // The two tables are handed out without the session's limits. The search, the lead actions and
  // sending to a CRM do apply them, so other features should prefer those when they act for a
  // user.
  return {
    leads,
    targets,
    findLeads,
    getOrCreateContact: getOrCreateContactId,
    mutateLead: runLeadAction,
    sendToCrm: sendLeadToCrm,
    getCrms: getConnectedCrms,
  }
}

/**
 * One request body for all actions. Each uses only some of the fields, which is why the handlers
 * accept a Partial.
 */
interface Mutation {
  action: string
  lead_id: number
  /**
   * Null when a target is set for the first time.
   */
  expected_revision: number | null
  changes: Partial<Lead>
  confirm_permanent_delete: boolean
  settings: Settings
  target: { scope: string; period_start: string; currency: string; amount: string }
}

/**
 * Looks at the stage alone. An archived or deleted lead can still be open, so most callers also
 * check for that.
 */
export const isOpen = ({ stage }: Lead) => stage !== 'won' && stage !== 'lost'
/**
 * A value of 0 counts as a known value. Only null means that it's missing.
 */
const hasDealValue = ({ deal_value }: Lead) => deal_value !== null
/**
 * A lead without a follow-up date is never due.
 */
export const isFollowUpDue = ({ follow_up_at }: Lead) =>
  follow_up_at !== null && Date.parse(follow_up_at) <= Date.now()
/**
 * Missing values add 0, so an empty list or one without values gives 0.
 */
const sumDealValues = (leads: Lead[]) =>
  leads.reduce((sum, { deal_value }) => sum + (deal_value ?? 0), 0)

const isNotArchivedOrDeleted = (lead: Lead) => !lead.archived_at && !lead.deleted_at
export const isActiveLead = (lead: Lead) => isNotArchivedOrDeleted(lead) && isOpen(lead)
const VIEWS: Record<string, (lead: Lead) => boolean> = {
  active: isActiveLead,
  resolved: (lead) => isNotArchivedOrDeleted(lead) && !isOpen(lead),
  all: isNotArchivedOrDeleted,
  // The trash takes precedence: a lead that is both archived and deleted appears there and not in
  // the archive.
  archive: (lead) => lead.archived_at !== null && !lead.deleted_at,
  trash: (lead) => lead.deleted_at !== null,
}

/**
 * Returns a month relative to the current one. In December 2026, it returns "2026-12" for 0, and
 * "2026-11" for -1.
 */
function getMonthFromNow(monthOffset: number): string {
  const now = new Date()
  // Date accepts months outside 0 to 11, so in January an offset of -1 gives December of the
  // previous year. Starting from day 1 avoids a skipped month: one month before March 31 would be
  // February 31, which turns into March again.
  const first = new Date(now.getFullYear(), now.getMonth() + monthOffset, 1)
  return `${first.getFullYear()}-${String(first.getMonth() + 1).padStart(2, '0')}`
}

/**
 * Months for which there is a sample sales target: all of this year and the last, except for April.
 */
const TARGET_MONTHS = Array.from({ length: 24 }, (_, index) => {
  // Indexes 0 to 11 fall in last year and 12 to 23 in this one. Index 14 gives March of this year.
  const year = new Date().getFullYear() - 1 + Math.floor(index / 12)
  return `${year}-${String((index % 12) + 1).padStart(2, '0')}`
}).filter((month) => !month.endsWith('-04'))

export type Crm = (typeof CRMS)[number]

/**
 * Preferences and lead sources store the key, while the provider leads to the integration.
 * Changing a key would detach the CRM from what was saved under it.
 */
const CRMS = [
  { key: 'jobnimbus:main', label: 'JobNimbus', provider: 'JobNimbus' },
  { key: 'hubspot:main', label: 'HubSpot', provider: 'HubSpot' },
  { key: 'zoho:main', label: 'Zoho CRM', provider: 'Zoho' },
]

/**
 * Shared by everyone who hasn't saved preferences, so it must be replaced as a whole and not
 * changed in place.
 */
const SETTINGS: Settings = {
  pull_connections: ['jobnimbus:main'],
  inactivity_days: 7,
  internal: true,
  email: false,
  morning: true,
}

/**
 * Called anew for each use, so that leads don't share the same arrays and updated_at isn't frozen
 * at the time the module was loaded.
 */
const createDefaultLeadFields = (): Partial<Lead> => ({
  title: '',
  company: '',
  contact_name: '',
  email: '',
  phone: '',
  requirement: '',
  budget: null,
  currency: 'USD',
  stage: 'new',
  deal_value: null,
  expected_close: null,
  closed_at: null,
  lost_reason: '',
  notes: '',
  next_action: '',
  follow_up_at: null,
  source: 'manual',
  contact_id: null,
  archived_at: null,
  deleted_at: null,
  updated_at: new Date().toISOString(),
  sources: [],
  saved_lists: [],
  activity: [],
})
