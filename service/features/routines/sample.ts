/*
 * Builds the sample data for routines: the routines themselves, their past runs and their document
 * comparisons. Runs and comparisons point to a routine by its slug, and the same slug picks the
 * texts of a run from RESULTS. Small factories fill in the fields that entries share, and the
 * entries add or override the rest. The lists are built once, when the module loads, so day
 * offsets are turned into dates at that moment. This also fixes the order of the code: a constant
 * has to stand above the list that reads it while loading, whereas the two function declarations
 * may stand below.
 */
import { PEOPLE } from '../../company/company.ts'
import { dateFromNow, dateTimeFromNow } from '../../company/dates.ts'
import { ORDER, PRICES } from '../files/sample.ts'
import { compareNumbersInDocuments, createConformanceReport, type Row } from './conformance.ts'
import type { Routine, RoutineRun, Step } from './routines.ts'

/**
 * Only `task_key` is required, because other steps refer to a step by this key in `depends_on`.
 * Everything else may be left out of a sample.
 */
type SampleStep = Partial<Routine> & Pick<Step, 'task_key'> & Partial<Step>
/**
 * `steps` is omitted before it is added again. Without that, the intersection would demand steps
 * that satisfy the type in Routine as well as the looser SampleStep.
 */
type SampleRoutine = Omit<Partial<Routine>, 'steps'> & { steps?: SampleStep[] }
/** A sample run of a routine. `routine` is the short name of the routine. */
type SampleRun = Partial<RoutineRun> & { routine: string }
/**
 * `inputs` is required even for a comparison that has only been planned. Such an entry has neither
 * `rows` nor `outputs`, so code that reads them has to expect undefined.
 */
type SampleComparison = SampleRun & { inputs: string[]; outputs?: string[]; rows?: Row[] }

/**
 * Taken by position: the first two entries of PEOPLE become the owners of the sample routines.
 * Reordering PEOPLE hands these routines to somebody else without any type error.
 */
const [maya, tom] = PEOPLE

/**
 * Maps the short keys used in step keys to the names that are displayed. It has to stand above
 * SAMPLE_ROUTINES, since createComparisonRoutine reads it while that list is being built.
 */
const DOCUMENTS: Record<string, string> = {
  order: 'material-order.csv',
  prices: 'Winter price list',
}

/**
 * The slug is the link to RESULTS, SAMPLE_RUNS and SAMPLE_COMPARISONS, and it isn't derived from
 * the name: “Quotes that expire” has the slug `quotes-that-run-out`. Rename a slug in all of these
 * places at once, because they are plain strings that the compiler doesn't compare. The same goes
 * for step keys: `price_check` lists the keys of the three supplier steps in `depends_on`.
 */
