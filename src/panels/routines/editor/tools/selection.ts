import { ROUTINE_TOOL_CATALOG, type ToolGroup, type ToolRow } from './catalog.ts'

/** How many tools the reviewer of a comparison takes. */
export const MAX_REVIEWER_TOOLS = 20

type Keys = readonly string[]

/** Each once, in the order in which they were chosen, as far as there is room. */
const committed = (keys: Keys, most: number): string[] => [...new Set(keys)].slice(0, most)

/** A tool, or those that are chosen together. At the limit a tick changes nothing. */
export function toggleTool(chosen: Keys, { keys }: ToolRow, isOn: boolean, most = Infinity): Keys {
  if (!isOn) return committed(without(chosen, keys), most)
  return chosen.length >= most ? chosen : committed([...chosen, ...keys], most)
}

/** All tools of a bundle, or none when all are chosen already. */
export function toggleBundle(chosen: Keys, tools: readonly ToolRow[], most = Infinity): Keys {
  const keys = tools.flatMap((tool) => tool.keys)
  const hasAll = keys.every((key) => chosen.includes(key))
  return committed(hasAll ? without(chosen, keys) : [...chosen, ...keys], most)
}

const without = (chosen: Keys, gone: Keys) => chosen.filter((key) => !gone.includes(key))

/** Those of a group, whether or not its rows are shown. */
export const toolsOf = ({ rows }: ToolGroup): string[] => [
  ...new Set(
    rows.flatMap((row) => ('tools' in row ? row.tools.flatMap(({ keys }) => keys) : row.keys)),
  ),
]

export const countOf = (chosen: Keys, keys: Keys): number =>
  keys.filter((key) => chosen.includes(key)).length

export const groupsWithout = (hidden: Keys): readonly ToolGroup[] =>
  ROUTINE_TOOL_CATALOG.filter(({ key }) => !hidden.includes(key))
