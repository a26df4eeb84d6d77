/*
 * Stores the costs and results of campaigns and derives totals, budget pacing and goal reviews
 * from them. Rows come from manual entry, from imported reports that `parseAdReport` has read, or
 * from samples that are created on the first read. Reading rows or alerts through the helpers
 * triggers that creation, so code that reads a table directly has to come after such a call. The
 * summaries rely on rows sorted with the latest first. Reviews carry a fingerprint of their data,
 * which decides whether one is reused or shown as stale.
 */
import { formatDateAndTime, dateFromNow } from '../../company/dates.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { refuse, type World } from '../../world/world.ts'
import campaigns, { type StoredCampaign } from './campaigns.ts'
import { parseAdReport } from './reports.ts'
import { ALERTS, createSampleCampaignResultRows } from './sample.ts'

export interface Row {
  id: number
  campaign_id: number
  /**
   * Id of one of the campaign's channels, or null if an imported report is from a platform for
   * which the campaign has no channel.
   */
  platform_id: number | null
  /**
   * Either "manual" or the source of the report format, such as "csv_google". Imports compare only
   * with rows of the same source.
   */
  source: string
  /**
   * Dates are text in the form 2026-12-22, so comparing them as strings also orders them by time.
   */
  date_from: string
  date_to: string
  /**
   * In this and the other figures, null means that no value was reported, which is different from
   * 0.
   */
  spend: number | null
  clicks: number | null
  conversions: number | null
  impressions: number | null
  reach: number | null
  frequency: number | null
  import_filename: string | null
  /**
   * Name of the campaign on the ad platform. Together with the day, it identifies a row of figures.
   */
  dimension: string
}

interface Alert {
  id: number
  campaign_id: number
  severity: string
  message: string
}

interface Review {
  id: number
  campaign_id: number
  created_at: string
  days: number
  summary: string
  attention: string[]
  /**
   * In reviews made by `createCampaignReview`, `source_keys` holds a key from the evidence's
   * `sources`, such as "csv_meta:Spring roof check".
   */
  next_steps: { action: string; source_keys: string[] }[]
  clarifying_question: string
  /**
   * The campaign's goal and the ids of the rows that the review is based on, as JSON. If they have
   * changed since, the review is outdated.
   */
  about: string
}

/**
 * Endpoints for the costs and results of ads. The figures come from reports that users import, and
 * never from the ad platforms directly.
 */
