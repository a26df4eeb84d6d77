import { usePanelAdapter } from '../../kit/context/index.ts'
import type { ImageWork } from './storedWork.ts'

interface ImagesState {
  isShown: boolean
  isWorkspaceOpen: boolean
  isLocked: boolean
  work: ImageWork
}

/** Tells the assistant which picture the user is working on, and what its brief contains. */
export function useShareImagesWithAssistant({
  isShown,
  isWorkspaceOpen,
  isLocked,
  work: { brief, sessionId, previewFileId, dirty },
}: ImagesState) {
  usePanelAdapter(
    isShown
      ? {
          view: isWorkspaceOpen ? 'Images workspace' : 'Images library',
          selected: {
            file_id: previewFileId,
            image_session_id: isWorkspaceOpen ? sessionId : null,
          },
          ...(isWorkspaceOpen && {
            draft: {
              title: brief.title,
              description: brief.prompt,
              image_type: brief.image_type,
              model: brief.model,
              output: brief.output,
              brand_id: brief.brand_id,
            },
          }),
          dirty,
          loading: isLocked,
          guidance: GUIDANCE,
        }
      : {},
  )
}

const GUIDANCE =
  'Images uses the existing Files library, limited to images. Source filters are QV created (default), Uploaded, and All; formats are ALL, PNG, JPG, SVG, GIF, WEBP. Image workspace fields are drafts until generation is saved. Revision thumbnails are saved results; preview/zoom/pan do not alter files. Do not claim to have visually inspected the image without reading it.'
