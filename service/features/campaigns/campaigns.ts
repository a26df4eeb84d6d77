/*
 * Stores advertising campaigns with their channels, log and tracking links, and registers the
 * endpoints that read and change them. Campaigns, log entries and links have tables of their own,
 * while channels are kept in a list inside their campaign. Input is reduced to known fields before
 * it reaches the campaign table, whose checks and save step then validate and convert the values.
 * Changes to the status or budget go through one function that also writes to the log. The
 * returned functions give other features the same operations without a request.
 */
import { dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import companies from '../companies/companies.ts'
import media from '../creatives/media.ts'
import marketing from '../home/marketing.ts'
import results from './results.ts'
import { CAMPAIGNS, LINKS } from './sample.ts'

/**
 * Has no table of its own. Its id comes from the world's counter, and it can only be reached
 * through its campaign.
 */
export interface Channel {
  id: number
  platform: string
  status: string
  budget: number | null
  start_date: string | null
  end_date: string | null
  vendor_name: string
  vendor_contact: string
  placement_description: string
  tracking_method: string
  notes: string
  external_account_id: string | null
  external_campaign_id: string | null
}

/**
 * Archiving sets a flag and keeps the record, so the log entries and links that refer to it stay
 * valid.
 */
export interface StoredCampaign {
  id: number
  name: string
  overall_status: string
  company_id: number | null
  objective: string
  target_geo: string
  target_audience: string
  notes: string
  budget: number | null
  start_date: string | null
  end_date: string | null
  is_archived: 0 | 1
  platforms: Channel[]
}

export interface LogEntry {
  id: number
  campaign_id: number
  created_at: string
  entry_type: string
  content: string
  metrics_snapshot: object | null
}

/**
 * The final URL is derived from the other fields whenever the link is saved, so a value sent by a
 * client is overwritten.
 */
interface Link {
  id: number
  campaign_id: number
  label: string
  destination_url: string
  utm_source?: string
  utm_medium?: string
  utm_term?: string
  utm_content?: string
  final_url: string
}

export const STATUSES = ['planning', 'ready', 'active', 'paused', 'completed']

/**
 * Endpoints for advertising campaigns. They only change the company's own records, never the ads on
 * platforms such as Google.
 */
export default function campaigns(world: World) {
  const { companies: clients } = world.use(companies)
  // The newest campaign comes first, because the sort is by descending id.
  const table = world.table<StoredCampaign>({
    item: 'campaign',
    blank: DEFAULT_FIELDS,
    sort: (a, b) => b.id - a.id,
    check: {
      name: (name) => !name?.trim() && 'Give the campaign a name.',
      objective: (goal) => (goal?.length ?? 0) > 255 && 'Use up to 255 characters.',
      budget: (budget) => Number(budget) < 0 && 'Budget can’t be less than 0.',
      overall_status: (status) => !STATUSES.includes(status ?? '') && 'Choose a status.',
    },
    // Drops everything that isn't a known field. The id isn't one of them, so it must be added
    // back. Forms can send numbers as text, so "1500" is stored as 1500 and an empty budget as
    // null.
    save: (campaign) => ({
      ...pickFields(campaign, DEFAULT_FIELDS),
      id: campaign.id,
      budget: parseOptionalNumber(campaign.budget),
      company_id: parseOptionalNumber(campaign.company_id),
    }),
  })
  const entries = world.table<LogEntry>({
    item: 'entry',
    // A function, so that each entry gets the time at which it is added and not the time at which
    // the service started.
    blank: () => ({ created_at: new Date().toISOString(), metrics_snapshot: null }),
    // Entries with the same time are ordered by id, so the later one still comes first.
    sort: (a, b) => b.created_at.localeCompare(a.created_at) || b.id - a.id,
    check: { content: (content) => !content?.trim() && 'Write the note first.' },
  })
  const links = world.table<Link>({
    item: 'link',
    sort: (a, b) => b.id - a.id,
    check: {
      label: (label) => !label?.trim() && 'Give the link a name.',
      destination_url: (page) =>
        !URL.canParse(page?.trim() ?? '') && 'Enter a full address, starting with https://.',
    },
    save: (link) => ({ ...link, final_url: buildUrlWithTrackingParameters(link) }),
  })

  // Added in reverse, so that the first sample gets the highest id and is listed first.
  for (const { company, log = [], platforms = [], ...sample } of CAMPAIGNS.toReversed()) {
    // Samples name their client by company name. If none matches, the campaign is stored without a
    // client.
    const client = clients.all().find(({ company_name }) => company_name === company)
    const { id, name } = table.add({
      ...sample,
      company_id: client?.id ?? null,
      platforms: platforms.map((channel) => ({ ...BLANK_CHANNEL, ...channel, id: world.nextId() })),
    })
    // Log samples give their age in days, which is converted to a time here and not stored.
    for (const { days, ...entry } of log)
      entries.add({ ...entry, campaign_id: id, created_at: dateTimeFromNow(days, '15:10') })
    // The sample links belong to this campaign only, which is found by its name. Renaming the
    // sample would leave them out.
    if (name === 'Spring roof check')
      for (const link of LINKS) links.add({ ...link, campaign_id: id })
  }

  // The client's name and the total spend are looked up for each response and not stored, so they
  // reflect the current records.
  const toCampaignResponse = (campaign: StoredCampaign) => ({
    ...campaign,
    company_name: clients.find(campaign.company_id)?.company_name ?? null,
    performance_summary: { total_spend: world.use(results).getTotalSpend(campaign.id) },
  })
  const getUnarchivedCampaigns = () => table.all().filter(({ is_archived }) => !is_archived)
  const addLogEntry = (campaign_id: number, entry: Partial<LogEntry>) =>
    entries.add({ ...entry, campaign_id })

  /** Changes a campaign, and records the changes in its log. */
  function changeCampaignAndLogChanges(
    id: unknown,
    input: Partial<StoredCampaign>,
  ): StoredCampaign {
    // Read before the change, to have the old values for the log. An unknown id is meant to fail
    // here, before anything is written.
    const before = table.get(id)
    const after = table.change(before.id, input)
    // Compares the records and not the input, so a status that is sent again unchanged adds no
    // entry.
    if (after.overall_status !== before.overall_status)
      addLogEntry(before.id, {
        entry_type: 'status_change',
        content: `${before.overall_status} → ${after.overall_status}`,
      })
    // The amounts are only in the snapshot, not in the text of the entry. A budget of null differs
    // from 0, so clearing a budget of 0 is logged too.
    if (after.budget !== before.budget)
      addLogEntry(before.id, {
        entry_type: 'budget_update',
        content: 'The budget was changed.',
        metrics_snapshot: { from: before.budget, to: after.budget },
      })
    return after
  }

  // Archived campaigns count for has_records, so a client can tell an empty list from a service
  // without any campaigns.
  world.on('GET /api/campaigns', () => ({
    campaigns: getUnarchivedCampaigns().map(toCampaignResponse),
    has_records: table.all().length > 0,
  }))
  world.on('GET /api/campaigns/archived', () => ({
    campaigns: table
      .all()
      .filter(({ is_archived }) => is_archived)
      .map(toCampaignResponse),
  }))
  function createCampaign(input: Partial<StoredCampaign>): StoredCampaign {
    const campaign = table.add(pickAndValidateKnownFields(input, DEFAULT_FIELDS))
    addLogEntry(campaign.id, { entry_type: 'status_change', content: 'The campaign was created.' })
    return campaign
  }
  world.on('POST /api/campaigns', ({ json }) => {
    // Campaigns created through this endpoint start without channels, which are added through
    // their own endpoint. Direct callers of createCampaign can still pass them.
    const { platforms: _, ...input } = json<StoredCampaign>()
    return { success: true, campaign: toCampaignResponse(createCampaign(input)) }
  })
  world.on('GET /api/campaigns/:id', ({ params }) => ({
    campaign: toCampaignResponse(table.get(params.id)),
  }))
  world.on('PUT /api/campaigns/:id', ({ params, json }) => {
    const { expected_objective: expected, ...input } = json<
      StoredCampaign & { expected_objective: string }
    >()
    const { objective } = table.get(params.id)
    // Prevents one user from overwriting another's goal. The client sends the goal that it loaded,
    // and the request is refused if the stored one has changed since. Clients that leave it out
    // skip this check.
    if (expected !== undefined && expected !== objective)
      throw refuse(
        422,
        'Someone else has changed the goal since you opened it. Check it, then save yours.',
      )
    // Ignore the channels, because they are changed through their own endpoints.
    const {
      platforms: _,
      is_archived: __,
      ...fields
    } = pickAndValidateKnownFields(input, DEFAULT_FIELDS)
    return {
      success: true,
      campaign: toCampaignResponse(changeCampaignAndLogChanges(params.id, fields)),
    }
  })
  world.on('DELETE /api/campaigns/:id', ({ params }) => {
    // Deleting only archives the campaign, and the unarchive endpoint reverses it. Neither adds a
    // log entry.
    table.change(params.id, { is_archived: 1 })
    return { success: true, archived: true }
  })
  world.on('POST /api/campaigns/:id/unarchive', ({ params }) => {
    table.change(params.id, { is_archived: 0 })
    return { success: true, restored: true }
  })

  // Path parameters are text but channel ids are numbers, hence the conversion. The callers
  // compare channels by identity, so they need the object that is in the campaign's list.
  function getCampaignAndChannel({ id, channel }: Record<'id' | 'channel', string>) {
    const campaign = table.get(id)
    const found = campaign.platforms.find((each) => each.id === Number(channel))
    if (!found) throw refuse(404, 'This channel no longer exists.')
    return { campaign, found }
  }
  world.on('POST /api/campaigns/:id/platforms', ({ params, json }) => {
    const { id, platforms } = table.get(params.id)
    // The later values win: defaults, then input, then the new id.
    const platform = { ...BLANK_CHANNEL, ...parseChannelInput(json()), id: world.nextId() }
    table.change(id, { platforms: [...platforms, platform] })
    return { success: true, platform }
  })
  world.on('PUT /api/campaigns/:id/platforms/:channel', ({ params, json }) => {
    const { campaign, found } = getCampaignAndChannel(params)
    // Starts from the stored channel, so fields missing from the request keep their values.
    const platform = { ...found, ...parseChannelInput(json()), id: found.id }
    table.change(campaign.id, {
      platforms: campaign.platforms.map((each) => (each === found ? platform : each)),
    })
    return { success: true, platform }
  })
  world.on('DELETE /api/campaigns/:id/platforms/:channel', ({ params }) => {
    const { campaign, found } = getCampaignAndChannel(params)
    table.change(campaign.id, { platforms: campaign.platforms.filter((each) => each !== found) })
  })

  // Goes through the campaign table to turn an id from the path, which is text, into the stored
  // number. A strict comparison with the text would match nothing.
  const filterByCampaign = <Item extends { campaign_id: number }>(all: Item[], id: unknown) =>
    all.filter(({ campaign_id }) => campaign_id === table.get(id).id)
  const getCampaignLog = (id: unknown) => filterByCampaign(entries.all(), id)
  world.on('GET /api/campaigns/:id/log', ({ params }) => ({
    entries: getCampaignLog(params.id),
  }))
  world.on('POST /api/campaigns/:id/log', ({ params, json }) => {
    const { content, entry_type } = json<LogEntry>()
    // Missing content becomes an empty string, which the check of the table then rejects with its
    // own message.
    const entry = addLogEntry(table.get(params.id).id, {
      content: content ?? '',
      entry_type: entry_type ?? 'manual_note',
    })
    return { success: true, entry }
  })
  world.on('GET /api/campaigns/:id/utm-builders', ({ params }) => ({
    builders: filterByCampaign(links.all(), params.id),
  }))
  world.on('POST /api/campaigns/:id/utm-builders', ({ params, json }) => ({
    success: true,
    builder: links.add({ ...json<Link>(), campaign_id: table.get(params.id).id }),
  }))
  world.on('DELETE /api/campaigns/:id/utm-builders/:link', ({ params }) => {
    links.remove(params.link)
  })

  // Campaigns that are ready count as planning. The total also includes paused and completed ones,
  // so it can be higher than the other two together.
  world.use(marketing).registerCounts('campaigns', () => {
    const all = getUnarchivedCampaigns()
    const countCampaignsWithStatus = (...statuses: string[]) =>
      all.filter(({ overall_status }) => statuses.includes(overall_status)).length
    return {
      active: countCampaignsWithStatus('active'),
      planning: countCampaignsWithStatus('planning', 'ready'),
      total: all.length,
    }
  })
  // Registers a function and not a list, so campaigns that are added or archived later are taken
  // into account.
  world
    .use(media)
    .registerDestination('campaign', () =>
      getUnarchivedCampaigns().map(({ id, name }) => ({ id, name })),
    )

  // changeCampaign writes status and budget changes to the log, but changing the table directly
  // doesn't. Callers that need the history should use the former.
  return {
    table,
    getCurrentCampaigns: getUnarchivedCampaigns,
    createCampaign,
    changeCampaign: changeCampaignAndLogChanges,
    addLogEntry,
    toResponse: toCampaignResponse,
    getLog: getCampaignLog,
  }
}

/**
 * Does more than fill gaps: its keys decide which fields are accepted, and an empty string marks a
 * field that must be text. A new field that is missing here would be dropped on saving.
 */
const DEFAULT_FIELDS: Omit<StoredCampaign, 'id'> = {
  name: '',
  overall_status: 'planning',
  company_id: null,
  objective: '',
  target_geo: '',
  target_audience: '',
  notes: '',
  budget: null,
  start_date: null,
  end_date: null,
  is_archived: 0,
  platforms: [],
}

/**
 * Plays the same role for channels as DEFAULT_FIELDS does for campaigns.
 */
const BLANK_CHANNEL: Omit<Channel, 'id'> = {
  platform: 'other',
  status: 'planning',
  budget: null,
  start_date: null,
  end_date: null,
  vendor_name: '',
  vendor_contact: '',
  placement_description: '',
  tracking_method: '',
  notes: '',
  external_account_id: null,
  external_campaign_id: null,
}

/**
 * Tests for empty values first, because Number('') and Number(null) are 0, which would turn a
 * missing budget into a budget of zero.
 */
const parseOptionalNumber = (value: unknown) =>
  value === null || value === undefined || value === '' ? null : Number(value)

/**
 * Returns only the values that are fields of the record. Rejects the request if the value of a text
 * field isn't text, such as null.
 */
function pickAndValidateKnownFields<Fields extends object>(
  input: object,
  fields: Fields,
): Partial<Fields> {
  const knownEntries = Object.entries(input).filter(([name]) => name in fields)
  // A field is a text field if its default is an empty string. So null is rejected for notes but
  // accepted for budget, whose default is null. The status has a different default and is left to
  // the check of the table.
  for (const [name, value] of knownEntries)
    if (fields[name as keyof Fields] === '' && typeof value !== 'string')
      throw refuse(422, { errors: { [name]: ['Enter text here.'] } })
  return Object.fromEntries(knownEntries) as Partial<Fields>
}

/**
 * The cast only holds for a complete record, since fields missing from the input stay missing.
 */
const pickFields = <Fields extends object>(input: Fields, fields: Fields) =>
  pickAndValidateKnownFields(input, fields) as Fields

function parseChannelInput(input: object): Partial<Channel> {
  const channel = pickAndValidateKnownFields(input, BLANK_CHANNEL)
  // A missing budget gives NaN, which isn't less than 0, so it passes.
  if (Number(channel.budget) < 0) throw refuse(422, 'Budget can’t be less than 0.')
  // Converts the budget only if it was sent. Otherwise a partial update would set the stored
  // budget to null.
  return { ...channel, ...('budget' in channel && { budget: parseOptionalNumber(channel.budget) }) }
}

/** Returns the URL of a page with the link's tracking parameters. Empty ones are left out. */
function buildUrlWithTrackingParameters(link: Link): string {
  // Throws if the address can't be parsed, which is the same condition that the check of
  // destination_url tests.
  const url = new URL(link.destination_url.trim())
  // Setting a parameter replaces one of the same name that is already in the address, so it
  // doesn't appear twice.
  for (const name of ['utm_source', 'utm_medium', 'utm_term', 'utm_content'] as const)
    if (link[name]?.trim()) url.searchParams.set(name, link[name].trim())
  // The campaign parameter comes from the link's label, not the campaign's name. Each run of other
  // characters becomes one hyphen, so "Spring Flyer, 2" gives "spring-flyer-2".
  url.searchParams.set('utm_campaign', link.label.trim().toLowerCase().replaceAll(/\W+/g, '-'))
  return url.href
}
