import { Archive } from 'lucide-react'
import { Button, Card, IconButton, Row } from '../../../kit/ui/index.ts'
import type { DesignSummary } from '../../document/records.ts'
import { useOpening } from '../../kit/useOpening.ts'
import { useStudio, useStudioCore } from '../../panel/useStudio.ts'
import { DesignThumbnail } from '../../render/DesignThumbnail.tsx'
import { RowPicture } from '../../render/RowPicture.tsx'
import { setDesignArchived } from '../session/archive.ts'
import '../../render/design-cards.css'

interface DesignEntryProps {
  design: DesignSummary
  isArchived: boolean
}

export function DesignCard({ design, isArchived }: DesignEntryProps) {
  const { onOpen, note, archiving } = useEntry({ design, isArchived })
  return (
    <Card
      picture={isArchived ? undefined : <DesignThumbnail design={design} />}
      title={design.title}
      note={note}
      end={archiving}
      onOpen={onOpen}
    />
  )
}

export function DesignRow({ design, isArchived }: DesignEntryProps) {
  const { onOpen, note, archiving } = useEntry({ design, isArchived })
  return (
    <Row
      lead={
        isArchived ? undefined : (
          <RowPicture>
            <DesignThumbnail design={design} />
          </RowPicture>
        )
      }
      title={design.title}
      note={note}
      actions={archiving}
      onOpen={onOpen}
    />
  )
}

function useEntry({ design, isArchived }: DesignEntryProps) {
  const { busy, openDesign } = useStudio()
  const core = useStudioCore()
  const { note, onOpen } = useOpening(() => openDesign(design.id), `Revision ${design.revision}`)
  const archive = () => void setDesignArchived(core, design, !isArchived)
  return {
    note,
    onOpen: busy || isArchived ? undefined : onOpen,
    archiving: isArchived ? (
      <Button size="small" disabled={busy} onClick={archive}>
        Restore to library
      </Button>
    ) : (
      <IconButton icon={<Archive />} label="Archive design" disabled={busy} onClick={archive} />
    ),
  }
}
