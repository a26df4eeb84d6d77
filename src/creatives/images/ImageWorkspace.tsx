/*
 * Lays out the workspace of one picture: the preview with progress and messages, and next to it
 * the settings and the two generate buttons. The brief, the request and the messages come from
 * imageStudio, and the user's actions go back through its navigation and generation functions. The
 * lock, the brief and the outputs of the chosen model decide which buttons can be pressed. The
 * preview keeps its own zoom and picture size, which start afresh for each file.
 */
import { ZoomIn, ZoomOut } from 'lucide-react'
import { useState } from 'react'
import {
  AuthImage,
  Button,
  EmptyState,
  HelpTrigger,
  IconButton,
  ImageProgress,
  Notice,
  ActionError,
  ServiceDownload,
  Toolbar,
  usePanAndZoom,
} from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import { BackToList } from '../kit/BackToList.tsx'
import { ResizableInspector } from '../kit/ResizableInspector.tsx'
import { useStudio } from '../panel/useStudio.ts'
import { ImageSettings } from './ImageSettings.tsx'
import { getImageRequestPhase } from './imageRequests.ts'
import type { ImageStudioState } from './useImageStudio.ts'

/**
 * Keyed by the stage of the request. A stage that isn't listed gets a general label where this is
 * read, so an unexpected one still displays text.
 */
const PROGRESS_LABELS: Readonly<Record<string, string>> = {
  preparing: 'Preparing your image and references',
  generating: 'Generating your image',
  saving: 'Saving your revision',
  complete: 'Your image is ready',
  unknown: 'Checking the saved result',
}

/** The workspace for generating a picture, with its settings and the results so far. */
export function ImageWorkspace({ imageStudio }: { imageStudio: ImageStudioState }) {
  const { scope } = useStudio()
  const { work, isLocked, isRequestRunning, messages, generation } = imageStudio
  const { brief, request, previewFileId } = work
  // Until the request has been sent, it has no stage.
  const progress = (isRequestRunning && request?.stage) || 'preparing'
  // Text of only spaces counts as blank. Both generate buttons need a name as well as a
  // description.
  const isBlank = !brief.title.trim() || !brief.prompt.trim()
  // Undefined for "auto", and also until the models have loaded.
  const model = imageStudio.models.data?.find(({ id }) => id === brief.model)
  // Without a known model, a draft is assumed to be possible. If the chosen model has only "final"
  // outputs, the draft button is disabled and the final one is highlighted, even before there is a
  // preview.
  const canGenerateDraft = !model || model.outputs.some(({ stage }) => stage === 'draft')
  /** Whether generating the final picture is the next step, so that its button is highlighted. */
  const isFinalNext = previewFileId !== null || !canGenerateDraft
  return (
    <section aria-label={brief.title} className="qv-image-studio">
      <Toolbar>
        <BackToList disabled={isLocked} onClick={imageStudio.navigation.closeWorkspace}>
          Images
        </BackToList>
        <strong>{brief.title}</strong>
        <HelpTrigger variant="assistant-help" title="Creating images">
          <p>
            Describe the image you want, and add references or a brand kit if you like. Start with a
            draft, or go straight to the final image.
          </p>
          <p>
            The final image is generated from the preview you’re viewing, so details may change.
            Earlier versions stay in Files. Settings apply even when they’re collapsed.
          </p>
        </HelpTrigger>
      </Toolbar>
      <ResizableInspector scope={`media-${scope}`} label="Image controls">
        <div className="qv-image-work">
          <ImagePreview key={previewFileId} fileId={previewFileId}>
            {(isRequestRunning || generation.isPreparingRequest) && (
              <ImageProgress
                label={PROGRESS_LABELS[progress] ?? 'Working on your image'}
                note="You can keep this view open while Quorvin works."
              />
            )}
          </ImagePreview>
          {messages.status && <Notice tone="success">{messages.status}</Notice>}
          <ActionError>{messages.error}</ActionError>
          {request?.needs_attention && (
            <Notice tone="warning">
              This request is taking longer than expected. Check Files before starting another
              image.
            </Notice>
          )}
          {getImageRequestPhase(request) === 'uncertain' && (
            <Toolbar>
              <Button onClick={generation.checkStatus}>Check generation status</Button>
            </Toolbar>
          )}
        </div>
        <div className="qv-image-controls">
          <ImageSettings imageStudio={imageStudio} />
          <Toolbar>
            <Button
              tone={isFinalNext ? 'secondary' : 'primary'}
              disabled={isLocked || isBlank || !canGenerateDraft}
              onClick={() => generation.generateImage('draft')}
            >
              Generate draft
            </Button>
            <Button
              tone={isFinalNext ? 'primary' : 'secondary'}
              disabled={isLocked || isBlank}
              onClick={() => generation.generateImage('final')}
            >
              {previewFileId ? 'Create final from preview' : 'Generate final'}
            </Button>
          </Toolbar>
        </div>
      </ResizableInspector>
    </section>
  )
}

