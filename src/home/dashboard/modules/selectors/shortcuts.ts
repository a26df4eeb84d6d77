import type { Capabilities } from '../../records.ts'
import type { Selector } from '../../useDashboardSection.ts'
import type { ShortcutIcon } from '../icons.tsx'
import type { LinkTarget } from '../linkTargets.ts'

export interface Shortcut {
  label: string
  icon: ShortcutIcon
  target: LinkTarget
  needs?: keyof Capabilities
}

const filterAvailable = <Each extends Shortcut>(
  shortcuts: readonly Each[],
  capabilities: Capabilities,
) => shortcuts.filter(({ needs }) => !needs || capabilities[needs])

const createOfficeFileShortcut = (
  label: string,
  icon: ShortcutIcon,
  messageStart: string,
): Shortcut => ({
  label,
  icon,
  target: { write: messageStart },
  needs: 'office_file_generation',
})

const NEW_FILES: readonly Shortcut[] = [
  createOfficeFileShortcut('Word', 'word', 'Create a Word document about '),
  createOfficeFileShortcut('Sheet', 'sheet', 'Create a spreadsheet for '),
  createOfficeFileShortcut('Slides', 'slides', 'Create a PowerPoint presentation about '),
  createOfficeFileShortcut('PDF', 'pdf', 'Create a PDF about '),
  {
    label: 'Image',
    icon: 'image',
    target: { write: 'Generate an image of ' },
    needs: 'image_generation',
  },
  {
    label: 'Video',
    icon: 'video',
    target: { write: 'Create a video about ' },
    needs: 'video_generation',
  },
]

/**
 * Returns shortcuts for files that the assistant can create. Each one fills in the beginning of a
 * message.
 */
export const selectNewFileShortcuts: Selector<readonly Shortcut[]> = (getSection) =>
  filterAvailable(NEW_FILES, getSection('capabilities'))

/**
 * Shortcuts for common requests. Cards show the `label`, and the compact list shows the
 * `shortLabel`.
 */
const QUICK_ACTIONS: readonly (Shortcut & { shortLabel: string })[] = [
  {
    label: 'Create an image',
    shortLabel: 'Create image',
    icon: 'image',
    target: { write: 'Generate an image of ' },
    needs: 'image_generation',
  },
  {
    label: 'Create a video',
    shortLabel: 'Create video',
    icon: 'video',
    target: { write: 'Create a video about ' },
    needs: 'video_generation',
  },
  {
    label: 'Deep Research',
    shortLabel: 'Deep Research',
    icon: 'research',
    target: 'deep_research',
  },
  {
    label: 'Set a Reminder',
    shortLabel: 'Set Reminder',
    icon: 'reminder',
    target: { panel: 'reminders' },
  },
  { label: 'Read my file', shortLabel: 'Read file', icon: 'file', target: { file: 'attach' } },
  { label: 'Search the web', shortLabel: 'Search web', icon: 'research', target: 'web_search' },
]

export const selectQuickActions: Selector<typeof QUICK_ACTIONS> = (getSection) =>
  filterAvailable(QUICK_ACTIONS, getSection('capabilities'))
