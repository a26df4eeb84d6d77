import { pause } from '../../../src/lib/pause.ts'
import { NO_SPEECH_MESSAGE } from '../../company/speech.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import integrations from '../integrations/integrations.ts'
import { TIME_SOURCES } from '../time-tracking/time.ts'
import people from '../users/people.ts'
import { buildRoutineDraftResponse } from './drafts.ts'
import routines, {
  isComparisonRoutine,
  getRunStepState,
  type Routine,
  type Step,
} from './routines.ts'

interface SentStep extends Omit<Step, 'routine_id' | 'is_reused'> {
  reuse_existing_id: number | null
  name: string
  description: string
  system_prompt: string
  allowed_tools: string[]
}

interface Plan {
  verdicts?: { id: number; verdict: string }[]
  new_steps?: {
    name: string
    task_key: string
    description: string
    suggested_tools: string[]
    reuse_existing_id?: number | null
  }[]
  parent_updates?: { decomposition_prompt?: string; synthesis_prompt?: string }
}

/** External services that a routine can use. */
const SERVICES = ['slack', 'jira', 'github', 'onedrive', 'hubspot', 'jobnimbus', 'zoho']

/** Simulated time until the assistant responds, in milliseconds. */
const THINKING_MS = 700

/** Endpoints for describing, drafting and saving a routine. */
export default function routineEditor(world: World) {
  const { routines: table, getRoutine, getVisibleRoutines, getRuns } = world.use(routines)
  const currentSession = world.use(session)

  const toStepResponse = (step: Step, isReadingStep: boolean, run_status: string | null) => {
    const routine = table.find(step.routine_id)
    if (!routine) return []
    const { name, description, system_prompt, allowed_tools } = routine
    const { is_reused, routine_id, ...place } = step
    return {
      ...place,
      run_status,
      reuse_existing_id: is_reused || isReadingStep ? routine_id : null,
      name,
      description,
      system_prompt,
      allowed_tools,
    }
  }

  world.on('GET /api/routines/edit-form', ({ query }) => {
    const id = query.get('id')
    const routine = id ? getRoutine(id) : null
    const last = routine && getRuns(routine.id)[0]
    const { isConnected, mailboxes } = world.use(integrations)
    const connected = [
      ...SERVICES.filter(isConnected),
      ...(TIME_SOURCES.some(isConnected) ? ['time_tracking'] : []),
      ...mailboxes
        .all()
        .filter(({ status }) => status === 'active')
        .flatMap(({ capabilities }) => capabilities),
    ]
    const { steps: _, ...subagent } = routine ?? { steps: [] }
    return {
      ...(routine && {
        subagent: { ...subagent, last_run_at: last?.started_at ?? null },
        existing_step_data: routine.steps.flatMap((step, index) =>
          toStepResponse(
            step,
            isComparisonRoutine(routine),
            last ? getRunStepState(last, index) : null,
          ),
        ),
      }),
      role: currentSession.role,
      user_email: world.use(people).logins.get(currentSession.user.id).email,
      user_integrations: Object.fromEntries(connected.map((key) => [key, true])),
      existing_standalone_routines: getVisibleRoutines()
        .filter((other) => other.has_subroutines === 0 && other.id !== routine?.id)
        .map(({ id: other, name, slug, description }) => ({ id: other, name, slug, description })),
      slack_channels: connected.includes('slack')
        ? [
            { id: 'C01', name: 'roofs' },
            { id: 'C02', name: 'office' },
          ]
        : [],
      jira_projects: {},
      resolved_preferred_model: routine?.preferred_model ?? null,
      resolved_fallback_model: routine?.fallback_model ?? null,
      resolved_planner_model: routine?.planner_model ?? null,
    }
  })

  /**
   * Saves the steps of a routine. Each step is done by another routine, which is created if it
   * doesn't exist yet.
   */
  function saveStepsAsRoutines(
    existingSteps: readonly Step[],
    submittedSteps: readonly SentStep[],
  ): Step[] {
    return submittedSteps.map((step) => {
      const { task_key, step_role, depends_on, reviews, reuse_existing_id } = step
      const place = { task_key, step_role, depends_on, reviews }
      if (reuse_existing_id) {
        const { id } = table.get(reuse_existing_id)
        // The app also sends `reuse_existing_id` for the steps of a comparison, although they
        // aren't reused. Keep the stored value of `is_reused` for those.
        const old = existingSteps.find(({ routine_id }) => routine_id === id)
        return { ...place, routine_id: id, is_reused: old?.is_reused ?? true }
      }
      const { name, description, system_prompt, allowed_tools } = step
      const content = { name: name || task_key, description, system_prompt, allowed_tools }
      const old = existingSteps.find((other) => other.task_key === task_key && !other.is_reused)
      const { id } = old
        ? table.change(old.routine_id, content)
        : table.add({
            ...content,
            slug: task_key.replaceAll('_', '-'),
            status: 'active',
            is_step: true,
            owner_id: currentSession.user.id,
          })
      return { ...place, routine_id: id, is_reused: false }
    })
  }

  function saveRoutine(existingRoutine: Routine | null, form: FormData): Routine {
    const getFormFieldText = (name: string) => {
      const value = form.get(name)
      return typeof value === 'string' ? value : ''
    }
    const errors = getRoutineFormErrors(getFormFieldText)
    const slug = existingRoutine?.slug ?? getFormFieldText('slug')
    if (
      !existingRoutine &&
      table.all().some((routine) => routine.slug === slug && !routine.deleted_at)
    )
      errors['slug'] = ['Another routine already has this ID.']
    if (Object.keys(errors).length > 0)
      throw refuse(422, { message: 'Some fields need attention before saving.', errors })
    const isMulti = getFormFieldText('shape') === 'multi'
    const multistepPayload = (
      isMulti ? JSON.parse(getFormFieldText('multistep_payload')) : {}
    ) as Partial<Routine> & {
      steps?: SentStep[]
    }
    const { steps: sent = [], ...prompts } = multistepPayload
    const input: Partial<Routine> = {
      name: getFormFieldText('name'),
      slug,
      description: getFormFieldText('description'),
      status: getFormFieldText('status') as Routine['status'],
      trigger_type: getFormFieldText('trigger_type') as Routine['trigger_type'],
      trigger_cron: getFormFieldText('trigger_cron'),
      trigger_aliases: getFormFieldText('trigger_aliases'),
      trigger_config: JSON.parse(getFormFieldText('trigger_config_json')) as Record<
        string,
        unknown
      >,
      allowed_tools: getFormFieldText('allowed_tools').split(',').filter(Boolean),
      output_destination: getFormFieldText('output_destination'),
      output_destinations: JSON.parse(getFormFieldText('output_destinations_json')) as string[],
      output_config: {
        ...existingRoutine?.output_config,
        ...getDestinationSettings(getFormFieldText),
      },
      system_prompt: getFormFieldText('system_prompt'),
      user_task_description: getFormFieldText('user_task_description'),
      preferred_model: getFormFieldText('preferred_model') || null,
      fallback_model: getFormFieldText('fallback_model') || null,
      planner_model: getFormFieldText('planner_model') || null,
      updated_at: new Date().toISOString(),
      ...(form.has('visibility') && {
        visibility: getFormFieldText('visibility') as Routine['visibility'],
        team_audience: (getFormFieldText('team_audience') || null) as Routine['team_audience'],
      }),
      ...prompts,
      steps: saveStepsAsRoutines(existingRoutine?.steps ?? [], sent),
    }
    return existingRoutine
      ? table.change(existingRoutine.id, input)
      : table.add({
          ...input,
          owner_id: currentSession.user.id,
          created_at: new Date().toISOString(),
        })
  }
  world.on('POST /api/routines', ({ form }) => {
    const { id } = saveRoutine(null, form)
    return { ok: true, id, message: 'Routine created.' }
  })
  world.on('POST /api/routines/:id', ({ params, form }) => {
    const { id } = saveRoutine(getRoutine(params.id), form)
    return { ok: true, id, message: 'Routine saved.' }
  })

  for (const route of ['generate', 'generate-multistep'])
    world.on(`POST /api/routines/${route}`, async ({ json }) => {
      const { task_description = '', routine_mode = 'auto' } = json<Record<string, string>>()
      if (!task_description.trim()) throw refuse(422, 'Describe the task first.')
      await pause(THINKING_MS)
      return buildRoutineDraftResponse(task_description, routine_mode)
    })
  world.on('POST /api/routines/transcribe', ({ form }) => {
    const sound = form.get('audio')
    if (!(sound instanceof File) || !sound.size) throw refuse(422, 'There’s no recording.')
    return { text: `${NO_SPEECH_MESSAGE} List the quotes that expire this week.` }
  })

  world.on('POST /admin/subagents/:id/plan-drift', async ({ params, json }) => {
    const { new_description = '', candidate_steps: candidateSteps = [] } = json<{
      new_description: string
      candidate_steps: SentStep[]
    }>()
    const { steps, decomposition_prompt } = getRoutine(params.id)
    await pause(THINKING_MS)
    const hasStep = (
      stepList: readonly Pick<Step, 'task_key'>[],
      { task_key }: Pick<Step, 'task_key'>,
    ) => stepList.some((other) => other.task_key === task_key)
    const removed = steps.filter((step) => !hasStep(candidateSteps, step))
    const added = candidateSteps.filter((step) => !hasStep(steps, step))
    // If the steps in the request differ from the stored ones, suggest exactly these changes.
    // Otherwise, only suggest other steps if the new task mentions delivery and no step covers that
    // yet.
    const isSame =
      removed.length + added.length > 0 ||
      !/\bdeliver/i.test(new_description) ||
      hasStep(steps, { task_key: 'delivery_days' })
    const workers = steps.filter(({ step_role }) => step_role === 'worker')
    const dropped = isSame || workers.length < 2 ? removed : workers.slice(-1)
    const plan = {
      verdicts: steps.map((step) => ({
        id: step.routine_id,
        task_key: step.task_key,
        name: table.find(step.routine_id)?.name ?? '',
        verdict: dropped.includes(step) ? 'drop' : 'keep',
        reason: dropped.includes(step) ? 'The new task doesn’t need it.' : 'It still fits.',
      })),
      new_steps: isSame
        ? added.map(({ name, task_key, description, allowed_tools, reuse_existing_id }) => ({
            name,
            task_key,
            description,
            suggested_tools: allowed_tools,
            reuse_existing_id,
          }))
        : [
            {
              name: 'Delivery days',
              task_key: 'delivery_days',
              description: 'How soon each supplier delivers.',
              suggested_tools: ['web_search'],
            },
          ],
      parent_updates: isSame
        ? {}
        : { decomposition_prompt: `${decomposition_prompt} Ask for the delivery day too.` },
    }
    return { ok: true, plan }
  })
  world.on('POST /admin/subagents/:id/apply-drift', ({ params, json }) => {
    const { plan = {}, new_description = '' } = json<{ plan: Plan; new_description: string }>()
    const routine = getRoutine(params.id)
    const droppedRoutineIds = (plan.verdicts ?? [])
      .filter(({ verdict }) => verdict === 'drop')
      .map(({ id }) => id)
    for (const id of droppedRoutineIds) if (table.find(id)) table.change(id, { is_step: false })
    const gone = routine.steps
      .filter(({ routine_id }) => droppedRoutineIds.includes(routine_id))
      .map(({ task_key }) => task_key)
    const keptSteps = routine.steps
      .filter(({ routine_id }) => !droppedRoutineIds.includes(routine_id))
      .map((step) => ({
        ...step,
        depends_on: step.depends_on.filter((key) => !gone.includes(key)),
        reviews: step.reviews.filter((key) => !gone.includes(key)),
      }))
    const added = saveStepsAsRoutines(
      [],
      (plan.new_steps ?? []).map(({ suggested_tools, ...step }) => ({
        reuse_existing_id: null,
        ...step,
        system_prompt: step.description,
        allowed_tools: suggested_tools,
        step_role: 'worker' as const,
        depends_on: [],
        reviews: [],
      })),
    )
    table.change(routine.id, {
      ...plan.parent_updates,
      user_task_description: new_description,
      steps: [...keptSteps, ...added],
    })
    return {
      ok: true,
      unlinked_ids: droppedRoutineIds,
      new_ids: added.map(({ routine_id }) => routine_id),
    }
  })
}

