import { ROUTINE_TOOL_CATALOG, type ToolGroup, type ToolRow } from './catalog.ts'

/** Maximum number of tools for the reviewer step of a document comparison. */
export const MAX_REVIEWER_TOOLS = 20

type Keys = readonly string[]

/** Removes duplicate tool keys, and shortens the list to at most `max` keys. */
const dedupeAndLimit = (keys: Keys, max: number): string[] => [...new Set(keys)].slice(0, max)

/**
 * Selects or deselects a tool, which can have several keys. Once the maximum number of keys is
 * selected, selecting another tool changes nothing.
 */
export function toggleTool(
  chosen: Keys,
  { keys }: ToolRow,
  isSelected: boolean,
  maxKeys = Infinity,
): Keys {
  if (!isSelected) return dedupeAndLimit(removeKeys(chosen, keys), maxKeys)
  return chosen.length >= maxKeys ? chosen : dedupeAndLimit([...chosen, ...keys], maxKeys)
}

/** Selects all tools of a bundle, or deselects them if all are selected already. */
export function toggleToolBundle(
  selectedKeys: Keys,
  tools: readonly ToolRow[],
  maxKeys = Infinity,
): Keys {
  const keys = tools.flatMap((tool) => tool.keys)
  const hasAll = keys.every((key) => selectedKeys.includes(key))
  return dedupeAndLimit(
    hasAll ? removeKeys(selectedKeys, keys) : [...selectedKeys, ...keys],
    maxKeys,
  )
}

const removeKeys = (chosen: Keys, removedKeys: Keys) =>
  chosen.filter((key) => !removedKeys.includes(key))

/** Returns the keys of all tools in a group, including those that aren't shown. */
export const getToolKeysOfGroup = ({ rows }: ToolGroup): string[] => [
  ...new Set(
    rows.flatMap((row) => ('tools' in row ? row.tools.flatMap(({ keys }) => keys) : row.keys)),
  ),
]

export const countSelectedKeys = (chosen: Keys, keys: Keys): number =>
  keys.filter((key) => chosen.includes(key)).length

export const getVisibleToolGroups = (hiddenGroupKeys: Keys): readonly ToolGroup[] =>
  ROUTINE_TOOL_CATALOG.filter(({ key }) => !hiddenGroupKeys.includes(key))
