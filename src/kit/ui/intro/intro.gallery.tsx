import type { GalleryEntry } from '../../gallery/entries.ts'
import { ToolHint } from './ToolHint.tsx'
import { ToolWelcome } from './ToolWelcome.tsx'

export default {
  title: 'Introductions',
  examples: {
    'In place of the first record': () => (
      <ToolWelcome
        icon="target"
        label="Goals"
        title="Decide where this is going"
        description="A goal has a number and a day. Quorvin reminds you of it and keeps count."
        steps={[
          { title: 'Name it', text: 'Say what will be different.' },
          { title: 'Measure it', text: 'Choose a number that shows it.' },
          { title: 'Check in', text: 'Note each week how far you are.' },
        ]}
        examples={['Ten new customers by June', 'Answer every quote within a day']}
        note="Only you see your goals until you share them."
      />
    ),
    'Behind a button of the header': () => (
      <ToolHint
        what="Your own list for the day."
        how="Type a task and press Enter."
        ask="“Add a task: order paint.”"
      />
    ),
  },
} satisfies GalleryEntry
