/*
 * Displays one shared design or brand kit in its own panel. The selection identifies the item by
 * project, kind and id; once `loadSharedCreative` has delivered it, the content is chosen by kind:
 * a review or picture for a design, the guide and file cards for a brand kit. The only local state
 * is the brand file being previewed.
 */
import { useState } from 'react'
import { DesignReview } from '../../../creatives/index.ts'
import { FilePreview } from '../../../files/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import { useLoadRecord } from '../../../kit/data/index.ts'
import type { ProjectCreative } from '../../../kit/panels/index.ts'
import {
  ArtworkImage,
  Card,
  Cards,
  HintText,
  PanelFrame,
  RecordOrStatus,
  ServiceDownload,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { BrandGuide } from './BrandGuide.tsx'
import type { BrandFile } from './brand.ts'
import { toPreviewFile, loadSharedCreative, type SharedCreative } from './resources.ts'
import { getFilePreviewUrl, isImageFile } from './ResourceThumbnail.tsx'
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
  // The kind belongs to the key because an id alone wouldn't tell a design from a brand kit with
  // the same number.
  const load = useLoadRecord(['project creative', projectId, kind, id], (signal) =>
    loadSharedCreative(projectId, { kind, id }, signal),
  )
  // The header shows a general text until the project name is loaded, or if it is empty. The key
  // on the content remounts it for another creative, so a file preview from the previous brand kit
  // doesn't stay open.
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
      <RecordOrStatus loadState={load}>
        {(creative) => <SharedCreativeContent key={creative.id} creative={creative} />}
      </RecordOrStatus>
    </PanelFrame>
  )
}

function SharedCreativeContent({ creative }: { creative: SharedCreative }) {
  const { kind, name, revision, preview_url, snapshot } = creative
  const kindLabel = kind === 'brand' ? 'Brand kit' : 'Design'
  // Users who can review a design get the review, others its picture. Without a `preview_url`, the
  // latter see only the heading, as happens for a brand kit without a snapshot. The review needs a
  // number, so a missing revision is passed as 1.
  return (
    <>
      <div>
        <h3>{name}</h3>
        <HintText>
          Shared {kindLabel} · version {revision}
        </HintText>
      </div>
      {kind === 'design' &&
        (creative.can_review ? (
          // `DesignReview` displays the design itself, so no preview image is needed.
          <DesignReview handoffId={creative.id} revision={revision ?? 1} />
        ) : (
          preview_url && (
            <ArtworkImage className="qv-resource-artwork" src={preview_url} alt={name} />
          )
        ))}
      {kind === 'brand' && snapshot && (
        <>
          <BrandGuide snapshot={snapshot} />
          <BrandKitFiles files={snapshot.files} />
        </>
      )}
    </>
  )
}

function BrandKitFiles({ files }: { files: readonly BrandFile[] }) {
  // Stores the file instead of a flag, so that a single preview serves all cards; null closes it.
  const [previewedFile, setPreviewedFile] = useState<BrandFile | null>(null)
  // Pictures have an empty `alt` because the card's title already names the file.
  return (
    <>
      <Cards>
        {files.map((file) => (
          <Card
            key={file.id}
            title={file.name}
            picture={
              isImageFile(file) ? (
                <ArtworkImage src={getFilePreviewUrl(file)} alt="" />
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
