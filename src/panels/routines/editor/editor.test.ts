import { afterEach, expect, test, vi } from 'vitest'
import {
  suggestCompareTools,
  getChangesToDocumentsAndTools,
} from './conformance/suggestCompareTools.ts'
import {
  createConformanceRequest,
  loadConformancePlan,
  readConformancePlan,
  startConformanceRoutine,
} from './conformance/conformanceRequests.ts'
import { conformanceProgressText, readConformanceBuild } from './conformance/conformanceProgress.ts'
import { createRoutineStore } from './createRoutineStore.ts'
import {
  NO_DOCUMENT,
  parseDocumentBinding,
  stripDocumentBinding,
  withDocumentBinding,
} from './documents/binding.ts'
import { shouldReviewStepsBeforeSave } from './drift/driftPlan.ts'
import { getDefaultRoutineForm, type RoutineEditForm } from './form.ts'
import { hasConnectedIntegration } from './hasConnectedIntegration.ts'
import { readRoutineEditForm } from './loadRoutineEditForm.ts'
import { mergePreferringAdaptedPrompts, mergeStepByStep } from './mergeEdits.ts'
import { getRoutineSaveFields } from './save.ts'
import { saveFieldLabel } from './saveErrors.ts'
import { buildScheduleCron } from './schedule/cron.ts'
import {
  buildTriggerConfig,
  getScheduleChangesWithCron,
  getDefaultRoutineTrigger,
  readRoutineTrigger,
  type Trigger,
} from './schedule/schedule.ts'
import { mergeTriggerPhrases } from './schedule/triggerPhrases.ts'
import { slugifyRoutineName } from './slug.ts'
import {
  appendEmptyStep,
  changeStep,
  makeStepKey,
  removeStepsAndReferences,
} from './steps/steps.ts'
import { toggleToolBundle, toggleTool } from './tools/selection.ts'
import { normalizeAndExpandToolKeys } from './tools/toolKeys.ts'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test.each<[Partial<Trigger>, string, object]>([
  [{}, '0 8 * * *', { frequency: 'daily', time: '08:00' }],
  [
    { schedule_frequency: 'weekly', schedule_time: '07:00', schedule_days: [5, 1, 3] },
    '0 7 * * 1,3,5',
    { frequency: 'weekly', time: '07:00', days: [5, 1, 3] },
  ],
  [
    { schedule_frequency: 'weekly', schedule_time: '', schedule_days: [] },
    '0 8 * * 1',
    { frequency: 'weekly', time: '', days: [] },
  ],
  [
    { schedule_frequency: 'hourly', schedule_hourly_minute: 45 },
    '45 * * * *',
    { frequency: 'hourly', time: '08:00', hourly_minute: 45 },
  ],
  [
    { schedule_frequency: 'monthly', schedule_month_day: 31, schedule_timezone: 'Europe/Paris' },
    '0 0 31 2 *',
    { frequency: 'monthly', timezone: 'Europe/Paris', month_day: 31, time: '08:00' },
  ],
])(
  'a routine’s schedule %j is saved as cron expression %s with the trigger settings %j',
  (part, cron, config) => {
    const trigger: Trigger = { ...getDefaultRoutineTrigger(), trigger_type: 'schedule', ...part }
    expect(buildScheduleCron(trigger)).toBe(cron)
    expect(buildTriggerConfig(trigger)).toEqual({ schedule_version: 1, ...config })
  },
)

test.each([
  ['30 6 * * 1-5', {}, { schedule_frequency: 'weekdays', schedule_time: '06:30' }],
  ['15 * * * *', {}, { schedule_frequency: 'hourly', schedule_hourly_minute: 15 }],
  ['0 0 31 2 *', { frequency: 'biweekly' }, { schedule_timezone: 'America/Los_Angeles' }],
])(
  'the routine editor shows the stored cron expression %s with trigger settings %j as %j',
  (trigger_cron, config, shown) => {
    const trigger = readRoutineTrigger({ trigger_type: 'schedule', trigger_cron }, config)
    expect(trigger).toMatchObject({ ...shown, schedule_cron: trigger_cron, custom_trigger: null })
  },
)