export default function campaignResults(world: World) {
  const rows = world.table<Row>({
    item: 'row',
    // Latest period first, and the higher id first among equal dates. `summarizeCampaignResults`
    // takes the first and last row of a group as its newest and oldest.
    sort: (a, b) => b.date_to.localeCompare(a.date_to) || b.id - a.id,
  })
  const alerts = world.table<Alert>({ item: 'alert' })
  const reviews = world.table<Review>({ item: 'review', sort: (a, b) => b.id - a.id })
  let isFilled = false

  /**
   * Creates the sample rows when any of them are first read, for example for the totals in the list
   * of campaigns.
   */
  function ensureSampleResultsExist() {
    if (isFilled) return
    // Set before the rows are created, so that a read during the creation returns at once and
    // doesn't start a second one.
    isFilled = true
    world.outsideTransaction(createSampleCampaignResults)
  }

  function createSampleCampaignResults() {
    const { table } = world.use(campaigns)
    const campaign = table.all().find(({ name }) => name === 'Spring roof check')
    if (!campaign) return
    // Depends on the order of the channels in the sample campaign: Google first, then Meta.
    const [google, meta] = campaign.platforms
    for (const row of createSampleCampaignResultRows(google?.id ?? 0, meta?.id ?? 0))
      rows.add({ ...row, campaign_id: campaign.id })
    for (const [severity, message] of ALERTS)
      alerts.add({ severity, message, campaign_id: campaign.id })
    // The text in `about` can't equal a real fingerprint, which is a JSON array, so this review is
    // shown as stale.
    reviews.add({
      campaign_id: campaign.id,
      created_at: formatDateAndTime(`${dateFromNow(-40)}T10:30:00`),
      days: 30,
      summary:
        'Search brought in most of the requests, each for less than your goal. Many people saw the ads on Meta, but few sent a request.',
      attention: ['Requests from Meta cost more than your goal.'],
      next_steps: [
        {
          action: 'Try the spring offer photos on Meta for two weeks.',
          source_keys: ['csv_meta:Spring roof check'],
        },
        {
          action: 'Keep the budget for search ads as it is.',
          source_keys: ['csv_google:Spring roof check', 'radio'],
        },
      ],
      clarifying_question: 'Does a phone call count as an estimate request?',
      about: 'an earlier goal',
    })
  }

  const getCampaignResultRows = (id: number) => {
    ensureSampleResultsExist()
    return rows.all().filter(({ campaign_id }) => campaign_id === id)
  }
  const getCampaign = (id: string) => world.use(campaigns).table.get(id)
  // Keeps a period if it ends within the last `days` days, even if it began earlier. Its figures
  // then count in full.
  const getRowsOfLastDays = (all: Row[], days: number) =>
    all.filter(({ date_to }) => date_to >= dateFromNow(-days))

  world.on('GET /api/campaigns/rollup', ({ query }) => {
    // A missing, zero or non-numeric id becomes null, which selects the campaigns of all clients.
    const client = Number(query.get('company_id')) || null
    const { table, toResponse } = world.use(campaigns)
    const live = table
      .all()
      .filter(({ is_archived, company_id }) => !is_archived && (!client || company_id === client))
    // Reading the rows here also creates the sample alerts, which `alerts.all()` below wouldn't do
    // by itself.
    const week = live.flatMap((campaign) =>
      getRowsOfLastDays(getCampaignResultRows(campaign.id), Number(query.get('days')) || 7),
    )
    // Also the divisor for the blended cost: $300 and 12 conversions give 25. Without conversions,
    // the cost is 0 and not the result of a division by zero.
    const conversions = sumFigureAcrossRows(week, 'conversions')
    // Groups campaigns and not rows, so a client without recent results still appears, with a
    // spend of 0. A group has at least one campaign, which is why `own[0]!` holds.
    const groups = groupBy(live, ({ company_id }) => company_id)
    return {
      totals: {
        campaigns_with_data: new Set(week.map(({ campaign_id }) => campaign_id)).size,
        spend: sumFigureAcrossRows(week, 'spend'),
        clicks: sumFigureAcrossRows(week, 'clicks'),
        conversions,
        blended_cpl: conversions ? sumFigureAcrossRows(week, 'spend') / conversions : 0,
      },
      active_anomalies: alerts
        .all()
        .filter(({ campaign_id }) => live.some(({ id }) => id === campaign_id)).length,
      by_company: [...groups].map(([company_id, own]) => ({
        company_id,
        company_name: toResponse(own[0]!).company_name ?? '',
        campaign_count: own.length,
        spend: sumFigureAcrossRows(
          week.filter(({ campaign_id }) => own.some(({ id }) => id === campaign_id)),
          'spend',
        ),
      })),
    }
  })

  world.on('GET /api/campaigns/:id/pacing', ({ params }) => {
    const campaign = getCampaign(params.id)
    // Passes the rows of the whole campaign, not of a recent period, because the spend is compared
    // with the full budget.
    return getBudgetPacing(campaign, getCampaignResultRows(campaign.id))
  })
  const getCampaignAlerts = (id: number) => {
    ensureSampleResultsExist()
    return alerts.all().filter(({ campaign_id }) => campaign_id === id)
  }
  world.on('GET /api/campaigns/:id/anomalies', ({ params }) => ({
    anomalies: getCampaignAlerts(getCampaign(params.id).id),
  }))
  world.on('POST /api/campaigns/:id/anomalies/:alert/dismiss', ({ params }) => {
    // Dismissing deletes the alert, so it also drops out of `active_anomalies` in the rollup.
    alerts.remove(params.alert)
  })

  const summarizeResultsForReview = (id: number, days: number) =>
    summarizeCampaignResults(
      getRowsOfLastDays(getCampaignResultRows(id), days),
      days,
      getCampaign(String(id)),
    )
  // Gives text such as ["Ten more tables",30,[12,11]]. It changes when the goal changes, when rows
  // are added to the period, and when rows grow too old for it. The order of the ids counts too,
  // and the table's sorting keeps that stable.
  const getReviewDataFingerprint = ({ id, objective }: StoredCampaign, days: number) =>
    JSON.stringify([
      objective,
      days,
      getRowsOfLastDays(getCampaignResultRows(id), days).map((row) => row.id),
    ])

  world.on('GET /api/campaigns/:id/performance', ({ params, query }) => {
    const campaign = getCampaign(params.id)
    const days = Number(query.get('review_days'))
    // Adds the cost per conversion and the click rate, or null where a value is missing or the
    // divisor is 0. Spend of 40 with 2 conversions gives a `cpl` of 20. The `ctr` is a fraction,
    // not a percentage: 13 clicks in 1300 impressions give 0.01.
    const rows = getCampaignResultRows(campaign.id).map(
      ({ dimension: _, campaign_id: __, ...row }) => ({
        ...row,
        cpl: row.spend !== null && row.conversions ? row.spend / row.conversions : null,
        ctr: row.clicks !== null && row.impressions ? row.clicks / row.impressions : null,
      }),
    )
    // Without `review_days`, the number is 0 and the response contains just the rows.
    if (!days) return { performance: rows }
    // Finds the campaign's newest review, since reviews are sorted by descending id. Whether it is
    // stale is judged over the review's own period, not the one requested here.
    const review = reviews.all().find(({ campaign_id }) => campaign_id === campaign.id)
    return {
      performance: rows,
      review_evidence: summarizeResultsForReview(campaign.id, days),
      goal_review:
        review &&
        toReviewResponse(review, review.about !== getReviewDataFingerprint(campaign, review.days)),
    }
  })

  world.on('POST /api/campaigns/:id/performance/review', ({ params, json }) => {
    const campaign = getCampaign(params.id)
    const days = Number(json()['days']) || 30
    const evidence = summarizeResultsForReview(campaign.id, days)
    if (!campaign.objective) throw refuse(422, 'Save a goal first.')
    if (evidence.row_count === 0) throw refuse(422, 'There are no saved results in this period.')
    const about = getReviewDataFingerprint(campaign, days)
    // Looks through all reviews of the campaign, not just the newest. The same goal, period and
    // rows lead back to the saved review, so repeating the request adds neither a review nor a log
    // entry.
    const existing = reviews
      .all()
      .find((review) => review.campaign_id === campaign.id && review.about === about)
    const review =
      existing ?? reviews.add({ ...createCampaignReview(campaign, evidence), days, about })
    if (!existing)
      world.use(campaigns).addLogEntry(campaign.id, {
        entry_type: 'ai_recommendation',
        content: review.summary,
        metrics_snapshot: { kind: 'campaign_goal_review_v1', review_id: review.id },
      })
    return {
      success: true,
      review: toReviewResponse(review, false),
      evidence,
      reused: Boolean(existing),
    }
  })

  world.on('POST /api/campaigns/:id/performance', ({ params, json }) => {
    const campaign = getCampaign(params.id)
    const input = json<Record<string, string | null>>()
    // Searching within this campaign's channels rejects ids from other campaigns. A missing id
    // becomes NaN, which equals nothing.
    const channel = campaign.platforms.find(({ id }) => id === Number(input['platform_id']))
    const { date_from: from, date_to: to } = input
    if (!channel) throw refuse(422, 'Choose one of the campaign’s channels.')
    if (!from || !to || from > to)
      throw refuse(422, 'The last report date is before the first one.')
    // Two periods overlap if each begins no later than the other ends. Both ends count: a saved
    // March 1 to 7 blocks a new March 7 to 14. Imported rows of the channel block it too, which
    // keeps their days from being counted twice.
    const overlaps = getCampaignResultRows(campaign.id).some(
      (row) => row.platform_id === channel.id && row.date_from <= to && row.date_to >= from,
    )
    if (overlaps) throw refuse(422, 'This channel already has saved results for these dates.')
    const record = rows.add({
      campaign_id: campaign.id,
      platform_id: channel.id,
      source: 'manual',
      date_from: from,
      date_to: to,
      spend: parseOptionalNumber(input['spend']),
      clicks: parseOptionalNumber(input['clicks']),
      conversions: parseOptionalNumber(input['conversions']),
      impressions: parseOptionalNumber(input['impressions']),
      reach: null,
      frequency: null,
      import_filename: null,
      dimension: 'totals',
    })
    return { success: true, record }
  })

  world.on('POST /api/campaigns/:id/performance/import', async ({ params, files }) => {
    const campaign = getCampaign(params.id)
    const [file] = files('file')
    if (!file) throw refuse(422, 'Choose a report first.')
    if (file.size > 5 * 1024 * 1024) throw refuse(422, 'A report can be up to 5 MB.')
    const { format, source, platform, read, rejected } = parseAdReport(await extractFileText(file))
    const savedRows = getCampaignResultRows(campaign.id)
    // A saved row is the same one if source, day and campaign name on the platform agree. The
    // channel isn't compared.
    const findSavedResultRow = (row: (typeof read)[number]) =>
      savedRows.find(
        (each) =>
          each.source === source &&
          each.date_from === row.date_from &&
          each.dimension === row.dimension,
      )
    // A figure that the report leaves out can't contradict the saved one. If clicks are null in
    // the report and 12 in the table, the row still counts as the same.
    const hasSameFigures = (row: (typeof read)[number], other: Row) =>
      FIGURES.every((name) => row[name] === null || row[name] === other[name])
    const changed = read.flatMap((row) => {
      const other = findSavedResultRow(row)
      return other && !hasSameFigures(row, other)
        ? [
            {
              row: row.line,
              date: row.date_from,
              existing_record_id: other.id,
              reason: 'This day is already saved with different numbers.',
            },
          ]
        : []
    })
    // Shared by the refusal and the success response, so both describe the rows in the same form.
    const counts = {
      rejected: rejected.length,
      rejected_rows: rejected,
      format_detected: format,
      overlap: changed.length,
      overlap_rows: changed,
    }
    // Has to come before the first `rows.add`: a single conflicting row stops the import with
    // nothing saved. Rejected rows alone don't stop it, as long as at least one row could be read.
    if (changed.length > 0 || read.length === 0)
      throw refuse(422, {
        ...counts,
        error:
          changed.length > 0
            ? 'Some rows don’t match your saved data, so nothing was imported.'
            : 'None of the rows in this file could be read.',
        inserted: 0,
        skipped_exact: 0,
      })
    // Rows that are found at this point have matching figures, since conflicts were refused above.
    // Of 30 rows with 28 already saved, 2 are inserted and 28 reported as skipped.
    const newRows = read.filter((row) => !findSavedResultRow(row))
    const platform_id = campaign.platforms.find((each) => each.platform === platform)?.id ?? null
    // Leaves out `line`, which is a position in the file and not a field of a row.
    for (const { line: _, ...row } of newRows)
      rows.add({
        ...row,
        campaign_id: campaign.id,
        platform_id,
        source,
        reach: null,
        frequency: null,
        import_filename: file.name,
      })
    return {
      ...counts,
      success: true,
      inserted: newRows.length,
      skipped_exact: read.length - newRows.length,
      inserted_spend: sumFigureAcrossRows(newRows, 'spend'),
      anomalies_detected: 0,
    }
  })

  return {
    getTotalSpend: (id: number) => sumFigureAcrossRows(getCampaignResultRows(id), 'spend'),
    getRows: getCampaignResultRows,
    getAlerts: getCampaignAlerts,
  }
}