export const SAMPLE_ROUTINES: SampleRoutine[] = [
  {
    name: 'Quotes that expire',
    slug: 'quotes-that-run-out',
    description: 'Every morning, list the quotes that expire this week and who to call.',
    user_task_description:
      'Every morning, list the quotes that expire this week and who to call. Skip accepted quotes.',
    system_prompt:
      'List every quote that expires within seven days. For each one, include the customer, amount, and date, and say who to call first. Leave out accepted quotes.',
    status: 'active',
    trigger_type: 'schedule',
    trigger_cron: '0 7 * * 1-5',
    trigger_config: { schedule_version: 1, frequency: 'weekdays', time: '07:00' },
    allowed_tools: ['contact_lookup', 'calendar_list_events'],
    output_destination: 'email',
    output_destinations: ['email'],
    output_config: { to: 'maya@brightwater.example', subject_template: 'Quotes: {{date}}' },
    created_at: dateTimeFromNow(-90),
    updated_at: dateTimeFromNow(-2, '10:00'),
  },
  {
    name: 'Storm watch',
    slug: 'storm-watch',
    description: 'Check the forecast for the roofs we’re working on this week.',
    user_task_description:
      'Check the forecast for the roofs we’re working on this week, and tell us what to tie down.',
    system_prompt: 'Compare the forecast with our open roofs, and list what needs to be secured.',
    status: 'active',
    visibility: 'team',
    team_audience: 'staff_and_admins',
    allowed_tools: ['weather_current', 'weather_forecast', 'weather_alerts'],
    owner_id: tom.id,
    created_at: dateTimeFromNow(-60),
    updated_at: dateTimeFromNow(-3),
  },
  {
    name: 'Shingle prices',
    slug: 'shingle-prices',
    description: 'Compare our three suppliers’ shingle prices, and recommend where to order.',
    user_task_description:
      'Every Monday, compare our three suppliers’ shingle prices, and recommend where to order.',
    system_prompt: 'Gather the prices of the three suppliers and recommend one.',
    decomposition_prompt: 'Ask each step for the current price of one bundle, with its source.',
    synthesis_prompt:
      'Put the prices side by side: {{alder_prices}}_output, {{northyard_prices}}_output. Answer {{user_request}} in one sentence first.',
    status: 'active',
    trigger_type: 'schedule',
    trigger_cron: '30 6 * * 1',
    trigger_config: { schedule_version: 1, frequency: 'weekly', time: '06:30', days: [1] },
    created_at: dateTimeFromNow(-45),
    updated_at: dateTimeFromNow(-4),
    steps: [
      createSampleStep('alder_prices', 'Prices at Alder Roofing Supply'),
      createSampleStep('northyard_prices', 'Prices at Northyard'),
      createSampleStep('calder_prices', 'Prices at Calder Building'),
      {
        ...createSampleStep('price_check', 'Check the prices'),
        step_role: 'reviewer',
        depends_on: ['alder_prices', 'northyard_prices', 'calder_prices'],
      },
    ],
  },
  {
    name: 'Ladder inspections',
    slug: 'ladder-inspections',
    description: 'Remind the crew about ladder inspections that are about to expire.',
    user_task_description: 'Remind the crew about ladder inspections that expire this month.',
    system_prompt: 'List ladders by inspection expiration date.',
    status: 'paused',
    created_at: dateTimeFromNow(-120),
    updated_at: dateTimeFromNow(-20),
  },
  {
    name: 'New permits',
    slug: 'new-permits',
    description: 'Read the city’s building permits and find jobs that need a roof.',
    user_task_description: 'Read the city’s building permits and tell me which ones need a roof.',
    system_prompt: 'Read the latest permits and pick the ones with roof work.',
    trigger_type: 'chat',
    trigger_config: { aliases: ['check the permits'] },
    trigger_aliases: 'check the permits',
    allowed_tools: ['construction_permits', 'web_search'],
    created_at: dateTimeFromNow(-6),
    updated_at: dateTimeFromNow(-6),
  },
  {
    name: 'Roofing news',
    slug: 'roofing-news',
    description: 'Changes in codes, materials, and insurance for roofers.',
    user_task_description: 'Twice a day, look for news about codes, materials, and insurance.',
    system_prompt: 'Find up to three news stories that affect how roofers work.',
    status: 'paused',
    trigger_type: 'schedule',
    // This routine runs twice a day, which can't be selected in the app's form.
    trigger_cron: '0 7,17 * * *',
    trigger_config: { schedule_version: 1, cron: '0 7,17 * * *' },
    allowed_tools: ['web_search'],
    created_at: dateTimeFromNow(-70),
    updated_at: dateTimeFromNow(-30),
  },
  createComparisonRoutine({
    name: 'Orders against the price list',
    slug: 'orders-against-the-price-list',
    description: 'Checks orders and quotes against agreed prices.',
    trigger_cron: '0 0 31 2 *',
    trigger_config: {
      schedule_version: 1,
      frequency: 'monthly',
      timezone: 'America/Los_Angeles',
      month_day: 1,
      time: '08:00',
    },
  }),
  createComparisonRoutine({
    name: 'Papers of the site',
    slug: 'papers-of-the-site',
    description: 'Checks site documents against the site’s rules.',
    owner_id: tom.id,
    visibility: 'team',
    team_audience: 'admins_only',
    trigger_cron: '0 0 31 2 *',
    trigger_config: {
      schedule_version: 1,
      frequency: 'biweekly',
      timezone: 'America/Los_Angeles',
      start_date: dateFromNow(-28),
      time: '07:30',
    },
  }),
]

