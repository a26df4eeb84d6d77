/*
 * Keeps the setup state of one world in memory and serves it over HTTP. The handlers share three
 * values: the checklist groups, the onboarding position and whether the checklist is hidden. The
 * tour's dismissal is stored apart from these, in the user's record through the session. Other
 * features read the steps through the returned `getSteps`.
 */
import { readGettingStartedProgress } from '../../../src/home/tour.ts'
import type { OnboardingProgressEvent } from '../../../src/home/setup/createOnboardingEventQueue.ts'
import { POSTER } from '../../company/photo.ts'
import { VIDEO } from '../../company/video.ts'
import { createMediaResponse } from '../../world/media.ts'
import { refuse, type World } from '../../world/world.ts'
import { drawDashboardPreview } from './dashboardPresets.ts'
import { GROUPS } from './gettingStartedSample.ts'
import session from './session.ts'

/**
 * Endpoints for the setup of a new account: the user's progress, and the checklist of remaining
 * steps.
 */
export default function gettingStarted(world: World) {
  const currentSession = world.use(session)
  // A copy, because completing a step changes it in place, and the shared sample must stay the
  // same for the next world.
  const groups = structuredClone(GROUPS)
  const onboarding = { status: 'new', current_step: 0 }
  /**
   * Whether the setup checklist is hidden. The sample user has dismissed it, but repeating the
   * setup can show it again.
   */
  let isDismissed = true

  const updateGettingStartedProgress = (changes: object) => {
    const progress = readGettingStartedProgress(currentSession)
    // Assign the whole user: the session builds a new object at each read and only its setter
    // stores changes. The old progress is spread first so that its other keys survive.
    currentSession.user = {
      ...currentSession.user,
      getting_started_progress: { ...progress, ...changes },
    }
  }
  // A step without `completed` counts as open. The sample starts at 4 of 11.
  const countCompletedAndTotalSteps = (steps: { completed?: boolean }[]) => ({
    completed: steps.filter(({ completed }) => completed).length,
    total: steps.length,
  })

  world.on('GET /api/getting-started', () => ({
    groups: groups.map((group) => ({ ...group, ...countCompletedAndTotalSteps(group.steps) })),
    ...countCompletedAndTotalSteps(groups.flatMap(({ steps }) => steps)),
    dismissed: isDismissed,
    onboarding,
  }))
  world.on('POST /api/getting-started/onboarding', ({ json }) => {
    const event = json<OnboardingProgressEvent>()
    onboarding.status =
      event.event === 'finish' ? 'completed' : event.event === 'pause' ? 'paused' : 'in_progress'
    // A null or undefined step becomes 0.
    onboarding.current_step = ('next_step' in event ? event.next_step : event.step) ?? 0
    // Only finishing the setup decides whether the checklist shows; pausing leaves it as it was.
    if (event.event === 'finish') isDismissed = !event.visible
  })
  world.on('POST /api/getting-started/complete', ({ json }) => {
    const { step_id: id } = json<{ step_id?: string }>()
    const step = groups.flatMap(({ steps }) => steps).find((each) => each.id === id)
    if (!step) throw refuse(404, 'This step no longer exists.')
    step.completed = true
  })
  world.on('POST /api/getting-started/dismiss', ({ json }) => {
    // Dismissing the tour leaves the checklist visible, so this must return before `isDismissed`
    // is set.
    if (json<{ surface?: string }>().surface === 'tour') {
      updateGettingStartedProgress({ _tour_dismissed_at: new Date().toISOString() })
      return { success: true, tour_dismissed: true }
    }
    isDismissed = true
    return { success: true }
  })

  world.on('GET /videos/onboarding/:version/:file', ({ params, request }) => {
    if (!params['file']?.endsWith('.jpg')) return createMediaResponse(VIDEO, request)
    return new Response(POSTER, { headers: { 'Content-Type': 'image/jpeg' } })
  })
  world.on('GET /images/dashboard-presets/:file', ({ params }) => {
    // "basic.webp" becomes the preset "basic". The picture is SVG despite the address, so the
    // content type has to say so.
    const picture = drawDashboardPreview((params['file'] ?? '').replace('.webp', ''))
    return new Response(picture, { headers: { 'Content-Type': 'image/svg+xml' } })
  })
  return { getSteps: () => groups.flatMap(({ steps }) => steps) }
}
