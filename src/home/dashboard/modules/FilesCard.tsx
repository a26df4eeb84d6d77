import { useSelector } from '../useSection.ts'
import { CardContent, ModuleCard } from './frames.tsx'
import { Shortcuts } from './Shortcuts.tsx'
import { filesCard, newFiles } from './selectors/personal.ts'

/** The latest files, with shortcuts for creating new ones. */
export function FilesCard() {
  const card = useSelector(filesCard)
  const shortcuts = useSelector(newFiles)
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