/**
 * Fills in a complete step from a key and a name. Callers spread the result and then put their own
 * fields after it, as `price_check` does with its role and dependencies.
 */
function createSampleStep(task_key: string, name: string): SampleStep {
  // The slug is the key with hyphens, so `alder_prices` becomes `alder-prices`. Deriving it here
  // keeps the two from drifting apart.
  return {
    task_key,
    name,
    slug: task_key.replaceAll('_', '-'),
    description: `${name}, for one bundle.`,
    user_task_description: name,
    system_prompt: `${name}: Include the amount, date, and source.`,
    allowed_tools: ['web_search'],
  }
}

/**
 * Builds a routine that checks a target document against a reference. The two callers pass only
 * what differs: names, schedule, owner and audience. Both give a cron expression for 31 February,
 * a date that never comes, so their monthly or biweekly rhythm can be read only from
 * `trigger_config`.
 */
function createComparisonRoutine(routine: SampleRoutine): SampleRoutine {
  // `document` has to be a key of DOCUMENTS. Any other string still compiles and puts the word
  // “undefined” into the name. For `prices` and part 2, the key is `read_prices_2`, the slug is
  // `read-prices-2`, and the name ends in “part 2”. `allowed_tools` comes after the spread, so it
  // replaces the web search of an ordinary step.
  const createDocumentReadingStep = (document: string, part: number) => ({
    ...createSampleStep(
      `read_${document}_${part}`,
      `Extract: ${DOCUMENTS[document]} — part ${part}`,
    ),
    allowed_tools: ['review_document'],
  })
  // The caller's fields are spread first, so the fixed ones below win: a `status`, `system_prompt`
  // or `steps` passed in would be lost. Only `owner_id` and `description` are read from the caller
  // again, with a fallback. The `reading_passes` agree with the steps at the end, one pass for the
  // order and two for the prices, so change them together.
  return {
    ...routine,
    status: 'active',
    trigger_type: 'schedule',
    owner_id: routine.owner_id ?? maya.id,
    user_task_description: routine.description ?? '',
    system_prompt: 'Cross-check the target against the references.',
    output_config: {
      routine_type: 'document_conformance',
      review_depth: 'full',
      user_instructions: 'Check amounts and delivery dates first.',
      documents: [
        { name: DOCUMENTS['order'], role: 'target_submittal' },
        { name: DOCUMENTS['prices'], role: 'reference_other' },
      ],
      conformance_extraction_coverage: {
        documents: [
          { name: DOCUMENTS['order'], reading_passes: 1, sections_discovered: 1 },
          { name: DOCUMENTS['prices'], reading_passes: 2, sections_discovered: 2 },
        ],
      },
    },
    created_at: dateTimeFromNow(-80),
    updated_at: dateTimeFromNow(-12),
    steps: [
      createDocumentReadingStep('order', 1),
      createDocumentReadingStep('prices', 1),
      createDocumentReadingStep('prices', 2),
    ],
  }
}

/**
 * The part of a run that depends on what the routine found. Status and times are left out, so
 * spreading a Result into a run can't overwrite them.
 */
type Result = Pick<RoutineRun, 'significance' | 'title' | 'summary' | 'output'>

/** Returns the result of a sample run. A routine has different results on different days. */
export const getSampleRunResult = (routineSlug: string, day = 0): Result => {
  // A routine without an entry in RESULTS, such as `new-permits`, gets the neutral result instead
  // of failing.
  const results = RESULTS[routineSlug] ?? [NOTHING_NEW]
  // Cycles through the list: with three results, day 4 gives index 1, the second one. `day` must
  // be a whole number from zero up, since a negative one could give a negative index. The non-null
  // assertion also relies on every list having at least one entry. The object returned is the
  // shared one from the list, so copy it before changing it, as the run factories do by spreading.
  return results[day % results.length]!
}