/**
 * Zoom factors, where 1 is the "Fit" size and is displayed as 100%.
 */
const MIN_ZOOM = 0.25
/**
 * From 1, three steps down reach the minimum of 0.25 and twelve steps up the maximum of 4. A
 * quarter has an exact binary value, so these steps add up without rounding errors and the buttons
 * are disabled right at the limits.
 */
const ZOOM_STEP = 0.25
const MAX_ZOOM = 4

/**
 * The parent uses the file ID as the key, so another file mounts a new preview. That sets the zoom
 * back to 100% and clears the size of the previous picture. The children, such as the progress
 * display, are placed in the canvas with or without a file.
 */
function ImagePreview({ fileId, children }: { fileId: number | null; children: React.ReactNode }) {
  // State rather than a ref, so that attaching the element renders again and usePanAndZoom gets
  // the element instead of null.
  const [area, setArea] = useState<HTMLDivElement | null>(null)
  const [zoom, setZoom] = useState(1)
  // Empty until the picture has loaded, since its natural size isn't known earlier.
  const [size, setSize] = useState('')
  // Keeps the zoom within the limits: at 3.9, a step up gives 4.15, which becomes 4. The zoom
  // buttons and usePanAndZoom both go through this function, so neither can leave the range.
  const zoomTo = (newZoom: number) => setZoom(Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, newZoom)))
  usePanAndZoom(area, { zoom, onZoom: zoomTo })
  return (
    <>
      <div className="qv-image-canvas qv-shape-container">
        {fileId ? (
          <div ref={setArea}>
            <AuthImage
              fileId={fileId}
              src={path`/api/files/${fileId}/preview`}
              alt="Selected preview"
              style={{ width: `${zoom * 100}%`, height: `${zoom * 100}%` }}
              onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
                setSize(`${naturalWidth} × ${naturalHeight}`)
              }
            />
          </div>
        ) : (
          <EmptyState
            icon="image"
            title="Your image starts here"
            text="Open Image details to describe what you want to create."
          />
        )}
        {children}
      </div>
      {fileId && (
        <Toolbar>
          <IconButton
            icon={<ZoomOut />}
            label="Zoom out"
            disabled={zoom <= MIN_ZOOM}
            onClick={() => zoomTo(zoom - ZOOM_STEP)}
          />
          <span>{Math.round(zoom * 100)}%</span>
          <IconButton
            icon={<ZoomIn />}
            label="Zoom in"
            disabled={zoom >= MAX_ZOOM}
            onClick={() => zoomTo(zoom + ZOOM_STEP)}
          />
          <Button size="small" tone="quiet" onClick={() => setZoom(1)}>
            Fit
          </Button>
          <ServiceDownload
            size="small"
            tone="quiet"
            href={path`/api/files/${fileId}/download`}
            aria-label="Download selected image"
          >
            Download
          </ServiceDownload>
          <small>{size}</small>
        </Toolbar>
      )}
    </>
  )
}
