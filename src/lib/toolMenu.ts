import { dictionary, flag, list, record, text, textId, type Read } from './read.ts'

const readTool = record({
  key: textId,
  label: text,
  description: text,
  /** It stays as it is, whatever somebody chooses. */
  locked: flag,
})

const readGroup = record({
  key: textId,
  label: text,
  description: text,
  tools: list(readTool),
})

/** Which tools somebody sees, and which there are to choose from. */
export const readToolMenu = record({
  /** What is shown now. */
  effective: dictionary(flag),
  groups: list(readGroup),
  /** The names of those that always show. */
  fixed_tools: list(text),
  notice: text,
  /** The account's owner has said what this user may choose. */
  personal_menu: flag,
  can_manage: flag,
  /** Without it nothing may be saved. */
  storage_ready: flag,
  onboarding_enabled: flag,
})

export type ToolMenu = Read<typeof readToolMenu>
export type ToolGroup = Read<typeof readGroup>

/** Which tools are on, while somebody chooses. */
export type ToolChoices = Readonly<Record<string, boolean>>

/** The Project Manager shows nothing without the companies that its projects are for. */
export const isToolTied = (choices: ToolChoices, tool: string): boolean =>
  tool === 'client_companies' && choices['project_manager'] === true

export const toggleTool = (choices: ToolChoices, tool: string, isOn: boolean): ToolChoices =>
  withTied({ ...choices, [tool]: isOn })

export function setGroupTools(choices: ToolChoices, { tools }: ToolGroup, isOn: boolean) {
  const free = tools.filter(({ locked }) => !locked)
  return withTied({ ...choices, ...Object.fromEntries(free.map(({ key }) => [key, isOn])) })
}

/** Lays the choices that were made over those of now, and none for a tool that is no longer there. */
export function mergeTools(now: ToolChoices, chosen: ToolChoices, before: ToolChoices) {
  const changed = Object.entries(chosen).filter(([key, isOn]) => key in now && isOn !== before[key])
  return withTied({ ...now, ...Object.fromEntries(changed) })
}

const withTied = (choices: ToolChoices): ToolChoices =>
  choices['project_manager'] ? { ...choices, client_companies: true } : choices