/**
 * Without a separate report, the summary serves as the output too, so a short result still has
 * something to open. Results with a longer report pass it as the fourth argument.
 */
const createRunResult = (
  significance: Result['significance'],
  title: string,
  summary: string,
  output = summary,
): Result => ({ significance, title, summary, output })

/**
 * Stands above RESULTS because `roofing-news` puts this same object in its list while loading. It
 * is also the fallback in getSampleRunResult.
 */
const NOTHING_NEW = createRunResult('routine', 'Nothing new', 'Nothing new to report.')

/**
 * The long form of the first quotes result. The title and summary in RESULTS repeat its facts,
 * namely one quote this week and two that can wait, so a change to the table has to be carried
 * over there.
 */
const QUOTES_REPORT = `# 📋 Quotes that expire

**Harbor Street roof** expires this week: call Dana Whitfield.

| Quote | Customer | Amount | Ends |
| --- | --- | ---: | --- |
| Q-1042 | Dana Whitfield<br>Whitfield Homes | $11,900 | in three days |
| Q-1043 | Joan Milton | $4,280 | in two weeks |
| Q-1044 | Edwin Hale | $2,240 | in two weeks |

## 📞 Who to call first

1. Dana Whitfield, about the color of the shingles
2. Joan Milton, who asked for a second offer

**💡 Worth knowing**

The other two can wait.`

/**
 * Used twice: as the output of a complete run, and below a warning and a divider in the run that
 * ran out of time. The summary in RESULTS says “$5 less”, which is $94 minus $89 from this table,
 * so the numbers have to change together. The HTML comment stands directly before the section
 * about sources and doesn't show when the Markdown is rendered.
 */
const PRICES_REPORT = `# 📊 Shingle prices

**Northyard is the cheapest this week**, at $89 a bundle.

| Supplier | Bundle | Delivery |
| --- | ---: | --- |
| Northyard | $89.00 | 2 days |
| Alder Roofing Supply | $94.00 | 3 days |
| Calder Building | $97.50 | next day |

## ⚠️ Heads up

Alder raises its prices in January.

<!-- qv:research-coverage -->

## Sources checked & limitations

- [Alder Roofing Supply](https://alderroofing.example)
- [Calder Building](https://calderbuilding.example)
- Northyard responded by email. Its price list isn’t public.`

/**
 * The order within a list matters. Index 0 is the result of the latest scheduled run and the
 * default of getSampleRunResult, and higher indexes lie further back. For `storm-watch`, yesterday
 * brings the wind warning, the day before a calm week, the day before that rain, and then the
 * cycle starts again. Over 21 runs, each of the three results appears seven times. A list with a
 * single entry gives the same text on every run.
 */
const RESULTS: Record<string, Result[]> = {
  'quotes-that-run-out': [
    createRunResult(
      'major',
      'One quote expires this week',
      '**Harbor Street roof** expires this week: call Dana Whitfield. The other two can wait.',
      QUOTES_REPORT,
    ),
    createRunResult('routine', 'No quote expires', 'All open quotes have at least two weeks left.'),
    createRunResult(
      'minor',
      'Milton Bakery asked about its quote',
      'Joan Milton wants to know if the gutters can be done before the holidays.',
      '## 💬 Milton Bakery\n\nJoan Milton wants to know if the gutters can be done **before the holidays**.\n\n- The quote is valid for two more weeks.\n- The crew has a free day on Thursday.',
    ),
  ],
  'storm-watch': [
    createRunResult(
      'major',
      'Wind from the west tomorrow',
      'Wind from the west tomorrow. Tie the tarps on **Harbor Street** before noon.',
      '# 🌐 Wind from the west tomorrow\n\nTie the tarps on **Harbor Street** before noon.\n\n| Roof | Open | Gusts |\n| --- | --- | ---: |\n| Harbor Street | yes | 48 mph |\n| Oak Lane | no | 41 mph |',
    ),
    createRunResult('routine', 'A calm week', 'No roofs need special attention this week.'),
    createRunResult(
      'minor',
      'Rain on Thursday',
      'Rain from Thursday noon. Close Oak Lane on Wednesday.',
    ),
  ],
  'shingle-prices': [
    createRunResult(
      'minor',
      'Northyard is the cheapest',
      'Northyard charges $89 per bundle, $5 less than Alder Roofing Supply.',
      PRICES_REPORT,
    ),
  ],
  'roofing-news': [
    createRunResult(
      'minor',
      'A new rule for drip edges',
      'Starting in March, the city requires drip edges on every new roof.',
    ),
    NOTHING_NEW,
  ],
  'ladder-inspections': [
    createRunResult(
      'minor',
      'Two ladders are due',
      'The inspections of ladders 4 and 7 expire this month.',
    ),
  ],
}