/** Returns error messages for missing values in the routine editor, by field. */
function getRoutineFormErrors(getValue: (name: string) => string): Record<string, string[]> {
  const destinations = JSON.parse(getValue('output_destinations_json') || '[]') as string[]
  const requiredFields: [field: string, complaint: string, isNeeded?: boolean][] = [
    ['name', 'Give the routine a name.'],
    ['slug', 'The routine needs an ID.'],
    ['system_prompt', 'Describe what the routine should do.'],
    ['output_email_to', 'Enter who it goes to.', destinations.includes('email')],
    ['output_slack_channel', 'Pick a channel.', destinations.includes('slack')],
    ['output_github_owner', 'Enter the owner.', destinations.includes('github_issue')],
    ['output_github_repo', 'Enter the repository.', destinations.includes('github_issue')],
    [
      'output_jobnimbus_related_id',
      'Every JobNimbus task needs a job or contact.',
      destinations.includes('jobnimbus_task'),
    ],
  ]
  return Object.fromEntries(
    requiredFields
      .filter(([field, , isNeeded = true]) => isNeeded && !getValue(field).trim())
      .map(([field, complaint]) => [field, [complaint]]),
  )
}

/**
 * Returns the settings of the destinations that a routine sends its results to, such as email and
 * Slack. The keys are the names under which the settings are stored.
 */
const getDestinationSettings = (getValue: (name: string) => string) =>
  Object.fromEntries(
    Object.entries(DESTINATION_FIELDS)
      .map(([name, field]) => [name, getValue(`output_${field}`)])
      .filter(([, value]) => value),
  )

const DESTINATION_FIELDS: Record<string, string> = {
  to: 'email_to',
  subject_template: 'email_subject',
  due_offset: 'reminder_offset',
  delivery_type: 'reminder_delivery',
  channel_id: 'slack_channel',
  webhook_url: 'slack_webhook',
  project_key: 'jira_project',
  issue_type: 'jira_issue_type',
  ticket_key: 'jira_ticket',
  github_owner: 'github_owner',
  github_repo: 'github_repo',
  github_labels: 'github_labels',
  folder_id: 'onedrive_folder',
  filename_template: 'onedrive_filename',
  associated_module: 'hubspot_module',
  associated_id: 'hubspot_id',
  related_id: 'jobnimbus_related_id',
  record_type_name: 'jobnimbus_task_type',
  assignee_id: 'jobnimbus_assignee',
  priority: 'zoho_priority',
}