test('a routine’s schedule that the editor’s fields can’t represent is kept until the user changes one of them', () => {
  const config = { schedule_version: 1, note: 'twice' }
  const trigger = readRoutineTrigger(
    { trigger_type: 'schedule', trigger_cron: '0 7,17 * * *' },
    config,
  )
  expect(buildTriggerConfig(trigger)).toBe(config)
  const changed = { ...trigger, ...getScheduleChangesWithCron(trigger, { schedule_time: '09:00' }) }
  expect(buildTriggerConfig(changed)).toMatchObject({ frequency: 'daily', time: '09:00' })
  expect(changed.schedule_cron).toBe('0 9 * * *')
})

test('trigger phrases are split at commas, and exact duplicates are left out', () => {
  expect(mergeTriggerPhrases(['check stocks'], ' check stocks, Check stocks,, news ')).toEqual([
    'check stocks',
    'Check stocks',
    'news',
  ])
})

test.each([
  ['Spec 7.pdf', 'Check it.'],
  ['The "north" roof.pdf', ''],
  [null, '\n  Check it.'],
])(
  'the document %j of a routine is stored in its prompt and can be read back',
  (document_name, prompt) => {
    const binding = { document_file_id: 42, document_role: 'reference_spec', document_name }
    const stored = withDocumentBinding(prompt, binding)
    expect(parseDocumentBinding(stored)).toEqual(binding)
    expect(stripDocumentBinding(stored)).toBe(prompt.trimStart())
    expect(withDocumentBinding(prompt, NO_DOCUMENT)).toBe(prompt)
    expect(parseDocumentBinding(`Hello ${stored}`)).toBeNull()
  },
)

test('steps of a routine get unique keys, and removing a step removes all dependencies on it', () => {
  let steps = appendEmptyStep(appendEmptyStep(appendEmptyStep([])))
  expect(steps.map(({ task_key }) => task_key)).toEqual(['step_1', 'step_2', 'step_3'])
  steps = steps.map((step) => ({ ...step, depends_on: ['step_1'], reviews: ['step_1'] }))
  steps = removeStepsAndReferences(steps, ['step_1'])
  expect(steps[0]).toMatchObject({ depends_on: [], reviews: [] })
  expect(appendEmptyStep(steps).at(-1)?.task_key).toBe('step_3_2')
  expect(makeStepKey(' Pull  weekly -- Jira_status! ', [])).toBe('pull_weekly_jira_status')
})

test('routine tools: selecting stops at the limit, outdated tool keys are replaced, and connected integrations are recognized', () => {
  const many = Array.from({ length: 18 }, (_, index) => `tool_${index}`)
  const jira = { label: '', keys: ['a', 'b', 'c'] }
  const full = toggleTool(many, jira, true, 20)
  expect(full.slice(18)).toEqual(['a', 'b'])
  expect(toggleTool(full, { label: '', keys: ['z'] }, true, 20)).toBe(full)
  expect(toggleToolBundle(full, [{ label: '', keys: ['z'] }], 20)).toEqual(full)
  expect(toggleToolBundle(['a', 'b', 'x'], [{ label: '', keys: ['a'] }])).toEqual(['b', 'x'])
  expect(
    normalizeAndExpandToolKeys(['check_projects', 'weather_conditions', 'web_page_fetch', 'mine']),
  ).toEqual([
    'project_list',
    'project_search',
    'mine',
    'weather_current',
    'weather_forecast',
    'weather_hourly',
    'weather_alerts',
  ])
  const map = { a: true, b: 'x', c: { id: 1 }, d: false, e: '', f: [], g: {}, h: 1, i: null }
  expect(
    Object.keys(map)
      .filter((key) => hasConnectedIntegration(map, key))
      .join(''),
  ).toBe('abc')
})

test.each([
  ['HVAC submittal 23 05 00.pdf', 11, 'playbook_trade_codes'],
  ['section 230500.pdf', 11, 'playbook_trade_codes'],
  ['section_230500.pdf', 3, 'web_search'],
  ['MSA - Acme.pdf', 6, 'legal_case_search'],
  ['Subcontract.pdf', 8, 'playbook_construction_subcontracts'],
  ['panelboard.pdf', 11, 'playbook_trade_codes'],
  ['wastewater rights.pdf', 3, 'web_search'],
])('comparing a document named %s suggests %i tools, the last being %s', (name, count, last) => {
  const tools = suggestCompareTools([{ name }])
  expect([tools.length, tools.at(-1)]).toEqual([count, last])
})