/**
 * `run` receives 0 to count − 1, so callers that need to start further back add an offset
 * themselves, as the last shingle price runs do with `at + 12`.
 */
const repeatTimes = <Run>(count: number, run: (at: number) => Run) =>
  Array.from({ length: count }, (_, index) => run(index))

/**
 * `index` counts backward from yesterday and does three jobs: it sets the date, the duration and
 * the result. For `roofing-news` with index 3 and an interval of 2, the run started 7 days ago,
 * took 18,000 + 5,100 = 23,100 ms, and has the second of two results, because 3 % 2 is 1. The
 * growing duration keeps the runs from all looking alike.
 */
const createScheduledSampleRun = (
  routine: string,
  index: number,
  intervalDays: number,
  time: string,
): SampleRun => ({
  routine,
  status: 'success',
  started_at: dateTimeFromNow(-1 - index * intervalDays, time),
  elapsed_ms: 18_000 + index * 1700,
  ...getSampleRunResult(routine, index),
})

/**
 * The total is added up from the parts, so the fraction can't contradict the counts after it. With
 * 3 completed and 1 stopped, the text begins with “3/4 steps completed; 1 stopped at limits, 0
 * failed”. Both callers arrive at 4, which is the number of steps in the `shingle-prices` routine.
 */
const createPartialResultMessage = (
  completedSteps: number,
  stoppedSteps: number,
  failedSteps = 0,
) =>
  `[partial_result] ${completedSteps}/${completedSteps + stoppedSteps + failedSteps} steps completed; ${stoppedSteps} stopped at limits, ${failedSteps} failed, 0 skipped. See the report for remaining gaps.`

/**
 * Starts from a complete result and lets `run` override it, so `run` has to stay last. Runs that
 * ended without a report must therefore set `output`, `summary` and `title` to null, or they would
 * show the full price report. `significance` stays “minor” unless it is overridden. The offsets
 * passed below are all different and avoid the days of the scheduled runs, so no two runs of this
 * routine start on the same day.
 */
const createShinglePriceRun = (dayOffset: number, run: Partial<RoutineRun>): SampleRun => ({
  routine: 'shingle-prices',
  started_at: dateTimeFromNow(dayOffset, '06:30'),
  ...getSampleRunResult('shingle-prices'),
  ...run,
})

/**
 * Sample runs of routines: three weeks of regular results, and one run for each possible outcome.
 */
