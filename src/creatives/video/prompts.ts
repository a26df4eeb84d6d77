import type { VideoProject } from './project.ts'

export type PromptMode = 'simple' | 'edit' | 'references' | 'storyboard'

interface Revision {
  id: number
  revision: number
}

/**
 * Returns a prompt that asks the assistant for help with a saved video brief. The user can edit it
 * before sending it.
 */
export function getVideoBriefPrompt(mode: PromptMode, { id, revision }: Revision): string {
  if (mode === 'simple')
    return `Help me set up saved video brief #${id}, revision ${revision}, from my idea and its authorized reference files. Read that saved revision first. Use my actual instructions to choose the visual and sound settings; ask only for essential missing information. Keep the script verbatim and use any specified recording. Recommend a duration that fits the narration. Save the setup using the current revision guard, preserving unrelated fields and references, and summarize what I should review. Do not generate audio or video and do not authorize a render: I will review the recording and the plan before generation.`
  if (mode === 'edit')
    return `Read saved video brief #${id}, revision ${revision}, and help me edit its fields. Ask what I want changed if I have not specified it. Preserve unchanged fields and references. Do not generate a video.`
  return `Use creative_video_save with workspace_id=${id}, expected_revision=${revision}, review=${mode}. This single review operation must read the saved brief and its authorized reference evidence, then update Creative direction, Audio direction and Storyboard while preserving every other field and reference. Report any inspection limits. Do not generate a video.`
}

/**
 * The prompt that the "Create with Quorvin" button inserts into the chat. The button is on the
 * start page for videos.
 */
export const NEW_VIDEO_PROMPT =
  'Help me create a new video; leave existing video sessions unchanged. Ask me what I want to see and whether I have reference images, a script, or a recording. Recommend a length, then help me set up the video. Show me the plan for approval before anything is generated.'

/** The maximum message length of the chat. */
const MAX_LENGTH = 50_000

/**
 * Returns a prompt for discussing the video brief with the assistant, including unsaved text. Null
 * if it would be too long for a message.
 */
export function getVideoDiscussionPrompt(
  project: VideoProject,
  saved: Revision | null,
): string | null {
  if (saved)
    return `Let's work on saved video brief ${saved.id}, revision ${saved.revision}. Read it before proposing or saving changes.`
  const { title, brief, script, audio, notes, aspect_ratio, duration, scenes } = project
  const text = [
    'Help me brainstorm this unsaved video brief. Discuss the draft without saving, overwriting the saved brief or rendering anything. If you propose field text, tell me it is a suggestion to paste; for applying edits ask me to save the draft and use Edit with Quorvin.',
    `Title: ${title}`,
    `Creative direction: ${brief}`,
    `Suggested script: ${script}`,
    `Audio direction: ${audio}`,
    `Format: ${aspect_ratio} · ${duration} seconds requested`,
    ...scenes.map(
      ({ visual, copy }, index) =>
        `Beat ${index + 1}: ${visual}\nSuggested on-screen copy: ${copy}`,
    ),
    `Production notes: ${notes}`,
  ].join('\n\n')
  return text.length > MAX_LENGTH ? null : text
}

/** Instructions for the assistant while the video tab is open. */
export const GUIDANCE = [
  'The studio serves any kind of short video: ads, short films, social videos, memes and whatever else is asked for. There is no fixed checklist of branding, script or music. The proposed timeline adapts to the materials that there are; omissions and substitutions are explained in the same approval.',
  'Generate is an explicit request to render. Planning questions are posted in the conversation and answered there; the panel has no chat form. Planning does not mean that a video has started. Optional omissions and substitutions are disclosed in the result details. A render that the panel has already queued needs no second approval.',
  'Name files by their file name, never by file id. Missing optional branding or assets are omitted with an explanation, not requested again and again. Voice-over and on-screen copy can coexist. Infer the role of each reference from the user’s notes and the evidence; the manual fields are optional overrides.',
  'Answers of the user may update the production website, logo_file_id, source_role or narration and the source_file_id through creative_video_save: resolve named files through reference_files, preserve other fields and read the current revision first. Never send the user back to the same button to answer a question. Saving answers neither approves nor renders.',
  'The current video storyboard follows the fixed shot timeline of the selected completed version; it does not certify that the pictures match every requested detail. Replacement clips change the movie only once they are approved and assembled. Timeline edits keep the other footage and create a new version. The saved Brief and the Planning storyboard are the creative intent, one document: Creative direction is the overall brief and the scenes are the ordered storyboard. Edit them only with their revision guard.',
  'Reviewing references and updating the brief is one creative_video_save with review=references, workspace_id and expected_revision; building the storyboard is the same with review=storyboard. Both inspect and save without rendering. For other edits read the brief with creative_inspect first, then save with creative_video_save and verify success, preserving unchanged fields. Unsaved drafts must be saved first; label interim text as a suggestion.',
  'With an available audio-reference generator the chosen picture and the approved recording are generation inputs in both workflows; native audio is preserved and no separate lip-sync pass is made. Other reference files and notes support planning: inspect them with the authorized file tools before describing their content. The optional overrides choose source_file_id as opening frame or subject reference.',
  'A reviewed shot plan decides cuts, exact captions, the chosen logo and website and the audio choices; other sample clips stay planning references. Generated visuals need review. latest_render tells progress, missing shots and source files; after a partial result, do not take the rest of the video as still rendering. No cloned voices. Never claim to see moving frames from these facts.',
].join('\n\n')
