import type { SectionName } from '../designs/defineDesignStudioSection.ts'

export interface TaskContent {
  title: string
  /** One sentence about what the user can do in this section of the design studio. */
  copy: string
  steps: readonly [string, string, string]
  help: string
}

/** The introductions to the sections of an open design. The canvas doesn't need one. */
export const CREATIVE_TASK_CONTENT: Readonly<Partial<Record<SectionName, TaskContent>>> = {
  Animation: {
    title: 'Bring your design to life',
    copy: 'Choose a style, preview it, and fine-tune it.',
    steps: ['Choose a style', 'Preview the movement', 'Save & download'],
    help: 'Start with a page style, then adjust the timing and motion of individual items if you like. Page styles don’t affect protected items or items with their own settings. Save before you export.',
  },
  Prototype: {
    title: 'Try the idea before building it',
    copy: 'Turn your pages into a clickable walkthrough.',
    steps: ['Choose your screens', 'Connect a button', 'Try the preview'],
    help: 'Each screen is one step. Link a shape, image, or text to another screen, then click through to try it. The preview shows navigation only.',
  },
  Review: {
    title: 'Check your design before you use it',
    copy: 'Keep feedback and approvals tied to one saved version.',
    steps: [
      'Review the version selected above',
      'Mark a spot or leave a comment',
      'Optionally mark it ready',
    ],
    help: 'Nothing you do here changes the design. Feedback is private unless this copy is shared with a Project. To show artwork to Project members, use Connections.',
  },
  Compare: {
    title: 'Find the stronger direction',
    copy: 'See two saved designs or versions side by side, and ask Quorvin for a second look.',
    steps: ['Choose an alternative', 'Compare the artwork', 'Discuss the differences'],
    help: 'Unsaved changes don’t appear here. Quorvin can answer questions, but it won’t edit or approve anything.',
  },
  Assets: {
    title: 'Find the right picture',
    copy: 'Use your own artwork, a brand asset, or a new image.',
    steps: ['Choose or create', 'Check the result', 'Add it to your page'],
    help: 'Choose from Files, or upload a PNG, JPEG, WebP, or simplified SVG up to 8 MB. An edited image can replace the original and keep its styling (you can undo this), or you can add it as a new image. Images that are locked or have since changed won’t be replaced.',
  },
  Brief: {
    title: 'Start with what you need',
    copy: 'A few words about your business and audience.',
    steps: ['Describe the goal', 'Add useful details', 'Refine with Quorvin'],
    help: 'The other questions are optional. Linking a Project helps you organize this design but doesn’t share it. To share it, use Connections.',
  },
  Notes: {
    title: 'Keep your ideas close',
    copy: 'Keep private drafts and decisions here.',
    steps: ['Capture an idea', 'Keep it with the design', 'Return when you need it'],
    help: 'Notes aren’t comments. To leave a comment, use Review.',
  },
  Connections: {
    title: 'Put your design to work',
    copy: 'Send a copy to another workspace.',
    steps: ['Choose a destination', 'Review the copy', 'Confirm the handoff'],
    help: 'After you review and confirm, a copy of the saved version goes to an existing destination. Later changes aren’t copied, and each destination handles its own approval and publishing.',
  },
  Versions: {
    title: 'Your work, with a way back',
    copy: 'Open a version to see its artwork.',
    steps: ['Open a version', 'Look through its pages', 'Return or restore'],
    help: 'Restoring a version creates a new one and keeps all the others. To undo or redo unsaved changes, go to the Design section.',
  },
}
