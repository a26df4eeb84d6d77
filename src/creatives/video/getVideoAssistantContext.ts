import type { PanelFacts } from '../../kit/context/index.ts'
import { getSelectedOrFirstRender } from './renders.ts'
import { fileDetailsStore } from '../references/fileDetails.ts'
import { getFileIdsUsedInVideo } from './project.ts'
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
        // Without an open brief, these are empty instead of null.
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

const GUIDANCE = [
  'The studio serves any kind of short video: ads, short films, social videos, memes and whatever else is asked for. There is no fixed checklist of branding, script or music. The proposed timeline adapts to the materials that there are; omissions and substitutions are explained in the same approval.',
  'Generate is an explicit request to render. Planning questions are posted in the conversation and answered there; the panel has no chat form. Planning does not mean that a video has started. Optional omissions and substitutions are disclosed in the result details. A render that the panel has already queued needs no second approval.',
  'Name files by their file name, never by file id. Missing optional branding or assets are omitted with an explanation, not requested again and again. Voice-over and on-screen copy can coexist. Infer the role of each reference from the user’s notes and the evidence; the manual fields are optional overrides.',
  'Answers of the user may update the production website, logo_file_id, source_role or narration and the source_file_id through creative_video_save: resolve named files through reference_files, preserve other fields and read the current revision first. Never send the user back to the same button to answer a question. Saving answers neither approves nor renders.',
  'The current video storyboard follows the fixed shot timeline of the selected completed version; it does not certify that the pictures match every requested detail. Replacement clips change the movie only once they are approved and assembled. Timeline edits keep the other footage and create a new version. The saved Brief and the Planning storyboard are the creative intent, one document: Creative direction is the overall brief and the scenes are the ordered storyboard. Edit them only with their revision guard.',
  'Reviewing references and updating the brief is one creative_video_save with review=references, workspace_id and expected_revision; building the storyboard is the same with review=storyboard. Both inspect and save without rendering. For other edits read the brief with creative_inspect first, then save with creative_video_save and verify success, preserving unchanged fields. Unsaved drafts must be saved first; label interim text as a suggestion.',
  'With an available audio-reference generator the chosen picture and the approved recording are generation inputs in both workflows; native audio is preserved and no separate lip-sync pass is made. Other reference files and notes support planning: inspect them with the authorized file tools before describing their content. The optional overrides choose source_file_id as opening frame or subject reference.',
  'A reviewed shot plan decides cuts, exact captions, the chosen logo and website and the audio choices; other sample clips stay planning references. Generated visuals need review. latest_render tells progress, missing shots and source files; after a partial result, do not take the rest of the video as still rendering. No cloned voices. Never claim to see moving frames from these facts.',
].join('\n\n')
