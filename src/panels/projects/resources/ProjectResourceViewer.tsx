import { useState } from 'react'
import { DesignReview } from '../../../creatives/index.ts'
import { FilePreview } from '../../../files/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import { useRecord } from '../../../kit/data/index.ts'
import type { ProjectCreative } from '../../../kit/panels/index.ts'
import {
  ArtworkImage,
  Card,
  Cards,
  Hint,
  PanelFrame,
  RecordStates,
  ServiceDownload,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { BrandGuide } from './BrandGuide.tsx'
import type { BrandFile } from './brand.ts'
import { toPreviewFile, loadSharedCreative, type SharedCreative } from './resources.ts'
import { getArtworkUrl, isImage } from './Thumbnail.tsx'
import './resources.css'

interface ProjectResourceViewerProps {
  selection: ProjectCreative
  onClose: () => void
}

/**
 * Shows a brand kit or design that was shared with a project. The project's members can't edit it.
 */
export default function ProjectResourceViewer({ selection, onClose }: ProjectResourceViewerProps) {
  const { projectId, kind, id } = selection
  const load = useRecord(['project creative', projectId, kind, id], (signal) =>
    loadSharedCreative(projectId, { kind, id }, signal),
  )
  return (
    <PanelFrame
      isOpen
      className="qv-project-shared-creative"
      title="Creatives"
      note={load.data?.project_name || 'Shared project item'}
      noteLabel="Panel details"
      closeLabel="Close Creatives"
      onClose={onClose}
    >
      <RecordStates load={load}>
        {(item) => <SharedCreativeContent key={item.id} item={item} />}
      </RecordStates>
    </PanelFrame>
  )
}

function SharedCreativeContent({ item }: { item: SharedCreative }) {
  const { kind, name, revision, preview_url, snapshot } = item
  const kindLabel = kind === 'brand' ? 'Brand kit' : 'Design'
  return (
    <>
      <div>
        <h3>{name}</h3>
        <Hint>
          Shared {kindLabel} · version {revision}
        </Hint>
      </div>
      {kind === 'design' &&
        (item.can_review ? (
          // `DesignReview` displays the design itself, so no preview image is needed.
          <DesignReview handoffId={item.id} revision={revision ?? 1} />
        ) : (
          preview_url && (
            <ArtworkImage className="qv-resource-artwork" src={preview_url} alt={name} />
          )
        ))}
      {kind === 'brand' && snapshot && (
        <>
          <BrandGuide snapshot={snapshot} />
          <BrandFiles files={snapshot.files} />
        </>
      )}
    </>
  )
}

function BrandFiles({ files }: { files: readonly BrandFile[] }) {
  const [previewedFile, setPreviewedFile] = useState<BrandFile | null>(null)
  return (
    <>
      <Cards>
        {files.map((file) => (
          <Card
            key={file.id}
            title={file.name}
            picture={
              isImage(file) ? (
                <ArtworkImage src={getArtworkUrl(file)} alt="" />
              ) : (
                <UiIcon name="file" />
              )
            }
            onOpen={() => setPreviewedFile(file)}
            actions={
              <ServiceDownload
                href={path`/api/files/${file.id}/download`}
                size="small"
                tone="quiet"
                aria-label={`Download ${file.name}`}
              >
                Download
              </ServiceDownload>
            }
          />
        ))}
      </Cards>
      {previewedFile && (
        <FilePreview file={toPreviewFile(previewedFile)} onClose={() => setPreviewedFile(null)} />
      )}
    </>
  )
}