/**
 * The names match the figures that `parseAdReport` returns, so imported and saved rows can be
 * compared and summed by the same code.
 */
const FIGURES = ['spend', 'clicks', 'conversions', 'impressions'] as const
type Figures = Pick<Row, (typeof FIGURES)[number]>

/**
 * Counts null as 0 and rounds to two decimals, which removes binary fractions: 0.1 + 0.2 gives
 * 0.3.
 */
const sumFigureAcrossRows = (all: Figures[], name: keyof Figures) =>
  Math.round(all.reduce((total, row) => total + (row[name] ?? 0), 0) * 100) / 100

/**
 * The empty string needs its own test because `Number('')` is 0, which would turn "not reported"
 * into a real zero.
 */
const parseOptionalNumber = (value: string | null | undefined) =>
  value === null || value === undefined || value === '' ? null : Number(value)

/**
 * Items keep their order within a group, and groups are in the order of their first item. The
 * summary needs this to find the newest and oldest row of a source.
 */
export function groupBy<Item, Key>(all: Item[], getKey: (item: Item) => Key): Map<Key, Item[]> {
  const groups = new Map<Key, Item[]>()
  for (const item of all) {
    const group = groups.get(getKey(item))
    if (group) group.push(item)
    else groups.set(getKey(item), [item])
  }
  return groups
}

