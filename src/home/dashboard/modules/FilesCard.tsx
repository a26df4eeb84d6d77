/*
 * Shows the files card, with shortcut buttons beside the content if there are any.
 */
import { useDashboardSelector } from '../useDashboardSection.ts'
import { CardContent, ModuleCard } from './ModuleCard.tsx'
import { ShortcutButtons } from './ShortcutButtons.tsx'
import { selectFilesCard } from './selectors/personal.ts'
import { selectNewFileShortcuts } from './selectors/shortcuts.ts'

/** The latest files, with shortcuts for creating new ones. */
export function FilesCard() {
  // Spread into two components below: `ModuleCard` uses the help, settings label, buttons and
  // link, and `CardContent` uses the summary, tiles, line groups and empty text.
  const card = useDashboardSelector(selectFilesCard)
  const shortcuts = useDashboardSelector(selectNewFileShortcuts)
  return (
    <ModuleCard {...card}>
      <div className="qv-files-module">
        <div>
          <CardContent {...card} />
        </div>
        {shortcuts.length > 0 && <ShortcutButtons shortcuts={shortcuts} />}
      </div>
    </ModuleCard>
  )
}
