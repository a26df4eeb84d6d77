/** At most `limit` UTF-16 units from the start, ending before a character that doesn't fit whole. */
export function cutText(text: string, limit: number): string {
  if (text.length <= limit) return text
  const characters = new Intl.Segmenter().segment(text)
  return text.slice(0, characters.containing(Math.max(0, limit))?.index)
}

const utf8 = new TextEncoder()

/** The size of a text as it travels, in UTF-8. */
export const byteLength = (text: string): number => utf8.encode(text).length

export function ellipsis(text: string, limit: number): string {
  return text.length <= limit ? text : `${cutText(text, limit - 1).trimEnd()}…`
}

/** `plural(1, 'file')` is "1 file", `plural(3, 'reply', 'replies')` is "3 replies". */
export function plural(count: number, one: string, many = `${one}s`): string {
  return `${count} ${count === 1 ? one : many}`
}

const UNITS = ['B', 'KB', 'MB', 'GB', 'TB']

/** 1024-based, with one decimal from megabytes on unless told otherwise. */
export function formatBytes(bytes: number, decimals?: number): string {
  if (!Number.isFinite(bytes) || bytes <= 0) return '0 B'
  const power = Math.min(Math.floor(Math.log2(bytes) / 10), UNITS.length - 1)
  const digits = decimals ?? (power >= 2 ? 1 : 0)
  return `${(bytes / 1024 ** power).toFixed(power === 0 ? 0 : digits)} ${UNITS[power]}`
}
