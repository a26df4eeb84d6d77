import { useSelector } from '../useSection.ts'
import { CardContent, ModuleCard } from './frames.tsx'
import { Shortcuts } from './Shortcuts.tsx'
import { filesCard, newFileShortcuts } from './selectors/personal.ts'

/** The latest files, with shortcuts for creating new ones. */
export function FilesCard() {
  const card = useSelector(filesCard)
  const shortcuts = useSelector(newFileShortcuts)
  return (
    <ModuleCard {...card}>
      <div className="qv-files-module">
        <div>
          <CardContent {...card} />
        </div>
        {shortcuts.length > 0 && <Shortcuts shortcuts={shortcuts} />}
      </div>
    </ModuleCard>
  )
}
