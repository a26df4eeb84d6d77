import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import people from '../users/people.ts'
import { TOOLS, WORKSPACE, type MenuSample } from './sample.ts'

type Choices = Record<string, boolean>

/**
 * Which tools the menus show to each user. One menu is part of the page, the other belongs to the
 * workspace.
 */
export default function toolMenu(world: World) {
  return {
    tools: registerMenu(world, '/api/tool-menu', 'tools', TOOLS),
    workspace: registerMenu(world, '/api/tool-menu/workspace', 'workspace_tools', WORKSPACE),
  }
}

function registerMenu(
  world: World,
  path: string,
  kept: 'tools' | 'workspace_tools',
  { groups, notice, fixed }: MenuSample,
) {
  const { logins } = world.use(people)
  const me = () => world.use(session).user.id
  const all = groups.flatMap((group) => group.tools)
  const defaults: Choices = Object.fromEntries(all.map(({ key, isOn = true }) => [key, isOn]))
  const getEffectiveTools = (person: number): Choices => ({
    ...defaults,
    ...logins.get(person)[kept],
  })

  const answer = (person = me()) => ({
    effective: getEffectiveTools(person),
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
  /** The menu as it is sent to the user. Tools that are hidden by default are left out. */
  const own = () => {
    const menu = answer()
    const visibleTools = Object.entries(menu.effective).filter(
      ([key, isOn]) => isOn || !isHidden(key),
    )
    return { ...menu, effective: Object.fromEntries(visibleTools) }
  }
  const isHidden = (key: string) =>
    kept === 'tools' || /^(email_inbox|calendar|\w+_workspace)$/.test(key)
  const saveChoices = (choices: Choices, person = me()) => {
    const effective = getEffectiveTools(person)
    for (const [key, isOn] of Object.entries(choices)) {
      const tool = all.find((each) => each.key === key)
      if (!tool) throw refuse(422, `There’s no tool "${key}".`)
      if (tool.locked && isOn !== effective[key])
        throw refuse(422, `${tool.label} always stays in the menu.`)
    }
    const newChoices = { ...effective, ...choices }
    // Projects belong to companies, so both tools are needed.
    if (newChoices['project_manager']) newChoices['client_companies'] = true
    logins.change(person, { [kept]: newChoices })
  }

  world.on(`GET ${path}`, own)
  world.on(`PUT ${path}`, ({ json }) => {
    const { preferences, use_recommended_defaults: isReset } = json<{
      preferences: Choices
      use_recommended_defaults: boolean
    }>()
    if (!preferences && !isReset) throw refuse(422, 'Choose what the menu shows.')
    saveChoices(isReset ? defaults : preferences!)
    return { success: true, menu: own() }
  })
  return { answer, own, saveChoices }
}
