import type { GalleryEntry } from '../../gallery/entries.ts'
import { Button } from '../controls/Button.tsx'
import { HelpPopover } from './HelpPopover.tsx'
import { HelpTrigger } from './HelpTrigger.tsx'
import { ImportGuides } from './ImportGuides.tsx'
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
    'With words': () => (
      <HelpTrigger icon="info" buttonText="Learn more" title="Reference pictures">
        <p>Take them in daylight, from the front and from one side.</p>
      </HelpTrigger>
    ),
    'In the page, or behind a button on phones': () => (
      <HelpPopover title="Referrals">
        <p>You get a month free for each company that joins through you.</p>
      </HelpPopover>
    ),
    'Files from other services': () => (
      <ImportGuides
        label="Import a board"
        checklistHeading="What to export"
        guides={[
          {
            id: 'trello',
            name: 'A board from Trello',
            subtitle: 'The whole board · JSON',
            url: 'https://boards.example',
            help: 'https://help.example',
            steps: [['Open the board', 'Its menu is at the right.']],
            columns: ['JSON with all cards'],
            note: 'A link to the board can’t be read.',
          },
          {
            id: 'jira',
            name: 'Issues from Jira',
            subtitle: 'A filter · CSV',
            url: undefined,
            help: undefined,
            steps: [['Open the filter', 'Choose Export.']],
            columns: ['CSV with all fields'],
            note: 'At most 1,000 issues come at a time.',
            action: <Button size="small">Type them in</Button>,
          },
        ]}
      >
        <p>Choose where your board is.</p>
      </ImportGuides>
    ),
    Support: () => (
      <>
        <SupportCallout />
        <SupportCallout surroundingTexts={['Need a hand?', '.']} />
      </>
    ),
  },
} satisfies GalleryEntry