/**
 * Leaves out the fingerprint, which is only used for comparison here, and the campaign id.
 */
const toReviewResponse = ({ about: _, campaign_id: __, ...review }: Review, stale: boolean) => ({
  ...review,
  stale,
})

const DAY_MS = 86_400_000

function getBudgetPacing({ budget, platforms, start_date, end_date }: StoredCampaign, rows: Row[]) {
  // A budget of 0 on the campaign is kept. Only a missing one is replaced by the sum of the
  // channels' budgets.
  const total = budget ?? platforms.reduce((all, channel) => all + (channel.budget ?? 0), 0)
  const today = dateFromNow(0)
  const facts = {
    total_budget: total,
    spend_to_date: sumFigureAcrossRows(rows, 'spend'),
    expected_spend_to_date: null,
    days_remaining: null,
    pacing_pct: null,
    start_date: start_date ?? '',
    as_of_date: today,
  }
  // The order of these three checks protects the division below: after them, both dates exist, the
  // end isn't before the start, and the campaign has begun.
  if (!total || !start_date || !end_date) return { ...facts, pacing_status: 'insufficient_data' }
  if (end_date < start_date) return { ...facts, pacing_status: 'invalid_date_range' }
  if (start_date > today) return { ...facts, pacing_status: 'not_started' }
  const getDaysSinceStart = (date: string) =>
    Math.round((Date.parse(date) - Date.parse(start_date)) / DAY_MS)
  // Adds 1 to count the first day as well. A campaign that began 364 days ago and ends in 31 days
  // is on day 365 of 396, so 0.92 of it has passed. The limit of 1 keeps the expected spend at the
  // full budget after the end.
  const passed = Math.min(1, (getDaysSinceStart(today) + 1) / (getDaysSinceStart(end_date) + 1))
  const expected = Math.round(total * passed * 100) / 100
  // Positive if more was spent than expected. For the sample, 9000 × 365 / 396 gives 8295.45
  // expected. Its sample rows add up to 10881.30, which is about 31 percent over. Differences of
  // exactly 10 or -10 still count as on track.
  const spendDifferencePercent = (facts.spend_to_date / expected - 1) * 100
  return {
    ...facts,
    expected_spend_to_date: expected,
    days_remaining: Math.max(0, getDaysSinceStart(end_date) - getDaysSinceStart(today)),
    pacing_pct: spendDifferencePercent,
    pacing_status:
      spendDifferencePercent > 10 ? 'over' : spendDifferencePercent < -10 ? 'under' : 'on_track',
  }
}

