import { dictionary, flag, list, object, text, textId, type Read } from './read.ts'

const readTool = object({
  key: textId,
  label: text,
  description: text,
  /** Whether the user is prevented from turning the tool on or off. */
  locked: flag,
})

const readGroup = object({
  key: textId,
  label: text,
  description: text,
  tools: list(readTool),
})

/** Reads the tools in the user's menu, and those that the user can add to it. */
export const readToolMenu = object({
  /** For each tool, whether the user's menu currently shows it. */
  effective: dictionary(flag),
  groups: list(readGroup),
  /** The names of the tools that the menu always shows. */
  fixed_tools: list(text),
  notice: text,
  /** Whether the account's owner has decided which tools this user can choose from. */
  personal_menu: flag,
  can_manage: flag,
  /** Whether changes to the tool menu can be saved. */
  storage_ready: flag,
  onboarding_enabled: flag,
})

export type ToolMenu = Read<typeof readToolMenu>
export type ToolGroup = Read<typeof readGroup>

/** The choices in a form for customizing the tool menu: for each tool, whether it is turned on. */
export type ToolChoices = Readonly<Record<string, boolean>>

/**
 * Whether a tool can't be turned off because another one needs it. For example, the Project Manager
 * is empty without the companies that its projects belong to.
 */
export const isToolRequired = (choices: ToolChoices, tool: string): boolean =>
  tool === 'client_companies' && choices['project_manager'] === true

/** Turns on the tools that others need: see `isToolRequired`. */
const addRequiredTools = (choices: ToolChoices): ToolChoices =>
  choices['project_manager'] ? { ...choices, client_companies: true } : choices

export const toggleTool = (choices: ToolChoices, tool: string, isOn: boolean): ToolChoices =>
  addRequiredTools({ ...choices, [tool]: isOn })

export function setGroupTools(choices: ToolChoices, { tools }: ToolGroup, areEnabled: boolean) {
  const unlockedTools = tools.filter(({ locked }) => !locked)
  return addRequiredTools({
    ...choices,
    ...Object.fromEntries(unlockedTools.map(({ key }) => [key, areEnabled])),
  })
}

/**
 * Applies the user's changes to the latest saved choice of tools. Tools that no longer exist are
 * ignored.
 */
export function mergeToolChanges(latest: ToolChoices, chosen: ToolChoices, before: ToolChoices) {
  const changed = Object.entries(chosen).filter(
    ([key, isOn]) => key in latest && isOn !== before[key],
  )
  return addRequiredTools({ ...latest, ...Object.fromEntries(changed) })
}
