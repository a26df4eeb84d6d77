import { useSelector } from '../useSection.ts'
import { CardContent, ModuleCard } from './frames.tsx'
import { Shortcuts } from './Shortcuts.tsx'
import { selectFilesCard, selectNewFileShortcuts } from './selectors/personal.ts'

/** The latest files, with shortcuts for creating new ones. */
export function FilesCard() {
  const card = useSelector(selectFilesCard)
  const shortcuts = useSelector(selectNewFileShortcuts)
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
