import type { PanelFacts } from '../../kit/context/index.ts'
import { fileDetailsStore } from '../references/fileDetails.ts'
import { getFileIdsUsedInVideo } from './project.ts'
import { GUIDANCE } from './prompts.ts'
import { getSelectedOrFirstRender } from './renders.ts'
import type { VideoStudioCore } from './studio/createVideoStudio.ts'

/**
 * Returns what the assistant is told about the video tab. The values are getters, so they are only
 * read when a message is sent and don't cause re-renders.
 */
export function getVideoAssistantContext(studio: VideoStudioCore): PanelFacts {
  const getBriefState = () => studio.brief.store.getState()
  const toJson = (value: unknown) => JSON.stringify(value ?? null)
  return {
    get view() {
      return `Video · ${studio.getState().section}`
    },
    get selected() {
      const { draft, saved } = getBriefState()
      return {
        workspace_id: saved?.id,
        resource_id: saved?.id,
        revision: saved?.revision,
        render_id: getSelectedOrFirstRender(studio.getState())?.id,
        source_file_id: draft?.source_file_id,
        project_id: draft?.project_id,
        company_id: draft?.company_id,
      }
    },
    get draft() {
      const { draft } = getBriefState()
      const { renders, storyboard, exportedFileId } = studio.getState()
      const selectedRender = getSelectedOrFirstRender(studio.getState())
      const filesById = fileDetailsStore.getState()
      return {
        title: draft?.title,
        brief: draft?.brief,
        script: draft?.script,
        audio: draft?.audio,
        notes: draft?.notes,
        duration: draft?.duration,
        aspect_ratio: draft?.aspect_ratio,
        scenes: toJson(draft?.scenes ?? []),
        references: toJson(draft?.references ?? []),
        production: toJson(draft?.production ?? {}),
        reference_files: toJson(
          draft ? getFileIdsUsedInVideo(draft).flatMap((id) => filesById[id] ?? []) : [],
        ),
        latest_render: toJson(renders[0]),
        selected_render: toJson(selectedRender),
        storyboard_view: storyboard,
        render_status: selectedRender?.status,
        export_file_id: exportedFileId,
      }
    },
    get dirty() {
      return getBriefState().dirty
    },
    get loading() {
      return studio.getState().busy
    },
    guidance: GUIDANCE,
  }
}
