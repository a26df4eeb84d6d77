/*
 * Offers backup, template and archive actions for a saved design, and a dialog that explains
 * backups. The actions share one disabled flag built from the open-design state, and each hands
 * the studio core to a function outside the component. Whether the dialog is shown is local state,
 * so it concerns no other part of the studio.
 */
import { useState } from 'react'
import { Menu, ModalDialog } from '../../../kit/ui/index.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { exportDesign, saveAsReusableTemplate } from '../download/exports.ts'
import { BACKUP } from '../download/formats.ts'
import { setDesignArchived } from '../session/archive.ts'

/** A menu with the less common actions for the whole design. */
export function DesignMenu() {
  const { busy, core } = useStudio()
  const [isAboutOpen, setAboutOpen] = useState(false)
  const { isSaved, isUnsaved, isOldVersion } = useOpenDesignState(
    ({ saved, dirty, viewedVersion }) => ({
      isSaved: saved !== null,
      isUnsaved: dirty,
      isOldVersion: viewedVersion !== null,
    }),
  )
  // These actions work on the saved design, so they wait until nothing is running, no edits are
  // pending and the current version is on screen.
  const disabled = busy || isUnsaved || isOldVersion
  // Reads the state on click, and does nothing unless both a saved record and a document exist.
  // The title comes from the document, and the final true asks for archiving.
  const archiveDesign = () => {
    const { saved, document } = core.design.getState()
    if (saved && document) void setDesignArchived(core, { ...saved, title: document.title }, true)
  }
  // For a design that was never saved, the first three entries become false, and only the backup
  // explanation remains.
  return (
    <>
      <Menu
        label="More"
        items={[
          isSaved && {
            label: 'Download design backup',
            disabled,
            onSelect: () => void exportDesign(core, BACKUP),
          },
          isSaved && {
            label: 'Save as reusable template',
            disabled,
            onSelect: () => void saveAsReusableTemplate(core),
          },
          isSaved && { label: 'Archive design', disabled, onSelect: archiveDesign },
          { label: 'About backups', onSelect: () => setAboutOpen(true) },
        ]}
      />
      {isAboutOpen && <AboutBackups onClose={() => setAboutOpen(false)} />}
    </>
  )
}

export const AboutBackups = ({ onClose }: { onClose: () => void }) => (
  <ModalDialog title="A portable copy of your design" size="small" onClose={onClose}>
    <dl>
      <dt>Your editable design</dt>
      <dd>Pages, text, shapes, notes and artwork.</dd>
      <dt>One .qvdesign file</dt>
      <dd>Keep a backup on your computer, or move a copy to another Quorvin workspace.</dd>
      <dt>Restore when needed</dt>
      <dd>
        More → Restore design backup creates a new private design and restores the included artwork.
      </dd>
    </dl>
    <p>
      To print or share finished artwork, export a PDF or PNG instead. A backup includes your
      private notes and brief, so review them before you share it. Project links, review history,
      and licensed font files aren’t included.
    </p>
    <p>You can still restore older JSON backups, but they only link to artwork in your Files.</p>
  </ModalDialog>
)
