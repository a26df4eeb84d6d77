import { getByteLength, shortenText } from '../../lib/text.ts'
import type { PanelCapture } from './report.ts'

/**
 * Returns the snapshot of the open panels as JSON of at most `limit` bytes. If it is too long,
 * content is removed from the panel that was opened first: its navigation, then its text, fields
 * and views. Only then does the next panel lose anything.
 */
export function stringifySnapshotWithinLimit(
  snapshot: { panels: PanelCapture[] },
  limit: number,
): string {
  const whole = JSON.stringify(snapshot)
  let excess = getByteLength(whole) - limit
  if (excess <= 0) return whole
  for (const panel of snapshot.panels)
    while (excess > 0 && canBeShortened(panel)) excess -= shortenAndGetFreedSize(panel)
  return JSON.stringify(snapshot)
}

const TEXT_STEP = 1000

const canBeShortened = ({ navigation, visible_text, fields, views }: PanelCapture) =>
  navigation.length > 0 || visible_text !== '' || fields.length > 0 || views.length > 0

/** Removes one piece of the panel's content. Returns by how many bytes this shortens the JSON. */
function shortenAndGetFreedSize(panel: PanelCapture): number {
  const flag = panel.truncated ? 0 : 'false'.length - 'true'.length
  panel.truncated = true
  if (panel.navigation.length > 0) return flag + removeLastAndGetFreedSize(panel.navigation)
  if (panel.visible_text === '')
    return flag + removeLastAndGetFreedSize(panel.fields.length > 0 ? panel.fields : panel.views)
  const text = panel.visible_text
  panel.visible_text = shortenText(text, Math.max(0, text.length - TEXT_STEP))
  return flag + getJsonSize(text.slice(panel.visible_text.length)) - '""'.length
}

function removeLastAndGetFreedSize(list: unknown[]): number {
  const comma = list.length > 1 ? 1 : 0
  return getJsonSize(list.pop()) + comma
}

const getJsonSize = (value: unknown) => getByteLength(JSON.stringify(value))