/**
 * Expects rows sorted with the latest first, and condenses them into one entry per source and
 * channel. `missing` counts the rows without a value for each figure, so that a low total can be
 * told from incomplete data.
 */
function summarizeCampaignResults(rows: Row[], days: number, { platforms }: StoredCampaign) {
  // Prefers the vendor's name. Otherwise, manual rows are named after the platform and imported
  // ones after the campaign name in the report.
  const getChannelName = (row: Row) => {
    const channel = platforms.find(({ id }) => id === row.platform_id)
    if (!channel) return 'Not assigned to a channel'
    return channel.vendor_name ?? (row.source === 'manual' ? channel.platform : row.dimension)
  }
  const groups = groupBy(rows, (row) => `${row.source}:${getChannelName(row)}`)
  // Returns null if no row has a value, and otherwise treats the gaps as 0: null and 5 give 5, but
  // null and null stay null.
  const sumReportedValues = (groupRows: Row[], name: keyof Figures) =>
    groupRows.some((row) => row[name] !== null) ? sumFigureAcrossRows(groupRows, name) : null
  return {
    review_period: { from: dateFromNow(-days), to: dateFromNow(-1) },
    latest_reported_date: rows[0]?.date_to ?? '',
    row_count: rows.length,
    sources: Object.fromEntries(
      [...groups].map(([key, own]) => {
        const [spend, conversions] = [
          sumReportedValues(own, 'spend'),
          sumReportedValues(own, 'conversions'),
        ]
        // The group is never empty, so both ends exist: `own[0]` is the newest row and
        // `own.at(-1)` the oldest.
        return [
          key,
          {
            source: own[0]!.source,
            channel: getChannelName(own[0]!),
            date_from: own.at(-1)!.date_from,
            date_to: own[0]!.date_to,
            spend,
            clicks: sumReportedValues(own, 'clicks'),
            impressions: sumReportedValues(own, 'impressions'),
            conversions,
            cost_per_reported_result: spend !== null && conversions ? spend / conversions : null,
            missing: Object.fromEntries(
              FIGURES.map((name) => [name, own.filter((row) => row[name] === null).length]),
            ),
          },
        ]
      }),
    ),
    limitations: [
      'This is based on imported reports, not on live account data.',
      'Each platform counts conversions in its own way.',
    ],
  }
}

