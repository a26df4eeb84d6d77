import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import { TOOLS, WORKSPACE, type MenuSample } from './sample.ts'

type Choices = Record<string, boolean>

/**
 * Which tools the menus show: the account's own, which the page brings along, and what each person
 * has in the workspace.
 */
export default function toolMenu(world: World) {
  const facts = world.use(session)
  const tools = menu(world, '/api/tool-menu', TOOLS, (answer) => {
    facts.toolMenu = answer
  })
  return { tools, workspace: menu(world, '/api/tool-menu/workspace', WORKSPACE) }
}

function menu(
  world: World,
  path: string,
  { groups, notice, fixed }: MenuSample,
  hear: (answer: object) => void = () => {},
) {
  const all = groups.flatMap((group) => group.tools)
  const defaults: Choices = Object.fromEntries(all.map(({ key, isOn = true }) => [key, isOn]))
  let effective = defaults

  const answer = () => ({
    effective,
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
  const choose = (choices: Choices) => {
    for (const [key, isOn] of Object.entries(choices)) {
      const tool = all.find((each) => each.key === key)
      if (!tool) throw refuse(422, `There is no tool "${key}".`)
      if (tool.locked && isOn !== effective[key])
        throw refuse(422, `${tool.label} always stays in the menu.`)
    }
    effective = { ...effective, ...choices }
    // Projects belong to companies.
    if (effective['project_manager']) effective = { ...effective, client_companies: true }
    hear(answer())
  }

  hear(answer())
  world.on(`GET ${path}`, answer)
  world.on(`PUT ${path}`, ({ json }) => {
    const { preferences, use_recommended_defaults: isReset } = json<{
      preferences: Choices
      use_recommended_defaults: boolean
    }>()
    if (!preferences && !isReset) throw refuse(422, 'Choose what the menu shows.')
    choose(isReset ? defaults : preferences!)
    return { success: true, menu: answer() }
  })
  return { answer, choose }
}