export const SAMPLE_RUNS: SampleRun[] = [
  ...repeatTimes(21, (at) => createScheduledSampleRun('quotes-that-run-out', at, 1, '07:00')),
  ...repeatTimes(21, (at) => createScheduledSampleRun('storm-watch', at, 1, '07:00')),
  ...repeatTimes(4, (at) => createScheduledSampleRun('roofing-news', at, 2, '17:00')),
  createScheduledSampleRun('ladder-inspections', 2, 5, '09:00'),
  createScheduledSampleRun('shingle-prices', 0, 1, '06:30'),
  createShinglePriceRun(-2, {
    status: 'success',
    error_message: '[delivery:email] The mailbox of the recipient is full.',
    fallback_chain: [
      { model: 'Thorough', status: 'failed', error: 'It took too long.' },
      { model: 'Balanced', status: 'succeeded' },
    ],
  }),
  createShinglePriceRun(-3, {
    status: 'success',
    error_message:
      '[review_unresolved] Calder Building’s price comes from an old list and couldn’t be confirmed.',
  }),
  createShinglePriceRun(-4, {
    status: 'aborted_time',
    error_message: createPartialResultMessage(3, 1),
    output: `⚠ Some requested work did not finish. Partial output and limitations follow.\n\n---\n\n${PRICES_REPORT}`,
  }),
  createShinglePriceRun(-5, {
    status: 'aborted_cost',
    error_message: 'The run reached its limit of $5.00.',
    output: null,
    summary: null,
    title: null,
  }),
  createShinglePriceRun(-6, {
    status: 'aborted_iterations',
    error_message: `[partial_result] [research_coverage] Two of three suppliers answered.`,
  }),
  createShinglePriceRun(-8, {
    status: 'failure',
    error_message: createPartialResultMessage(2, 0, 2),
    significance: 'minor',
  }),
  createShinglePriceRun(-9, {
    status: 'failure',
    error_message: 'Northyard’s website didn’t respond.',
    output: null,
    summary: null,
    title: null,
  }),
  createShinglePriceRun(-10, { status: 'cancelled', output: null, summary: null, title: null }),
  createShinglePriceRun(-11, {
    status: 'planning_complete',
    output: null,
    summary: null,
    title: null,
  }),
  ...repeatTimes(3, (at) => createScheduledSampleRun('shingle-prices', at + 12, 1, '06:30')),
]

/**
 * The position of an entry decides its date and its routine. SAMPLE_COMPARISONS places the first
 * one 36 days back and each further one 7 days earlier, so the fifth is 64 days old. Entries at
 * odd positions, here the briefing and the letter, go to `papers-of-the-site`, the others to the
 * price list routine. Each finding becomes the summary, the report and a row with the verdict
 * “conforms”, so only findings without a conflict fit here.
 */
const OLDER_COMPARISONS: [title: string, document: string, finding: string][] = [
  [
    'Photo of the chimney against the offer',
    'chimney.png',
    'The photo shows the flashing in the quote.',
  ],
  [
    'Safety briefing against the rules of the site',
    'safety-briefing.pptx',
    'Nothing in the briefing goes against the site’s rules.',
  ],
  [
    'Crew plan against the hours on the invoice',
    'crew-plan.csv',
    'The hours on the invoice match the plan.',
  ],
  [
    'Letter to the neighbors against the city’s rules',
    'notice-to-neighbors.md',
    'The letter sticks to the hours when the city allows noise.',
  ],
  [
    'Street plan against the permit',
    'harbor-street.svg',
    'The plan and the permit close the same part of the street.',
  ],
]

/** Sample comparisons of documents, which are also listed among the document reviews. */
export const SAMPLE_COMPARISONS: SampleComparison[] = [
  {
    routine: 'orders-against-the-price-list',
    title: 'Crew plan against the price list',
    status: 'planning_complete',
    started_at: dateTimeFromNow(-1, '16:40'),
    inputs: ['crew-plan.csv', 'price-list.xlsx'],
  },
  {
    ...createRunResult(
      'major',
      'Material order against the winter prices',
      'Two items cost more than agreed: **shingles** and flashing.',
      createConformanceReport(
        'Two items cost more than they did in the fall: **shingles** and flashing.',
      ),
    ),
    routine: 'orders-against-the-price-list',
    rows: compareNumbersInDocuments([PRICES], ORDER),
    status: 'success',
    started_at: dateTimeFromNow(-3, '14:20'),
    inputs: ['price-list.xlsx'],
    outputs: ['material-order.csv'],
  },
  ...OLDER_COMPARISONS.map(([title, document, finding], position): SampleComparison => ({
    ...createRunResult('routine', title, finding, createConformanceReport(finding)),
    rows: [{ verdict: 'conforms', expected: title, found: finding }],
    routine: position % 2 === 1 ? 'papers-of-the-site' : 'orders-against-the-price-list',
    status: 'success',
    started_at: dateTimeFromNow(-36 - 7 * position, '13:00'),
    inputs: [document],
  })),
]