/**
 * Builds the review from fixed sentences and the evidence. The question at the end is left empty
 * if the goal already names a request, form or call, as "20 estimate requests a month" does.
 */
function createCampaignReview(
  campaign: StoredCampaign,
  { sources }: ReturnType<typeof summarizeCampaignResults>,
) {
  const all = Object.entries(sources)
  // The lowest cost per result comes first, and sources without a cost go last as Infinity. Two of
  // those give NaN, which sorting treats as equal, so they keep their order. The result is
  // undefined only if there are no sources.
  const best = all.toSorted(
    ([, a], [, b]) =>
      (a.cost_per_reported_result ?? Infinity) - (b.cost_per_reported_result ?? Infinity),
  )[0]
  const spend = all.reduce((total, [, source]) => total + (source.spend ?? 0), 0)
  const results = all.reduce((total, [, source]) => total + (source.conversions ?? 0), 0)
  return {
    campaign_id: campaign.id,
    created_at: formatDateAndTime(new Date().toISOString()),
    summary: `${results} reported results for $${spend.toFixed(2)}, measured against “${campaign.objective}”.`,
    attention: all.flatMap(([, source]) =>
      source.conversions ? [] : [`No results were reported for ${source.channel}.`],
    ),
    next_steps: best
      ? [{ action: 'Keep spending where results cost the least.', source_keys: [best[0]] }]
      : [],
    clarifying_question: /request|form|call/i.test(campaign.objective ?? '')
      ? ''
      : 'What counts as a result for you?',
  }
}
