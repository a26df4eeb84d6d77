export { EmojiText } from './EmojiText.tsx'
export { IconActionButton } from './IconActionButton.tsx'
export type { IconName } from './icons.ts'
export { UiIcon } from './UiIcon.tsx'