test('a suggested tool that the user has removed isn’t selected again when the documents to compare change', () => {
  const document = { file_id: 1, name: 'Subcontract.pdf', role: 'target_submittal' }
  const first = getChangesToDocumentsAndTools(getDefaultRoutineForm(true), [document])
  const chosen = first.compare_allowed_tools.filter((key) => key !== 'legal_case_search')
  const changedAgain = getChangesToDocumentsAndTools({ ...first, compare_allowed_tools: chosen }, [
    document,
  ])
  expect(changedAgain.compare_allowed_tools).toEqual(chosen)
})

test.each([
  [{ state: 'extracting', page: 3, page_end: 5, pages: 40 }, 'page 3–5 of 40…'],
  [{ state: 'extracting', page: 3, page_end: 3 }, 'page 3…'],
  [{ state: 'extracting', document: 2, documents: 3 }, 'document 2 of 3…'],
  [{ state: 'done', message: 'Ready' }, 'Ready'],
])('the progress text for a comparison in state %j contains "%s"', (build, text) => {
  expect(conformanceProgressText(readConformanceBuild(build))).toContain(text)
})

test('the review plan of a comparison is rejected if it has fewer than two documents', () => {
  expect(() => readConformancePlan([])).toThrow('usable result')
  expect(() => readConformancePlan({ documents: [{}] })).toThrow('document plan')
  expect(readConformancePlan({ documents: [{ pages: 4 }, { pages: 2, sections: 3 }] })).toEqual({
    documents: 2,
    pages: 6,
    sections: 4,
    minutes: 0,
  })
})

test.each([
  ['  Morning   Stock Watch! ', 'morning-stock-watch'],
  ['- a - b -', 'a-b'],
  ['Müller & Søn', 'muller-son'],
  [' ', ''],
])('a routine named %j gets the slug %s', (name, slug) => {
  expect(slugifyRoutineName(name)).toBe(slug)
})

test('routine names in non-Latin scripts get unique slugs', () => {
  const slugs = ['Отчёт', 'Счета', 'Отчёт CRM', 'Счета CRM', '日报', '月报', '🚀'].map(
    slugifyRoutineName,
  )
  expect(new Set(slugs).size).toBe(slugs.length)
  for (const slug of slugs) expect(slug).toMatch(/^(routine|crm)-\d+$/)
  expect(slugifyRoutineName(`${'a'.repeat(99)} Отчёт`)).toHaveLength(80)
})

test('errors after saving a routine refer to fields by their labels in the editor', () => {
  expect(saveFieldLabel('system_prompt', 'Veyla')).toBe('What should Veyla do?')
  expect(saveFieldLabel('output_gdrive_folder')).toBe('Output gdrive folder')
})

const buildStep = (task_key: string) => ({
  ...appendEmptyStep([])[0]!,
  task_key,
  run_status: 'done',
})

test('saving a routine only sends the fields for its type', () => {
  const form: RoutineEditForm = {
    ...getDefaultRoutineForm(),
    taskDescription: 'Look',
    allowedTools: ['a', 'b'],
    steps: [buildStep('one')],
  }
  const getSentFields = (shape: RoutineEditForm['shape'], isAdmin = false) =>
    Object.fromEntries(getRoutineSaveFields({ ...form, shape }, { isAdmin }))
  expect(getSentFields('single')).toMatchObject({
    multistep_payload: '',
    allowed_tools: 'a,b',
    system_prompt: 'Look',
    output_destinations_json: '["chat"]',
  })
  expect(getSentFields('single')).not.toHaveProperty('visibility')
  expect(getSentFields('multi', true)).toMatchObject({ allowed_tools: '', visibility: 'personal' })
  expect(getSentFields('multi')['multistep_payload']).not.toContain('run_status')
})

test('applying suggested step changes to a routine keeps unsaved edits and changes that other users have saved', () => {
  const before = {
    ...getDefaultRoutineForm(),
    steps: ['a', 'b'].map(buildStep),
    synthesis_prompt: 'Old',
  }
  const edited = {
    ...before,
    name: 'Mine',
    synthesis_prompt: 'Typed',
    steps: [
      { ...buildStep('a'), name: 'Typed', depends_on: ['b'] },
      buildStep('b'),
      buildStep('unsaved'),
    ],
  }
  const after = {
    ...before,
    name: 'Theirs',
    status: 'paused' as const,
    decomposition_prompt: 'New',
    steps: ['a', 'c'].map(buildStep),
  }
  const merged = mergePreferringAdaptedPrompts({ edited, base: before, latest: after })
  expect(merged.steps.map(({ task_key }) => task_key)).toEqual(['a', 'unsaved', 'c'])
  expect(merged.steps[0]).toMatchObject({ name: 'Typed', depends_on: [] })
  expect(merged).toMatchObject({
    name: 'Mine',
    status: 'paused',
    synthesis_prompt: 'Typed',
    decomposition_prompt: 'New',
  })
})

