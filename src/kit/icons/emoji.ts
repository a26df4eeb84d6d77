import type { IconName } from './icons.ts'

/** The emoji that each icon replaces, in texts of the app and of the service. */
const EMOJI: Partial<Record<IconName, string>> = {
  lock: '🔒',
  unlock: '🔓',
  shield: '🛡',
  file: '📄📃📑',
  clipboard: '📋',
  book: '📚',
  folder: '📁📂📦',
  image: '🖼',
  link: '📎🔗',
  phone: '📞📱📲',
  mail: '📧📨📩✉',
  chat: '💬',
  person: '👤👥👔🤝📇',
  building: '🏢🏪🏘',
  globe: '🌐🗺',
  pin: '📍📌',
  settings: '⚙🔧🛠',
  search: '🔍🔎🔬',
  flask: '🧪',
  bolt: '⚡🚀',
  sparkles: '✨🎉',
  star: '⭐💎',
  bulb: '💡',
  target: '🎯',
  warning: '⚠🚨',
  info: 'ℹ',
  help: '❓',
  check: '✅',
  close: '❌',
  save: '💾',
  delete: '🗑',
  download: '⬇',
  upload: '⬆',
  external: '↗',
  add: '➕',
  refresh: '🔁🔄',
  clock: '⏱⏰🕐⏳',
  play: '▶',
  stop: '⏹',
  video: '🎬',
  audio: '🎵📣',
  chart: '📊',
  ruler: '📐',
  money: '💰',
  card: '💳',
  bell: '🔔',
  robot: '🤖',
  dot: '🟠🔵🔴🟢🟡⚫⚪',
  walk: '🚶',
  eyeOff: '🙈',
  view: '👁',
  sun: '☀🌆',
  calendar: '📅',
  heart: '💛',
  square: '◻',
}

const iconsByEmoji = new Map(
  Object.entries(EMOJI).flatMap(([icon, emoji]) =>
    Array.from(emoji, (character) => [character, icon as IconName] as const),
  ),
)

/**
 * Matches the emoji that are replaced by icons, including the invisible character that may follow
 * an emoji to select its colored form.
 */
const KNOWN_EMOJI = new RegExp(`([${[...iconsByEmoji.keys()].join('')}])\\ufe0f?`, 'u')

export type TextPiece = string | { icon: IconName }

/** Splits a text at its emoji. Each emoji that has an icon is replaced by the name of that icon. */
export function splitTextAtEmoji(text: string): TextPiece[] {
  return text
    .split(KNOWN_EMOJI)
    .filter((piece) => piece !== '')
    .map((piece) => {
      const icon = iconsByEmoji.get(piece)
      return icon ? { icon } : piece
    })
}
