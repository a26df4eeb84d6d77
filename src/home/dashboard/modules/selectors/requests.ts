/*
 * Turns service request data into short dashboard texts: a label for a channel, and the counts of
 * requests.
 */
import type { ServiceRequests } from '../../records.ts'

const CHANNELS: Record<string, string> = {
  phone: 'Phone',
  email: 'Email',
  widget: 'Widget',
  chat: 'Chat',
  manual: 'Manual',
}

/** Returns the label of the channel through which a request was received. */
export const getRequestChannelLabel = (channel: string): string => CHANNELS[channel] ?? 'Other'

export function getServiceRequestCountTexts(requests: ServiceRequests) {
  const { unread, new_today, open, unread_by_channel, recent_unread } = requests
  // Phone and email are always shown, even as 0. The rest are added up: widget 3 and chat 1 give
  // "Other 4", which is omitted at 0.
  const { phone = 0, email = 0, ...otherChannels } = unread_by_channel
  const otherCount = Object.values(otherChannels).reduce((sum, count) => sum + count, 0)
  // The notice is false, not a text, if the list already covers the unread requests.
  const visibleCount = recent_unread.length
  return {
    counts: `${new_today} new today · ${open} open`,
    channels: `Phone ${phone} · Email ${email}${otherCount > 0 ? ` · Other ${otherCount}` : ''}`,
    moreNotice:
      unread > visibleCount && `Showing the latest ${visibleCount} of ${unread} unread requests.`,
  }
}