test('saving a routine keeps changes that other users have saved in the meantime', () => {
  const before = {
    ...getDefaultRoutineForm(),
    steps: ['a', 'b', 'c'].map(buildStep),
    description: 'Old',
  }
  const edited = {
    ...before,
    name: 'Mine',
    steps: [{ ...buildStep('a'), name: 'Mine' }, buildStep('b'), buildStep('c'), buildStep('d')],
  }
  const latest = {
    ...before,
    description: 'Theirs',
    steps: [
      { ...buildStep('a'), name: 'Theirs' },
      { ...buildStep('b'), name: 'Theirs' },
      buildStep('e'),
    ],
  }
  const merged = mergeStepByStep({ edited, base: before, latest })
  expect(merged).toMatchObject({ name: 'Mine', description: 'Theirs' })
  expect(merged.steps.map(({ task_key, name }) => [task_key, name])).toEqual([
    ['a', 'Mine'],
    ['b', 'Theirs'],
    ['d', buildStep('d').name],
    ['e', buildStep('e').name],
  ])
})

test('editing a routine’s steps during a save doesn’t delete a step that another user has added', async () => {
  vi.stubGlobal('document', { querySelector: () => null })
  let storedSteps = [buildStep('a'), buildStep('b')]
  vi.stubGlobal('fetch', async (_address: string, { method, body }: RequestInit) => {
    if (method === 'POST') {
      const payload = (body as FormData).get('multistep_payload') as string
      storedSteps = JSON.parse(payload).steps
      return Response.json({ ok: true })
    }
    return Response.json({ subagent: { has_subroutines: 1 }, existing_step_data: storedSteps })
  })
  const routineStore = createRoutineStore(7)
  await routineStore.load()
  storedSteps = [...storedSteps, buildStep('theirs')]
  const firstSave = routineStore.save()
  routineStore.changeForm(({ steps }) => ({
    steps: changeStep(removeStepsAndReferences(steps, ['b']), 'a', { name: 'Mine' }),
  }))
  await firstSave
  await routineStore.save()
  expect(storedSteps.map(({ task_key, name }) => [task_key, name])).toEqual([
    ['a', 'Mine'],
    ['theirs', ''],
  ])
})

test('saving a routine asks the user to review its steps only if the task description has changed', () => {
  const saved = { ...getDefaultRoutineForm(), shape: 'multi' as const, steps: [buildStep('a')] }
  expect(shouldReviewStepsBeforeSave(1, { ...saved, taskDescription: 'New' }, saved)).toBe(true)
  expect(shouldReviewStepsBeforeSave(1, { ...saved, taskDescription: ' ' }, saved)).toBe(false)
  expect(shouldReviewStepsBeforeSave(null, { ...saved, taskDescription: 'New' }, saved)).toBe(false)
  expect(
    shouldReviewStepsBeforeSave(1, { ...saved, taskDescription: 'New' }, { ...saved, steps: [] }),
  ).toBe(false)
  expect(shouldReviewStepsBeforeSave(1, { ...saved, taskDescription: 'New' }, saved, 'New')).toBe(
    false,
  )
  const comparison = { ...saved, is_conformance_recipe: true }
  expect(
    shouldReviewStepsBeforeSave(1, { ...comparison, taskDescription: 'New' }, comparison),
  ).toBe(false)
})

test('a stored routine can be read even if settings are missing or broken', () => {
  const { form } = readRoutineEditForm({
    subagent: { output_destinations: '[]', output_destination: 'email', output_config: '{broken' },
    user_email: 'maya@brightwater.example',
  })
  expect(form.output.email).toEqual({
    enabled: true,
    settings: { to: 'maya@brightwater.example', subject: '' },
  })
  expect(form.output.jira.settings['issue_type']).toBe('Task')
})

