import { useRef, useState } from 'react'
import { HelpTrigger, Menu } from '../../../kit/ui/index.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { AboutBackups } from '../editor/DesignMenu.tsx'
import { restoreDesignBackup } from '../session/backups.ts'

/** A menu above the list of designs with less common actions, such as restoring a backup. */
export function DesignLibraryMenu() {
  const { busy, core } = useStudio()
  const [isAboutOpen, setAboutOpen] = useState(false)
  const fileInput = useRef<HTMLInputElement>(null)
  return (
    <>
      <HelpTrigger variant="assistant-help" title="Your design library">
        <p>
          Your private saved designs. Use Active designs or Archived to browse; archived designs can
          be restored. Link a design to a project through Connections without changing project
          permissions.
        </p>
        <p>Start with a template or a blank design, then download or reuse your saved work.</p>
      </HelpTrigger>
      <Menu
        label="More"
        items={[
          {
            label: 'Restore design backup',
            disabled: busy,
            onSelect: () => fileInput.current?.click(),
          },
          { label: 'About backups', onSelect: () => setAboutOpen(true) },
        ]}
      />
      <input
        ref={fileInput}
        type="file"
        hidden
        aria-label="Design backup"
        accept=".qvdesign,.json"
        onChange={({ currentTarget }) => {
          const [file] = currentTarget.files ?? []
          // Clear the input. Otherwise, choosing the same file again wouldn't fire a `change`
          // event.
          currentTarget.value = ''
          if (file) void restoreDesignBackup(core, file)
        }}
      />
      {isAboutOpen && <AboutBackups onClose={() => setAboutOpen(false)} />}
    </>
  )
}
