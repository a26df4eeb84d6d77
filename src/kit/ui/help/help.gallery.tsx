import type { GalleryEntry } from '../../gallery/entries.ts'
import { HelpPopover } from './HelpPopover.tsx'
import { HelpTrigger } from './HelpTrigger.tsx'
import { SupportCallout } from './SupportCallout.tsx'

export default {
  title: 'Help',
  examples: {
    'Behind a button': () => (
      <p>
        Forwarding address{' '}
        <HelpTrigger title="Forwarding address">
          <p>Mail that you send there becomes a task. Attachments are kept with it.</p>
        </HelpTrigger>
      </p>
    ),
    'In the page, or behind a button on phones': () => (
      <HelpPopover title="Referrals">
        <p>You get a month free for each company that joins through you.</p>
      </HelpPopover>
    ),
    Support: () => (
      <>
        <SupportCallout />
        <SupportCallout words={['Need a hand?', '.']} />
      </>
    ),
  },
} satisfies GalleryEntry
