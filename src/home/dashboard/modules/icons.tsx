import { AlarmClock, FileSpreadsheet, FileText, FileType, Presentation, Search } from 'lucide-react'
import type { ReactElement } from 'react'
import { UiIcon } from '../../../kit/icons/index.ts'

/** Icons for what a shortcut creates or starts. */
export const SHORTCUT_ICONS = {
  word: <FileText size={20} strokeWidth={1.8} />,
  sheet: <FileSpreadsheet size={20} strokeWidth={1.8} />,
  slides: <Presentation size={20} strokeWidth={1.8} />,
  pdf: <FileType size={20} strokeWidth={1.8} />,
  image: <UiIcon name="image" />,
  video: <UiIcon name="video" />,
  research: <Search size={20} strokeWidth={1.8} />,
  reminder: <AlarmClock size={20} strokeWidth={1.8} />,
  file: <UiIcon name="folder" />,
} satisfies Record<string, ReactElement>

export type ShortcutIcon = keyof typeof SHORTCUT_ICONS
