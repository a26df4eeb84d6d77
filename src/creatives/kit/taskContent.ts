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
    copy: 'Choose an animation style, preview it, then change anything you like.',
    steps: ['Choose a style', 'Preview the movement', 'Save & download'],
    help: 'A page style is a quick start; timing and motion for individual items are optional. Save before you export. Items with their own settings keep them, and protected items keep their rules.',
  },
  Prototype: {
    title: 'Try the idea before building it',
    copy: 'Turn your pages into a walkthrough that people can click through.',
    steps: ['Choose your screens', 'Connect a button', 'Try the preview'],
    help: 'Each screen is one step. Link a shape, image or text to another screen, then click through it. The preview only simulates moving between screens.',
  },
  Review: {
    title: 'Check your design before you use it',
    copy: 'Keep feedback and approval with one saved version.',
    steps: [
      'Review the version selected above',
      'Mark a spot or leave a comment',
      'Optionally mark it ready',
    ],
    help: 'Nothing here changes the design. Feedback is private unless this copy is shared with a Project. To show artwork to a Project’s members, use Connections.',
  },
  Compare: {
    title: 'Find the stronger direction',
    copy: 'See two saved designs or versions side by side, and ask Quorvin for a second look.',
    steps: ['Choose an alternative', 'Compare the artwork', 'Discuss the differences'],
    help: 'Unsaved changes don’t show here. Asking Quorvin doesn’t edit or approve anything.',
  },
  Assets: {
    title: 'Find the right picture',
    copy: 'Use your own artwork or your brand’s, or describe a new image.',
    steps: ['Choose or create', 'Check the result', 'Add it to your page'],
    help: 'Choose from Files, or upload a PNG, JPEG, WebP or simplified SVG of up to 8 MB. An edited image can replace the original and keep its styling (you can undo this), or be added as a new one. Images that are locked or have changed since then are left alone.',
  },
  Brief: {
    title: 'Start with what you need',
    copy: 'A few plain words about your business and who the design is for.',
    steps: ['Describe the goal', 'Add useful details', 'Refine with Quorvin'],
    help: 'The other questions are optional. Linking a Project only organizes this private design. To share it, use Connections.',
  },
  Notes: {
    title: 'Keep your ideas close',
    copy: 'Draft wording and decisions, saved with the design. Only you can see them.',
    steps: ['Capture an idea', 'Keep it with the design', 'Return when you need it'],
    help: 'Notes aren’t comments. For comments, use Review.',
  },
  Connections: {
    title: 'Put your design to work',
    copy: 'Send a copy to another Quorvin workspace.',
    steps: ['Choose a destination', 'Review the copy', 'Confirm the handoff'],
    help: 'The copy is made from the saved version and goes to an existing destination once you’ve reviewed and confirmed it. Later changes aren’t copied, and each destination handles its own approval and publishing.',
  },
  Versions: {
    title: 'Your work, with a way back',
    copy: 'Open a saved version to see its artwork.',
    steps: ['Open a version', 'Look through its pages', 'Return or restore'],
    help: 'Restoring creates a new version and keeps all the others. To undo or redo unsaved changes, go to the Design section.',
  },
}
