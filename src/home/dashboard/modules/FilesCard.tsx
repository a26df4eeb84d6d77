import { useWords } from '../useSection.ts'
import { CardContent, ModuleCard } from './frames.tsx'
import { Shortcuts } from './Shortcuts.tsx'
import { filesCard, newFiles } from './words/personal.ts'

/** The latest files, and new ones to begin beside them. */
export function FilesCard() {
  const words = useWords(filesCard)
  const shortcuts = useWords(newFiles)
  return (
    <ModuleCard {...words}>
      <div className="qv-files-module">
        <div>
          <CardContent {...words} />
        </div>
        {shortcuts.length > 0 && <Shortcuts shortcuts={shortcuts} />}
      </div>
    </ModuleCard>
  )
}
