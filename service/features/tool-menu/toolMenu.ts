import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import people from '../users/people.ts'
import { TOOLS, WORKSPACE, type MenuSample } from './sample.ts'

type Choices = Record<string, boolean>

/**
 * Endpoints for choosing which tools a user sees in the menus. There are two menus: one is part of
 * the page, and the other belongs to the user's workspace.
 */
export default function toolMenu(world: World) {
  return {
    tools: registerToolMenuRoutes(world, '/api/tool-menu', 'tools', TOOLS),
    workspace: registerToolMenuRoutes(
      world,
      '/api/tool-menu/workspace',
      'workspace_tools',
      WORKSPACE,
    ),
  }
}

function registerToolMenuRoutes(
  world: World,
  path: string,
  field: 'tools' | 'workspace_tools',
  { groups, notice, fixed }: MenuSample,
) {
  const { logins } = world.use(people)
  const getCurrentUserId = () => world.use(session).user.id
  const all = groups.flatMap((group) => group.tools)
  const defaults: Choices = Object.fromEntries(all.map(({ key, isOn = true }) => [key, isOn]))
  const getToolVisibility = (userId: number): Choices => ({
    ...defaults,
    ...logins.get(userId)[field],
  })

  const createToolMenuResponse = (userId = getCurrentUserId()) => ({
    effective: getToolVisibility(userId),
    groups: groups.map((group) => ({
      ...group,
      tools: group.tools.map(({ key, label, description, locked = false }) => ({
        ...{ key, label, description, locked },
      })),
    })),
    fixed_tools: fixed,
    notice,
    personal_menu: false,
    can_manage: true,
    storage_ready: true,
    onboarding_enabled: true,
  })
  /**
   * Returns the tool menu of the signed-in user. Hidden tools are left out if the app also hides
   * tools that are missing from the response. Otherwise, they are included with the value `false`.
   */
  const createVisibleToolMenuResponse = () => {
    const menu = createToolMenuResponse()
    const visibleTools = Object.entries(menu.effective).filter(
      ([key, isOn]) => isOn || !isToolHiddenIfOmitted(key),
    )
    return { ...menu, effective: Object.fromEntries(visibleTools) }
  }
  const isToolHiddenIfOmitted = (key: string) =>
    field === 'tools' || /^(email_inbox|calendar|\w+_workspace)$/.test(key)
  const saveToolChoices = (choices: Choices, userId = getCurrentUserId()) => {
    const effective = getToolVisibility(userId)
    for (const [key, isOn] of Object.entries(choices)) {
      const tool = all.find((each) => each.key === key)
      if (!tool) throw refuse(422, `There’s no tool "${key}".`)
      if (tool.locked && isOn !== effective[key])
        throw refuse(422, `${tool.label} always stays in the menu.`)
    }
    const newChoices = { ...effective, ...choices }
    // Show the tool for companies if the one for projects is visible, because every project belongs
    // to a company.
    if (newChoices['project_manager']) newChoices['client_companies'] = true
    logins.change(userId, { [field]: newChoices })
  }

  world.on(`GET ${path}`, createVisibleToolMenuResponse)
  world.on(`PUT ${path}`, ({ json }) => {
    const { preferences, use_recommended_defaults: isReset } = json<{
      preferences: Choices
      use_recommended_defaults: boolean
    }>()
    if (!preferences && !isReset) throw refuse(422, 'Choose what the menu shows.')
    saveToolChoices(isReset ? defaults : preferences!)
    return { success: true, menu: createVisibleToolMenuResponse() }
  })
  return {
    createMenuResponse: createToolMenuResponse,
    createCurrentUserMenuResponse: createVisibleToolMenuResponse,
    saveToolChoices,
  }
}
