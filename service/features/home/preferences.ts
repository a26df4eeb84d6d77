/*
 * Keeps one user's dashboard layout in memory, along with up to five saved presets and the chosen
 * calendar. A PUT request changes this state through handleDashboardPreferencesRequest, and
 * getDashboardPreferences combines it with the available modules and templates for reading. The
 * layout in use and the active preset are separate: the first can change without being saved to
 * the second.
 */
import { refuse, type World } from '../../world/world.ts'
import { MODULES, TEMPLATES } from './sample.ts'

type Layout = ReturnType<typeof createDashboardLayout>

interface Preset {
  id: number
  name: string
  layout: Layout
}

interface Body extends Partial<Layout> {
  modules?: string[]
  mobile_modules?: string[]
  save_custom_preset?: boolean
  create_custom_preset?: boolean
  preset_name?: string
  use_recommended_defaults?: boolean
  quick_template?: string
  activate_preset_id?: number
  rename_preset_id?: number
  delete_preset_id?: number
  calendar_source_key?: string
}

/**
 * An unknown template key gives a layout without modules instead of an error, so callers check
 * keys that come from a request first.
 */
const createDashboardLayout = (templateKey: string) => ({
  active_template_key: templateKey,
  selected_modules: TEMPLATES[templateKey]?.modules ?? [],
  mobile_selected_modules: null as string[] | null,
  layout_columns: 3,
  mobile_layout: 'compact',
  desktop_greeting: 'full',
  mobile_greeting: 'full',
  calendar_horizon_weeks: 2,
  pinned_routine_ids: null as number[] | null,
})

const MAX_PRESETS = 5

export type DashboardPreferences = ReturnType<typeof dashboardPreferences>

/** Endpoints for the user's layout of the dashboard. */
export function dashboardPreferences(world: World) {
  let layout = createDashboardLayout('basic')
  let presets: Preset[] = []
  let active: number | null = null
  let calendar = ''

  // Number() lets an id sent as text match too.
  const getLayoutPreset = (id: unknown) => {
    const preset = presets.find((it) => it.id === Number(id))
    if (!preset) throw refuse(404, 'This saved layout no longer exists.')
    return preset
  }

  function saveDashboardLayoutAndPreset({ modules, mobile_modules, ...body }: Body) {
    if (modules?.length === 0 || mobile_modules?.length === 0)
      throw refuse(422, 'Choose at least one module.')
    // The body also carries commands such as save_custom_preset. Only names that the layout
    // already has may pass, or those commands would be stored as part of it.
    const layoutChanges = Object.fromEntries(
      Object.entries(body).filter(([name]) => name in layout),
    )
    // Builds a new object instead of changing the old one, because a preset may hold that same
    // object after it was saved or activated. Changing it in place would alter the preset without
    // a save.
    layout = {
      ...layout,
      ...layoutChanges,
      ...(modules && { selected_modules: modules }),
      ...(mobile_modules && { mobile_selected_modules: mobile_modules }),
    }
    if (!body.save_custom_preset) return
    // An active preset is overwritten unless the body asks for a new one. With no active preset,
    // saving creates one, and only then does the limit apply.
    const preset = presets.find(({ id }) => id === active)
    if (preset && !body.create_custom_preset) {
      preset.layout = layout
      return
    }
    if (presets.length >= MAX_PRESETS) throw refuse(422, 'Delete a saved layout first.')
    active = world.nextId()
    presets.push({ id: active, name: `User Preset ${presets.length + 1}`, layout })
  }

  function handleDashboardPreferencesRequest(body: Body) {
    // The first command found wins and the others in the same body are ignored. Only a body
    // without any of them is treated as a layout change.
    if (body.calendar_source_key) calendar = body.calendar_source_key
    else if (body.use_recommended_defaults) {
      layout = createDashboardLayout('basic')
      active = null
    } else if (body.quick_template) {
      if (!TEMPLATES[body.quick_template]) throw refuse(422, 'This template no longer exists.')
      layout = createDashboardLayout(body.quick_template)
      active = null
    } else if (body.activate_preset_id) {
      const preset = getLayoutPreset(body.activate_preset_id)
      active = preset.id
      layout = preset.layout
    } else if (body.rename_preset_id)
      getLayoutPreset(body.rename_preset_id).name = body.preset_name ?? ''
    else if (body.delete_preset_id) {
      const { id } = getLayoutPreset(body.delete_preset_id)
      presets = presets.filter((preset) => preset.id !== id)
      // Deleting the active preset leaves the layout on screen as it is; it just no longer belongs
      // to a preset.
      if (active === id) active = null
    } else saveDashboardLayoutAndPreset(body)
  }

  const getDashboardPreferences = () => ({
    ...layout,
    pinned_routine_ids: layout.pinned_routine_ids ?? getDefaultRoutines(),
    available_modules: MODULES.map(([key, label, description]) => ({ key, label, description })),
    calendar_horizon_options: [1, 2, 4],
    max_pinned_routines: 3,
    custom_presets: presets.map(({ id, name }) => ({ id, name })),
    active_preset_id: active,
    max_custom_presets: MAX_PRESETS,
    quick_templates: Object.entries(TEMPLATES).map(([key, { label, description }]) => ({
      key,
      label,
      description,
    })),
    storage_ready: true,
  })
  let getDefaultRoutines = (): number[] => []

  world.on('PUT /api/dashboard/preferences', ({ json }) => {
    handleDashboardPreferencesRequest(json<Body>())
    const { custom_presets, active_preset_id } = getDashboardPreferences()
    return { success: true, preferences: { custom_presets, active_preset_id } }
  })
  return {
    getPreferences: getDashboardPreferences,
    getCalendarKey: () => calendar,
    /** Sets which routines are pinned to the dashboard until the user chooses others. */
    setDefaultRoutines(read: () => number[]) {
      // Stores the function, not its result, so the defaults are worked out on each read. They
      // apply while pinned_routine_ids is null; an empty list counts as the user's choice.
      getDefaultRoutines = read
    },
  }
}
