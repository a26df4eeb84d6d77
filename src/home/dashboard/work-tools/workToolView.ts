import { parseTimeFromService } from '../../../lib/time.ts'
import { joinWithMiddleDots, formatRelativeTime } from '../labels.ts'
import { anyId, list, optional, type Read, object, text, textId } from '../../../lib/read.ts'
import type { Line } from '../modules/moduleData.ts'

/**
 * The latest records of one project, channel or other source in a connected tool, for a dashboard
 * widget.
 */
export const readWorkToolView = object({
  synced_at: text,
  /**
   * The connected tool's own word for the sources of its records, for example "Project" or
   * "Channel".
   */
  source_label: text,
  sources: list(object({ key: textId, label: text })),
  selected_source: optional(object({ key: textId })),
  items: list(
    object({
      id: anyId,
      title: text,
      status: text,
      assignee: text,
      lateness: text,
      detail: text,
      updated_at: text,
      url: text,
    }),
  ),
  error: text,
})

export type WorkToolView = Read<typeof readWorkToolView>

export const getLowercaseSourceLabel = (view: WorkToolView | undefined): string =>
  view?.source_label.toLowerCase() || 'source'

const isSavedSourceUnavailable = ({ sources, selected_source }: WorkToolView) =>
  sources.length > 0 && !selected_source

/** Returns the texts and records that the card shows below the source selection. */
export function getWorkToolCardContent(
  view: WorkToolView,
  saveOrLoadError: string | null,
  now: Date,
) {
  const sourceTerm = getLowercaseSourceLabel(view)
  const { items } = view
  // Calculate relative times from the last sync if it is newer than the dashboard's last refresh.
  // Otherwise, new records would seem to be from the future.
  const syncTime = parseTimeFromService(view.synced_at)?.getTime() ?? 0
  const effectiveNow = new Date(Math.max(now.getTime(), syncTime))
  return {
    error: saveOrLoadError || view.error,
    warning: isSavedSourceUnavailable(view)
      ? `The saved ${sourceTerm} is no longer available. Choose a current one; Quorvin did not switch it.`
      : null,
    lines: items.slice(0, 3).map((item): Line => ({
      id: item.id,
      title: item.title,
      detail: joinWithMiddleDots(
        item.status,
        item.assignee,
        item.lateness,
        item.detail,
        formatRelativeTime(item.updated_at, effectiveNow),
      ),
      target: item.url ? { link: item.url } : undefined,
    })),
    empty:
      items.length === 0 && !saveOrLoadError
        ? `No recent item is available for the selected ${sourceTerm}.`
        : null,
  }
}

/**
 * Returns the text for the tool's row in the compact list, and the URL of the record that it
 * describes.
 */
export function getWorkToolRowTextAndUrl(
  view: WorkToolView | undefined,
  label: string,
  isLoading: boolean,
): { text: string; url?: string } {
  const sourceTerm = getLowercaseSourceLabel(view)
  if (isLoading && !view) return { text: `Loading ${label}…` }
  if (!view) return { text: 'Current view unavailable' }
  if (isSavedSourceUnavailable(view))
    return { text: `Saved ${sourceTerm} unavailable; choose another` }
  const [first] = view.items
  if (!first) return { text: `No recent ${sourceTerm} activity` }
  return { text: joinWithMiddleDots(first.title, first.status, first.assignee), url: first.url }
}
