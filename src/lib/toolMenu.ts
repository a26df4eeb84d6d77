import { dictionary, flag, list, record, text, textId, type Read } from './read.ts'

const readTool = record({
  key: textId,
  label: text,
  description: text,
  /** Whether the user is prevented from turning the tool on or off. */
  locked: flag,
})

const readGroup = record({
  key: textId,
  label: text,
  description: text,
  tools: list(readTool),
})

/** The tools that the user sees, and those to choose from. */
export const readToolMenu = record({
  /** Which tools are currently shown. */
  effective: dictionary(flag),
  groups: list(readGroup),
  /** The names of the tools that are always shown. */
  fixed_tools: list(text),
  notice: text,
  /** Whether the account's owner has decided which tools this user can choose from. */
  personal_menu: flag,
  can_manage: flag,
  /** Whether changes can be saved. */
  storage_ready: flag,
  onboarding_enabled: flag,
})

export type ToolMenu = Read<typeof readToolMenu>
export type ToolGroup = Read<typeof readGroup>

/** Which tools are turned on, while the user is choosing. */
export type ToolChoices = Readonly<Record<string, boolean>>

/**
 * Whether a tool can't be turned off because another one needs it. The Project Manager is empty
 * without the companies that its projects belong to.
 */
export const isToolRequired = (choices: ToolChoices, tool: string): boolean =>
  tool === 'client_companies' && choices['project_manager'] === true

export const toggleTool = (choices: ToolChoices, tool: string, isOn: boolean): ToolChoices =>
  addRequiredTools({ ...choices, [tool]: isOn })

export function setGroupTools(choices: ToolChoices, { tools }: ToolGroup, isOn: boolean) {
  const unlockedTools = tools.filter(({ locked }) => !locked)
  return addRequiredTools({
    ...choices,
    ...Object.fromEntries(unlockedTools.map(({ key }) => [key, isOn])),
  })
}

/** Applies the user's changes to the current choices. Tools that no longer exist are ignored. */
export function applyToolChanges(latest: ToolChoices, chosen: ToolChoices, before: ToolChoices) {
  const changed = Object.entries(chosen).filter(
    ([key, isOn]) => key in latest && isOn !== before[key],
  )
  return addRequiredTools({ ...latest, ...Object.fromEntries(changed) })
}

const addRequiredTools = (choices: ToolChoices): ToolChoices =>
  choices['project_manager'] ? { ...choices, client_companies: true } : choices