test('a generated routine draft doesn’t overwrite edits made while it was being generated', async () => {
  vi.stubGlobal('document', { querySelector: () => null })
  let answer: (response: Response) => void = () => {}
  vi.stubGlobal(
    'fetch',
    () =>
      new Promise<Response>((resolve) => {
        answer = resolve
      }),
  )
  const [routineStore, other] = [createRoutineStore(null), createRoutineStore(null)]
  routineStore.changeForm({ taskDescription: 'Compare prices', allowedTools: ['mine'] })
  const drafted = routineStore.generateDraft()
  routineStore.changeForm({ name: 'My name' })
  const draft = { name: 'Its name', description: 'Prices', shape: 'multi', steps: [{ name: 'A' }] }
  answer(Response.json({ ...draft, allowed_tools: ['web_search', 'mine'] }))
  await drafted
  const { form, draftingStatus } = routineStore.getState()
  expect(form).toMatchObject({
    name: 'My name',
    slug: 'my-name',
    description: 'Prices',
    shape: 'multi',
    allowedTools: ['mine', 'web_search'],
  })
  expect(form.steps[0]?.task_key).toBe('a')
  expect(draftingStatus).toMatchObject({ state: 'generated', suggestsMultiStep: true })
  expect(other.isDirty()).toBe(false)
})

test('reverting a generated routine draft restores the user’s own input, even after several drafts', async () => {
  vi.stubGlobal('document', { querySelector: () => null })
  const buildDraft = (name: string) => ({
    shape: 'multi',
    name,
    description: name,
    steps: [{ name }],
  })
  const answers = [buildDraft('A'), buildDraft('B'), { invalid: true }]
  vi.stubGlobal('fetch', async () => Response.json(answers.shift()))
  const routineStore = createRoutineStore(null)
  const steps = [{ ...buildStep('mine'), name: 'Typed' }]
  const own = { name: 'My name', slug: 'my-name', description: 'For Monday', steps }
  routineStore.changeForm({ ...own, taskDescription: 'Compare prices' })
  await routineStore.generateDraft()
  await routineStore.generateDraft()
  expect(routineStore.getState().form.steps[0]?.name).toBe('B')
  await routineStore.generateDraft()
  routineStore.dismissFailure()
  expect(routineStore.getState().draftingStatus.state).toBe('generated')
  const typedSince = { description: 'For Tuesday', taskDescription: 'Compare prices per bundle' }
  routineStore.changeForm(typedSince)
  routineStore.revertDraft()
  expect(routineStore.getState().form).toMatchObject({
    ...own,
    ...typedSince,
    shape: 'single',
  })
})

test('retrying to create a comparison sends the same request ID, and the next comparison gets a new one', async () => {
  vi.stubGlobal('document', { querySelector: () => null })
  vi.stubGlobal('fetch', async () => Response.json({ build_id: 7 }))
  const getRequestId = () =>
    createConformanceRequest(getDefaultRoutineForm(true)).options['_client_request_id']
  const first = getRequestId()
  expect(getRequestId()).toBe(first)
  await startConformanceRoutine(createConformanceRequest(getDefaultRoutineForm(true)))
  expect(getRequestId()).not.toBe(first)
})

test('waiting for a comparison’s review plan continues after a failed or rate-limited progress request', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('document', { querySelector: () => null })
  const answers = [
    () => Response.json({ build_id: 7 }),
    () => new Response('', { status: 502 }),
    () => new Response('', { status: 429 }),
    () => Response.json({ state: 'done', result: { documents: [{ pages: 3 }, { pages: 4 }] } }),
  ]
  vi.stubGlobal('fetch', async () => answers.shift()?.())
  const request = createConformanceRequest(getDefaultRoutineForm(true))
  const plan = loadConformancePlan(request, () => {}, new AbortController().signal)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await plan).toMatchObject({ documents: 2, pages: 7 })
})

test('a trigger phrase that is still being typed counts as an unsaved change', () => {
  const routineStore = createRoutineStore(null)
  routineStore.setPhraseInput('check my stocks')
  expect(routineStore.isDirty()).toBe(true)
  routineStore.addPhrase()
  expect(routineStore.getState().form.trigger_aliases).toEqual(['check my stocks'])
  routineStore.setPhraseInput('and bonds')
  routineStore.discard()
  expect(routineStore.isDirty()).toBe(false)
})
