/*
 * Displays a stored design as a card or as a row, with a button that archives or restores it. Both
 * components take their behavior from `useDesignEntryProps` and differ only in layout, so a change
 * to opening or archiving belongs in that hook. Archived designs have no thumbnail and can't be
 * opened. After a successful change the entry notifies its parent, which owns the list.
 */
import { Archive } from 'lucide-react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { Button, Card, IconButton, Row } from '../../../kit/ui/index.ts'
import type { DesignSummary } from '../../document/records.ts'
import { useOpenItemProps } from '../../kit/useOpenItemProps.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { DesignThumbnail } from '../../render/DesignThumbnail.tsx'
import { RowPicture } from '../../render/RowPicture.tsx'
import { confirmArchivingOrRestoring, archiveOrRestoreDesign } from '../session/archive.ts'
import '../../render/design-cards.css'

interface DesignEntryProps {
  design: DesignSummary
  isArchived: boolean
  /**
   * Called after the design was archived or restored, so that it can be removed from the displayed
   * list.
   */
  onArchivedOrRestored: () => void
}

export function DesignCard(props: DesignEntryProps) {
  const { design, isArchived } = props
  const { onOpen, note, archiveButton } = useDesignEntryProps(props)
  return (
    <Card
      picture={isArchived ? undefined : <DesignThumbnail design={design} />}
      title={design.title}
      note={note}
      endContent={archiveButton}
      onOpen={onOpen}
    />
  )
}

export function DesignRow(props: DesignEntryProps) {
  const { design, isArchived } = props
  const { onOpen, note, archiveButton } = useDesignEntryProps(props)
  return (
    <Row
      startContent={
        isArchived ? undefined : (
          <RowPicture>
            <DesignThumbnail design={design} />
          </RowPicture>
        )
      }
      title={design.title}
      note={note}
      actions={archiveButton}
      onOpen={onOpen}
    />
  )
}

function useDesignEntryProps({ design, isArchived, onArchivedOrRestored }: DesignEntryProps) {
  const { busy, openDesign, core } = useStudio()
  const { note, onOpen } = useOpenItemProps({
    // The note shows the revision, except while the design is being opened.
    open: () => openDesign(design.id),
    noteUnlessOpening: `Revision ${design.revision}`,
  })
  const action = useActionRunner()
  const archiveOrRestore = () => {
    const shouldArchive = !isArchived
    // Declining the confirmation returns before the action starts, so nothing changes.
    if (!confirmArchivingOrRestoring(core, design, shouldArchive)) return
    // The click handler doesn't wait for the promise, which `void` makes explicit. The parent is
    // notified only if the result is truthy; otherwise the entry stays in the list.
    void action.run('archive', async () => {
      if (await archiveOrRestoreDesign(core, design, shouldArchive)) onArchivedOrRestored()
    })
  }
  // `busy` concerns the action of this entry alone, while `disabled` follows the whole studio, so
  // work elsewhere blocks the button too.
  const buttonProps = {
    hidesRow: true,
    busy: action.busy,
    disabled: busy,
    onClick: archiveOrRestore,
  }
  // Without `onOpen`, the entry can't be opened. This applies while the studio is busy and to
  // archived designs, which have to be restored first.
  return {
    note,
    onOpen: busy || isArchived ? undefined : onOpen,
    archiveButton: isArchived ? (
      <Button size="small" {...buttonProps}>
        Restore to library
      </Button>
    ) : (
      <IconButton icon={<Archive />} label="Archive design" {...buttonProps} />
    ),
  }
}
