import type { GalleryEntry } from '../../gallery/entries.ts'
import { HelpPopover } from '../help/HelpPopover.tsx'
import { ToolHint } from './ToolHint.tsx'
import { ToolWelcome } from './ToolWelcome.tsx'

const nothing = () => {}

export default {
  title: 'Introductions',
  examples: {
    'In place of the first record': () => (
      <ToolWelcome
        tool="goals"
        actions={[
          { label: 'Create a goal', onClick: nothing },
          { label: 'Ask Quorvin', onClick: nothing },
        ]}
      />
    ),
    'Without steps': () => <ToolWelcome tool="service" />,
    'Below a header': () => <ToolHint tool="commerce-desk" />,
    'Inside another help': () => (
      <HelpPopover title="My Profile">
        <ToolHint tool="my-profile" embedded />
      </HelpPopover>
    ),
  },
} satisfies GalleryEntry
