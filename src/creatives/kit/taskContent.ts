import type { SectionName } from '../designs/defineSection.ts'

export interface TaskContent {
  title: string
  /** What the section is for, in one sentence. */
  copy: string
  steps: readonly [string, string, string]
  help: string
}

/** What the sections of an open design say of themselves. The canvas needs no words. */
export const CREATIVE_TASK_CONTENT: Readonly<Partial<Record<SectionName, TaskContent>>> = {
  Animation: {
    title: 'Bring your design to life',
    copy: 'Choose a style of motion, look at it, then change what you like.',
    steps: ['Choose a style', 'Preview the movement', 'Save & download'],
    help: 'A page style is a quick start; timing and the movement of single items are optional. Save before you export. Items with settings of their own keep them, and protected ones keep their rules.',
  },
  Prototype: {
    title: 'Try the idea before building it',
    copy: 'Turn your pages into a walkthrough that people can click through.',
    steps: ['Choose your screens', 'Connect a button', 'Try the preview'],
    help: 'A screen is one step. Let a shape, a picture or a text lead to another screen, then try the way. The preview only simulates how people get from screen to screen.',
  },
  Review: {
    title: 'Check your design before you use it',
    copy: 'Keep feedback, and whether it is ready, with one saved version.',
    steps: [
      'Review the version selected above',
      'Mark a spot or leave a comment',
      'Optionally mark it ready',
    ],
    help: 'Nothing here edits the design. Feedback is private, unless this is a copy that a Project shares. To show artwork to the people of a Project, use Connections.',
  },
  Compare: {
    title: 'Find the stronger direction',
    copy: 'See two saved designs or versions side by side, and ask Quorvin for a second look.',
    steps: ['Choose an alternative', 'Compare the artwork', 'Discuss the differences'],
    help: 'Changes that aren’t saved yet don’t show here. Asking neither edits nor approves anything.',
  },
  Assets: {
    title: 'Find the right picture',
    copy: 'Take your own artwork or your brand’s, or describe a new picture.',
    steps: ['Choose or create', 'Check the result', 'Add it to your page'],
    help: 'Choose from Files, or upload a PNG, JPEG, WebP or simplified SVG of up to 8 MB. An edited picture takes the original’s place and styling, which you can undo, or comes as one more. A picture that is locked, or has changed meanwhile, is left alone.',
  },
  Brief: {
    title: 'Start with what you need',
    copy: 'A few plain words about your business and who the design is for.',
    steps: ['Describe the goal', 'Add useful details', 'Refine with Quorvin'],
    help: 'The other questions are optional. A link to a Project only sorts this private design; sharing it is a step of its own, in Connections.',
  },
  Notes: {
    title: 'Keep your ideas close',
    copy: 'Draft wording and decisions, saved with the design for you alone.',
    steps: ['Capture an idea', 'Keep it with the design', 'Return when you need it'],
    help: 'Notes are no comments: those belong to Review.',
  },
  Connections: {
    title: 'Put your design to work',
    copy: 'Hand a copy to another workspace of Quorvin.',
    steps: ['Choose a destination', 'Review the copy', 'Confirm the handoff'],
    help: 'It is made of exactly the saved version, for a destination that is there already, once you have checked and confirmed it. Later changes don’t follow, and each destination decides itself about approval and publishing.',
  },
  Versions: {
    title: 'Your work, with a way back',
    copy: 'Open a saved version to see its artwork.',
    steps: ['Open a version', 'Look through its pages', 'Return or restore'],
    help: 'Restoring makes a new version and keeps all others. For changes that aren’t saved yet, the Design section has Undo and Redo.',
  },
}
