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
